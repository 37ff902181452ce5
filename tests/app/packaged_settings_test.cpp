// The settings name templates of the interface, so only the whole program can read them without complaint.
#include <gtest/gtest.h>

#include "engine/core/log.h"
#include "engine/scenes/assets.h"
#include "foundation/settings/settings_container.h"

namespace Quarvel {
namespace {

TEST(Settings, ArePackaged) {
    std::string reported;
    int listener =
        Engine::Log::AddListener([&](const Engine::Log::Line& line) { reported += line.Text + "\n"; });
    SettingsContainer settings = SettingsContainer::Load();
    auto server = Engine::Assets::Read<ServerEnvironmentSettings>("Settings/Server/EnvironmentSettings");
    Engine::Log::RemoveListener(listener);
    EXPECT_EQ(reported, "");
    ASSERT_TRUE(settings.Version && settings.MatchShared && settings.MatchClient && settings.MatchServer &&
                settings.Meta && settings.Log && settings.Plugin && settings.Services && settings.Cheats &&
                settings.Emulate && server);

    // A match outlives the clock and the package ids of the narrower defaults.
    EXPECT_EQ(settings.MatchShared->TimeBits, 24);
    EXPECT_EQ(settings.MatchShared->PackageBits, 24);
    auto [simulation, isLocal] = settings.MatchShared->GetInitData(MatchmakingType::Training, false);
    EXPECT_TRUE(isLocal);
    EXPECT_GT(simulation.MaxDeltaTime, simulation.FixedTime) << "time would stand still";
    EXPECT_TRUE(settings.Log->LogDefaultTypes()[LogPriority::Info]);
    EXPECT_EQ(settings.Meta->Allies.size() + settings.Meta->Enemies.size(), 5u);
    for (const auto& provider : settings.Plugin->Providers)
        for (const auto& plugin : provider.Plugins)
            EXPECT_TRUE(plugin.Plugin == PluginType::Engine ||
                        (plugin.IsDummyDevice() && plugin.IsDummyEditor));
    EXPECT_EQ(settings.Plugin->Settings.Amazon.Sender.MaxBufferSize, 500)
        << "the lines of the start get lost";

    // Whoever has the program could read them.
    EXPECT_EQ(settings.Plugin->Settings.Amazon.Common.Credentials.AccessKey, "");
    EXPECT_EQ(settings.MatchServer->Credentials.AccessKey, "");
    EXPECT_EQ(server->Credentials.AccessKey, "");
}

} // namespace
} // namespace Quarvel
