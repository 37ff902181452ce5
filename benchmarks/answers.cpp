// How long a player waits from a key to the first step of the own hero, on a line of 15 ms each way to a
// server of its own process: on a sound line, and from a second after a gap on, or after the client itself
// has stood still.
#include <csignal>
#include <fstream>

#include "app/commands.h"
#include "app/guest.h"
#include "app/match_content.h"
#include "app/program.h"
#include "benchmarks/measure.h"
#include "engine/json/json.h"
#include "engine/scenes/scene.h"
#include "network/transport/net_transport_connection.h"
#include "tests/support/temp_folder.h"
#include "tests/support/udp_relay.h"

using namespace Quarvel;
using namespace std::chrono_literals;
using Engine::MainLoop;

namespace {

/// Lets the guest's hero stand, and run, as it likes.
class Runner {
public:
    explicit Runner(Guest& guest) : _guest(guest) {}

    // True as soon as one player is live; main leaves a single player in the start data, so that
    // is the guest's own.
    bool IsAlive() {
        for (auto& [id, player] : _guest.Views().Players)
            if (player.State.Last<"State">() == PlayerState::Live) return true;
        return false;
    }

    /// Seconds until the first step.
    Engine::Task<double> Step() {
        // Lets go of the key, which the step before has left pressed.
        _move = {};
        glm::vec3 place = Place();
        // Waits until the hero has kept within 0.01 of one place for 0.3 s. A larger move sets a
        // new place and starts the time again, so the rest of an earlier run isn't taken for the
        // first step.
        for (double since = Now(); Now() < since + 0.3; co_await MainLoop().NextFrame())
            if (glm::distance(place, Place()) > 0.01f) place = Place(), since = Now();
        _angle = 180 - _angle; // back to where it came from
        // Gives the turn half a second to take effect before the key is pressed.
        for (double since = Now(); Now() < since + 0.5;)
            co_await MainLoop().NextFrame();

        place = Place();
        _move = {1, 0};
        // The time starts when the key is set, though _steering passes it on only at the next
        // LateUpdate; that wait is part of the answer.
        double start = Now();
        // Looked at once a frame, so the answer is no finer than a frame. A hero who never moves
        // gives about 10 s instead of hanging the benchmark.
        while (glm::distance(place, Place()) < 0.02f && Now() < start + 10)
            co_await MainLoop().NextFrame();
        double answer = Now() - start;
        while (Now() < start + answer + 0.2)
            co_await MainLoop().NextFrame();
        co_return answer;
    }

private:
    static double Now() { return MainLoop().Clock.RealTime; }
    // The place of the first enabled hero, or the origin while there is none.
    glm::vec3 Place() {
        for (auto& [id, hero] : _guest.Views().Heroes)
            if (hero.Enabled.Last<"IsEnabled">()) return hero.Place.Last<"Position">();
        return {};
    }

    Guest& _guest;
    MoveData _move;
    float _angle = 0;
    // Sets the input anew each frame from _move and _angle, so Step only has to change these. It
    // holds this, so a Runner must stay where it was made; as the last member it ends before the
    // fields it reads.
    Engine::Subscription _steering =
        MainLoop().On(Engine::Phase::LateUpdate, [this] { // after the guest's own
            _guest.Input().SetValue<IMoveInputComponent>(_move);
            _guest.Input().SetValue<IRotateInputComponent>(RotateData{_angle});
        });
};

Engine::Task<bool> Measure(Guest& guest, UdpRelay& relay) {
    Runner runner(guest);
    while (!runner.IsAlive())
        co_await MainLoop().NextFrame();
    struct {
        const char* Name;
        double Gap;
        bool IsOwn;
    } cases[] = {{"sound-line", 0, false},
                 {"after-gap-of-0.3-s", 0.3, false},
                 {"after-gap-of-1-s", 1, false},
                 {"after-gap-of-3-s", 3, false},
                 {"after-own-stop-of-0.6-s", 0.6, true}};
    // A cut stops the relay while the client's frames go on. An own stop blocks the thread
    // instead, so that no frame runs while the line stays whole.
    for (auto& [name, gap, isOwn] : cases) {
        relay.IsCut = !isOwn && gap > 0;
        if (isOwn)
            std::this_thread::sleep_for(std::chrono::duration<double>(gap));
        else
            co_await MainLoop().AfterRealTime(gap);
        // Step stands still for at least 0.3 s and turns for 0.5 s before it presses the key, so
        // the first answer is taken some 0.8 s after this at the earliest.
        relay.IsCut = false;
        // The slowest of four steps counts: with 0.05, 0.08, 0.06 and 0.05 s the report says 80
        // ms.
        double worst = 0;
        for (int i = 0; i < 4; i++) {
            Engine::Task<double> step = runner.Step();
            worst = std::max(worst, co_await step);
        }
        Report(name, worst * 1000, "ms");
    }
    co_return true;
}

} // namespace

int main() {
    Tests::TempFolder folder;
    SettingsContainer settings = LoadSettings();
    StartData data = ReadStartData("");
    data.Players.resize(1);
    data.IsLocal = false;
    const std::string record = folder.Path / "start.json", log = folder.Path / "log";
    std::ofstream(record) << Engine::Json::Write(data);
    // The temporary socket finds a port and is gone at the end of the line, which leaves the port
    // to the server.
    const int port = UdpSocket().Port;
    // Forks before the log, the content and the scene are set up, so the child has no copies of
    // them. The record is already written and closed by then. The child leaves by _exit, which
    // skips the destructors of what it shares with the parent, such as the folder.
    pid_t server = fork();
    if (server == 0) _exit(ServeCommand({"-port", std::to_string(port), "--start", record, "-logFile", log}));

    StartLog("");
    MatchContent content = MatchContent::Load();
    Engine::Scenes::SetActive(Engine::Scenes::Load(content.Levels.GetLevel(data.LevelId)));
    SyncFactory factory(*settings.MatchShared);
    NetTransportClientConnection connection(*settings.MatchShared);
    Guest guest(settings, content, factory, {connection}, data, data.Players[0].PlayerMatchId);
    // The guest connects to the relay's port and not to the server's, or neither the 15 ms nor the
    // cuts would reach it. There and back makes 30 ms, below which no answer from the server can
    // come.
    UdpRelay relay(port, 0, 15ms);
    Engine::Task<bool> playing = guest.Play("127.0.0.1", relay.Port());
    RunUntilEnd(Measure(guest, relay));
    kill(server, SIGKILL);
}
