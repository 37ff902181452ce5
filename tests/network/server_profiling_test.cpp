/*
 * Steps a frame loop by hand with profiling switched on, then reads the files back and checks that
 * the frame records go on without a gap from one file to the next. The third file can't be
 * written, which has to end the profiling with one log line.
 */
#include <cstring>
#include <thread>

#include <gmock/gmock.h>

#include "network/match/server_profiling.h"
#include "tests/log_lines.h"
#include "tests/support/temp_folder.h"

using namespace Quarvel;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

TEST(ServerProfiling, EveryFewSecondsOfFramesGetAFileOfTheirOwnUntilTheDiskIsFull) {
    constexpr int update = static_cast<int>(Engine::Phase::Update), busyFrame = 400;
    Tests::TempFolder folder;
    // On Linux each write to /dev/full fails as if the disk were full.
    create_symlink(std::filesystem::path("/dev/full"), folder.Path / "server_2");
    LogLines lines;
    Engine::FrameLoop loop;
    ServerProfiling profiling(loop.Profiler);
    auto work = loop.On(Engine::Phase::Update, [&] {
        // Makes one frame of the first file measurably long; its 20 ms must come back as at least
        // 20,000 microseconds.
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
    EXPECT_THAT(lines.Take(), IsEmpty());
    // Time enough for five more files, yet the log may name only three, so nothing is begun after
    // the failure.
    play(5 * 299);
    auto begins = [&](const char* name) { return "Starting profiling at " + (folder.Path / name).string(); };
    EXPECT_THAT(lines.Texts, ElementsAre(begins("server_0"), begins("server_1"), begins("server_2"),
                                         HasSubstr("can't be written")));

    // Reading /dev/full never ends, so the link has to go before the folder is read.
    remove(folder.Path / "server_2");
    auto files = folder.Files();
    EXPECT_THAT(files, SizeIs(2));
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
    // 10 + 897 = 907, so the two files together hold the frames 310 to 906.
    EXPECT_EQ(frame, 10u + 3 * 299) << "the first whose disk is full";
}
