// `quarvel serve` as it is packaged, in a process of its own, and a guest who tries to cheat.
#include <gtest/gtest.h>

#include "app/guest.h"
#include "app/match_content.h"
#include "app/program.h"
#include "engine/scenes/scene.h"
#include "network/transport/net_transport_connection.h"
#include "tests/support/process.h"
#include "tests/udp_socket.h"

namespace {

using namespace Quarvel;

/// Asks for a victory in every frame, for longer than the server takes to end a match. Gives whether the
/// match still runs then.
Engine::Task<bool> BegForVictory(Guest& guest, int port) {
    constexpr int Milliseconds = 5000;
    Engine::Task<bool> playing = guest.Play("127.0.0.1", port);
    std::optional<int> start;
    while (!playing.Done() && (!start || guest.Views().Time() < *start + Milliseconds)) {
        co_await Engine::MainLoop().NextFrame();
        if (!guest.HasPlayed()) continue; // its clock isn't the match's yet
        if (!start) start = guest.Views().Time();
        guest.Input().SetValue<ICheatEndGameInputComponent>(Team::Team1);
    }
    co_return !playing.Done();
}

TEST(DedicatedServer, IgnoresCheats) {
    const int port = UdpSocket().Port;
    Tests::Process server({Tests::Process::Sibling("quarvel"), "serve", "-port", std::to_string(port)});
    server.WaitForLine("Players can join");

    const SettingsContainer settings = LoadSettings();
    const MatchContent content = MatchContent::Load();
    StartData data = ReadStartData("");
    data.IsLocal = false;
    Engine::Scene& level = Engine::Scenes::Load(content.Levels.GetLevel(data.LevelId));
    Engine::Subscription unloading = Engine::OnRelease([&] {
        Engine::Scenes::Unload(level);
        Engine::MainLoop().Step(0); // or the next test's match would find it
    });
    Engine::Scenes::SetActive(level);
    SyncFactory factory(*settings.MatchShared);
    NetTransportClientConnection connection(*settings.MatchShared);
    Guest guest(settings, content, factory, {connection}, data, 1);
    EXPECT_TRUE(RunUntilEnd(BegForVictory(guest, port)));
}

} // namespace
