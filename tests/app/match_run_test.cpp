// Whole matches on the packaged arena, shortened.
#include <filesystem>
#include <fstream>

#include <sys/wait.h>
#include <unistd.h>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "app/match_run.h"
#include "app/program.h"
#include "engine/json/json.h"
#include "engine/random/random.h"
#include "engine/scenes/scene.h"
#include "tests/log_lines.h"

using namespace Quarvel;
using Engine::MainLoop;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// Changes what an asset says, for the rest of the process.
void Author(std::string_view path, std::string_view typeName, std::string_view fields) {
    const Engine::ContentType& type = *Engine::ContentTypes::Find(typeName);
    Engine::Json::Read(fields, *type.Fields, type.FieldsIn(*Engine::Assets::Load(path)));
}
void SetMatchTime(int seconds) {
    Author("Presets/Levels/Time", "TimeLevelPreset",
           fmt::format(R"({{"_matchTime":{0},"_battleFinishTimeout":1}})", seconds));
}

/// What the function gives in a copy of this process, which nothing else has touched.
std::string InNewProcess(const std::function<std::string()>& run) {
    std::filesystem::path file = std::filesystem::temp_directory_path() / fmt::format("run_{0}", getpid());
    if (pid_t child = fork()) {
        int status = 0;
        waitpid(child, &status, 0);
        EXPECT_EQ(status, 0);
    } else {
        std::ofstream(file) << run();
        _exit(0);
    }
    std::ifstream stream(file);
    std::string text{std::istreambuf_iterator<char>(stream), {}};
    std::filesystem::remove(file);
    return text;
}

struct WholeMatch : testing::Test {
    static SettingsContainer Settings() {
        SettingsContainer settings = SettingsContainer::Load();
        settings.MatchServer->LocalDelayFinishGameSeconds = 60;
        settings.MatchShared->LocalPort = 20000 + getpid() % 20000;
        return settings;
    }

    WholeMatch() { MainLoop().FrameLength = Shared.FixedTime; }
    ~WholeMatch() override { MainLoop().FrameLength = 1.0 / 60; }

    void Humans(int count) {
        for (StartPlayerData& player : Start.Players)
            player.IsBot = count-- <= 0;
    }
    static void Steps(int count) {
        for (int i = 0; i < count; i++)
            MainLoop().Step(0.02);
    }

    LogLines Log;
    SettingsContainer Own = Settings();
    SharedMatchSettings& Shared = *Own.MatchShared;
    MatchContent Content = MatchContent::Load();
    StartData Start = ReadStartData("");
};

} // namespace

TEST_F(WholeMatch, EveryRoadLeadsToAResult) {
    SetMatchTime(9);
    MatchRun run(Own, Content);
    for (MatchRoad road : {MatchRoad::local, MatchRoad::loopback, MatchRoad::udp}) {
        Humans(road == MatchRoad::local ? 1 : 6);
        ResultData result = RunUntilEnd(run.Play(Start, road), road == MatchRoad::udp);
        EXPECT_EQ(result.Type, BattleResultType::Complete) << Engine::EnumText(road);
        EXPECT_EQ(result.PlayerResults.size(), 6u);
        ASSERT_EQ(run.Guests.size(), road == MatchRoad::local ? 1u : 6u);
        for (auto& guest : run.Guests) {
            EXPECT_TRUE(guest->HasSeenTheEnd()) << Engine::EnumText(road);
            EXPECT_GT(guest->Way(), 3) << "it obeys its player";
        }
    }
}

TEST_F(WholeMatch, TheSameSeedGivesTheSameMatch) {
    SetMatchTime(25);
    std::vector<std::string> results;
    for (int seed : {7, 7, 8}) {
        results.push_back(InNewProcess([&] {
            Engine::Random::Seed(seed);
            MatchRun run(Own, Content);
            return Engine::Json::Write(RunUntilEnd(run.Play(Start, MatchRoad::local), false));
        }));
    }
    EXPECT_GT(results[0].size(), 1000u);
    EXPECT_EQ(results[0], results[1]);
    EXPECT_NE(results[0], results[2]);
}

TEST_F(WholeMatch, NothingIsLeftOfAMatch) {
    SetMatchTime(4);
    MatchRun run(Own, Content);
    std::vector<std::size_t> counts;
    for (int match = 0; match < 6; match++) {
        RunUntilEnd(run.Play(Start, match % 2 ? MatchRoad::loopback : MatchRoad::local), false);
        run.Host.World.DeliverStops();
        std::vector<std::size_t> now{run.Host.World.Entities.All().size(), Engine::Scenes::Loaded().size()};
        if (match == 0) counts = now;
        EXPECT_EQ(now, counts) << match;
    }
}

TEST_F(WholeMatch, ANewMatchDoesNotWaitForTheOldOne) {
    SetMatchTime(4);
    LocalSessionLogic session(*Own.MatchServer);
    MatchHost host(Own, Content, session);
    std::vector<std::string> diary;
    auto created = session.MatchCreated.Subscribe([&] { diary.push_back("created"); });
    auto finished =
        session.MatchFinished.Subscribe([&](const ResultData& result) { diary.push_back(result.MatchId); });
    auto failed =
        session.MatchFailed.Subscribe([&](const std::exception& reason) { diary.push_back(reason.what()); });
    auto take = [&] { return std::exchange(diary, {}); };
    auto start = [&](std::string id, int level) {
        StartData data = Start;
        data.MatchId = std::move(id);
        data.LevelId = level;
        data.IsLocal = true;
        session.StartMatch(data, 0, true, Shared.GetDefaultInitData(), true);
    };

    start("nowhere", 1);
    Steps(3);
    EXPECT_THAT(take(), ElementsAre("there is no level 1"));

    // While the old one loads, while it is played, and in the minute after its end
    start("a", Start.LevelId);
    start("b", Start.LevelId);
    Steps(50);
    EXPECT_THAT(take(), ElementsAre("created"));
    start("c", Start.LevelId);
    Steps(1500);
    EXPECT_THAT(take(), ElementsAre("created", "c"));
    start("d", Start.LevelId);
    Steps(50);
    EXPECT_THAT(take(), ElementsAre("created"));
    session.ForceFinishMatch();
    Steps(1500);
    EXPECT_THAT(take(), IsEmpty());
    EXPECT_EQ(Engine::Scenes::Find("Arena"), nullptr);
}
