#include <cstring>
#include <thread>

#include <gmock/gmock.h>

#include "network/match/server_profiling.h"
#include "tests/log_lines.h"
#include "tests/support/temp_folder.h"

using namespace Quarvel;
using testing::Contains;
using testing::HasSubstr;

TEST(ServerProfiling, EveryFewSecondsOfFramesGetAFileOfTheirOwn) {
    constexpr int update = static_cast<int>(Engine::Phase::Update), busyFrame = 400;
    Tests::TempFolder folder;
    folder.Write("server_2", "somebody's notes");
    LogLines lines;
    Engine::FrameLoop loop;
    ServerProfiling profiling(loop.Profiler);
    auto work = loop.On(Engine::Phase::Update, [&] {
        if (loop.Clock.Frame == busyFrame) std::this_thread::sleep_for(std::chrono::milliseconds(20));
        profiling.UpdateProfiler();
    });
    auto play = [&](int frames) {
        while (frames--)
            loop.Step(0.02);
    };

    play(10); // it is off, so these don't count
    profiling.StartProfiling(folder.Path / "server");
    play(298);
    EXPECT_EQ(folder.Files().size(), 1u);
    play(3 * 299);
    EXPECT_THAT(lines.Texts, Contains("Starting profiling at " + (folder.Path / "server_0").string()));
    EXPECT_THAT(lines.Texts, Contains(HasSubstr("server_2 is no profiler's log")));

    auto files = folder.Files();
    EXPECT_EQ(files["server_2"], "somebody's notes");
    std::uint32_t busyTime = 0, frame = 310; // the first after the one in which the first file began
    for (const char* name : {"server_0", "server_1"}) {
        std::vector<Engine::FrameProfiler::Record> records(files[name].size() / sizeof(records[0]));
        std::memcpy(records.data(), files[name].data(), files[name].size());
        ASSERT_GT(records.size(), 290u);
        records.erase(records.begin()); // the heading
        for (const auto& record : records) {
            ASSERT_EQ(record.Frame, frame++);
            if (record.Frame == busyFrame) busyTime = record.Microseconds[update];
        }
    }
    EXPECT_GE(busyTime, 20'000u);
    EXPECT_EQ(frame, loop.Clock.Frame + 1);
}
