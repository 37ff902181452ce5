/*
 * Reads settings from short JSON texts or builds them in place, then checks the values the game
 * would get from them. The texts name only a few fields, so the tests also show which defaults
 * remain. Where a list holds several entries for one key, they settle which entry is used. The
 * last test follows environment settings as they are patched into a container of optional records
 * and then into the server's match settings, where a later patch replaces what an earlier one
 * wrote.
 */
#include <gtest/gtest.h>

#include "engine/json/json.h"
#include "engine/scenes/assets.h"
#include "foundation/settings/settings_container.h"

using namespace Quarvel;
namespace Json = Engine::Json;

TEST(MatchSettings, AssetsNameTheFields) {
    // The keys carry an underscore that the members lack, and inside the local entries they don't.
    // TimeBits, DisconnectTimeout and FixedTime aren't in the text and keep their defaults, even
    // though their neighbours in the same object are set.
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
    // In each entry the third value is MaxDeltaTime and the fourth FixedTime. Both are for
    // Training, so 0.3 and 0.03 must never come out.
    settings.LocalMatchmakings = {{true, MatchmakingType::Training, 0.2f, 0.01f},
                                  {false, MatchmakingType::Training, 0.3f, 0.03f}};
    struct Case {
        MatchmakingType Type;
        bool IsServerGame;
        float FixedTime, MaxDeltaTime;
        bool IsLocal;
    };
    // A server game ignores the local entries, and Scene has none. Both get the shared defaults of
    // 0.02 and 0.1 and aren't local.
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
    // The asset holds seconds and the method returns milliseconds: 2.5 becomes 2500. The local
    // delay isn't in the text and shows its default of 10 seconds.
    auto settings = Json::Read<ServerMatchSettings>(R"({"_delayFinishGame": 2.5})");
    EXPECT_EQ(settings.DelayFinishGame(), 2500);
    EXPECT_EQ(settings.LocalDelayFinishGame(), 10000);
}

TEST(MetaSettings, StoredNamesFollowTheMode) {
    MetaSettings settings;
    // Without a mode set, the names end in Release. Changing the mode changes the names, so data
    // stored under one mode isn't found under another.
    EXPECT_EQ(settings.StatePrefix(), "state_Release");
    settings.Mode = "Rich";
    EXPECT_EQ(settings.StatePrefix(), "state_Rich");
    EXPECT_EQ(settings.AuthStoragePrefix(), "auth_data_Rich");
}

TEST(PlayerSpawner, TheFirstEntryOfAHeroCounts) {
    // Hero 3 is listed twice, with levels 7 and 1; the lookup has to stop at the first.
    auto spawner = Json::Read<PlayerSpawner>(R"({"_avatarId": 5, "Heroes": [
        {"HeroId": 3, "Level": 7, "PerkLevels": [{"PerkId": 9, "Level": 2}]}, {"HeroId": 3, "Level": 1}]})");
    EXPECT_EQ(spawner.AvatarId, 5);
    // Listing any heroes ends AllHeroes; a spawner with an empty list, as in the last line, allows
    // all of them.
    EXPECT_FALSE(spawner.AllHeroes());
    const PlayerSpawner::HeroData* hero = spawner.GetHeroData(3);
    // ASSERT leaves the test here, so a null hero is never dereferenced below.
    ASSERT_TRUE(hero);
    EXPECT_EQ(hero->Level, 7);
    EXPECT_EQ(hero->GetPerks().at(0).Id, 9);
    EXPECT_EQ(hero->GetPerks().at(0).Level, 2);
    EXPECT_FALSE(spawner.GetHeroData(4));
    EXPECT_TRUE(PlayerSpawner().AllHeroes());
}

TEST(PluginSettings, DummiesServeTheListedPlatforms) {
    auto provider = Json::Read<PluginSettings::ProviderData>(R"({"_provider": 2, "_plugins": [
        {"_plugin": 4, "_dummyPlatforms": [0]}, {"_plugin": 4}, {"_plugin": 5, "_dummyPlatforms": [2, 3]}]})");
    EXPECT_EQ(provider.Provider, ProviderType::Analytic);
    // A listed plugin is a dummy only if its own platform list names the platform it runs on. One
    // that isn't listed gives null, so callers have to check before they use the result.
    EXPECT_TRUE(provider.GetPlugin(PluginType::Amplitude)->IsDummyDevice());
    EXPECT_FALSE(provider.GetPlugin(PluginType::AppsFlyer)->IsDummyDevice());
    EXPECT_FALSE(provider.GetPlugin(PluginType::Apple));
}

TEST(EnvironmentSettings, ReachEveryRecordThatIsThere) {
    ClientEnvironmentSettings environment;
    environment.MetaServerUrl = "backend";
    environment.Credentials = {"id", "key"};
    environment.Environment = EnvironmentType::Production;
    environment.EnableCheats = true;

    SettingsContainer container;
    // Runs while every record is still empty, so Patch has to test each one before writing to it.
    environment.Patch(container); // a build without any of them starts too

    container.Version.emplace();
    container.Meta.emplace();
    container.Plugin.emplace();
    // Set to true beforehand to show that Patch overwrites it: the environment leaves the panel
    // off, and off is what must remain.
    container.Cheats.emplace().ShowLoginPanel = true;
    environment.Patch(container);
    EXPECT_EQ(container.Version->Environment, EnvironmentType::Production);
    EXPECT_EQ(container.Meta->Address, "backend");
    EXPECT_EQ(container.Plugin->Settings.Amazon.Common.Credentials.AccessKey, "key");
    EXPECT_TRUE(container.Cheats->EnableCheats);
    EXPECT_FALSE(container.Cheats->ShowLoginPanel);

    ServerEnvironmentSettings server;
    server.Credentials = {"other id", "other key"};
    server.IsEnableCheats = true;
    ServerMatchSettings match;
    EXPECT_FALSE(match.Credentials.IsConfigured());
    // The calls are chained and write to different targets: first the match settings, then the
    // plugin record, which already holds "id" from the client and now gets "other id".
    server.PatchServer(match).PatchPlugin(*container.Plugin);
    EXPECT_TRUE(match.Credentials.IsConfigured());
    EXPECT_TRUE(match.IsEnableCheats);
    EXPECT_EQ(container.Plugin->Settings.Amazon.Common.Credentials.AccessId, "other id");
}
