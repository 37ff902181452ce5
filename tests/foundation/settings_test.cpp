#include <gtest/gtest.h>

#include "engine/json/json.h"
#include "foundation/settings/match_settings.h"

using namespace Quarvel;
namespace Json = Engine::Json;

TEST(MatchSettings, AssetsNameTheFields) {
    auto settings = Json::Read<SharedMatchSettings>(
        R"({"_packageBits": 24, "_playerBits": 4, "_SmoothRewindValue": 9, "_server": {"_updateTime": 5},
            "_localMatchmakings": [{"Matchmaking": 1, "MaxDeltaTime": 0.1}]})");
    EXPECT_EQ(settings.PackageBits, 24);
    EXPECT_EQ(settings.TimeBits, 16);
    EXPECT_EQ(settings.PlayerButs, 4);
    EXPECT_EQ(settings.SmoothRewindValue, 9);
    EXPECT_EQ(settings.Server.UpdateTime, 5);
    EXPECT_EQ(settings.Server.DisconnectTimeout, 3500);
    EXPECT_EQ(settings.LocalMatchmakings.at(0).FixedTime, 0.02f);
}

TEST(MatchSettings, TheFirstLocalEntryOfAKindDecides) {
    SharedMatchSettings settings;
    settings.LocalMatchmakings = {{true, MatchmakingType::Training, 0.2f, 0.01f},
                                  {false, MatchmakingType::Training, 0.3f, 0.03f}};
    struct Case {
        MatchmakingType Type;
        bool IsServerGame;
        float FixedTime, MaxDeltaTime;
        bool IsLocal;
    };
    for (const Case& expected : {Case{MatchmakingType::Training, false, 0.01f, 0.2f, true},
                                 Case{MatchmakingType::Training, true, 0.02f, 0.1f, false},
                                 Case{MatchmakingType::Scene, false, 0.02f, 0.1f, false}}) {
        auto [simulation, isLocal] = settings.GetInitData(expected.Type, expected.IsServerGame);
        EXPECT_EQ(simulation.FixedTime, expected.FixedTime);
        EXPECT_EQ(simulation.MaxDeltaTime, expected.MaxDeltaTime);
        EXPECT_EQ(isLocal, expected.IsLocal);
        EXPECT_FALSE(simulation.IsEnableCheats);
    }
}

TEST(MatchSettings, DelaysAreWholeMilliseconds) {
    auto settings = Json::Read<ServerMatchSettings>(R"({"_delayFinishGame": 2.5})");
    EXPECT_EQ(settings.DelayFinishGame(), 2500);
    EXPECT_EQ(settings.LocalDelayFinishGame(), 10000);
}
