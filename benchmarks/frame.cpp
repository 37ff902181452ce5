// What a frame of a six-player fight costs at 1280 by 720, with the match hosted in the same process. Without
// a word each level is played, in a process of its own; ./bench frame GemGrab plays only that record.
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <numeric>
#include <vector>

#include "benchmarks/measure.h"
#include "engine/core/log.h"
#include "tests/app/match_on_screen.h"

namespace {

/// Of all threads. It hardly depends on what else the machine does.
double ProcessorSeconds() {
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    auto seconds = [](const timeval& time) { return double(time.tv_sec) + 1e-6 * double(time.tv_usec); };
    return seconds(usage.ru_utime) + seconds(usage.ru_stime);
}

/// A minute, of which every sixth frame is drawn. `rest` comes after each second.
void Play(const std::string& record, Engine::FunctionRef<void()> rest) {
    constexpr int seconds = 60, stepsADraw = 6, steps = 60 * seconds, draws = steps / stepsADraw;
    Engine::Log::SetTerminal(false);
    Tests::MatchOnScreen match(Tests::MatchOnScreen::Record(record, 3101));
    Engine::Display& display = match.Player.Display();
    match.Player.WarmUp();
    match.WaitForSpawn();
    display.Draw(); // a player has seen the level by now, but no effect

    const double begin = ProcessorSeconds();
    double logic = 0;
    int mostCalls = 0;
    std::vector<double> wholes;
    for (int step = 1; step <= steps; step++) {
        const double played = Measure(1, 1e6, [&] { match.Fight(); });
        logic += played;
        if (step % stepsADraw == 0) {
            wholes.push_back(played + Measure(1, 1e6, [&] { display.Draw(); }));
            mostCalls = std::max<int>(mostCalls, display.Gpu().Drawn().Calls);
        }
        if (step % 60 == 0) rest();
    }
    const double processor = ProcessorSeconds() - begin;
    std::ranges::sort(wholes);
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);

    auto report = [&](const std::string& name, double value, const char* unit) {
        Report((record + "-" + name).c_str(), value, unit);
    };
    report("frame-logic", logic / steps, "ms");
    report("frame-mean", std::accumulate(wholes.begin(), wholes.end(), 0.0) / draws, "ms");
    report("frame-p99", wholes[draws * 99 / 100], "ms");
    report("frame-processor", 1000 * processor / draws, "ms");
    report("draw-calls", mostCalls, "calls");
    report("memory", static_cast<double>(usage.ru_maxrss) / 1024, "MB");
}

} // namespace

int main(int argc, char** argv) {
    if (argc > 1) {
        Play(argv[1], [] {});
        return 0;
    }
    // They take turns, so that whatever else the machine does costs all of them alike.
    std::vector<pid_t> players;
    int failures = 0;
    auto awaitTurn = [&](pid_t player) {
        int status = 0;
        waitpid(player, &status, WUNTRACED);
        if (WIFSTOPPED(status)) return true;
        failures += status != 0;
        return false;
    };
    for (const char* record : {"Barrels", "MovingPoint", "FlashPoint", "GemGrab"}) {
        const pid_t player = fork();
        if (player == 0) {
            prctl(PR_SET_PDEATHSIG, SIGKILL);
            Play(record, [] { raise(SIGSTOP); });
            return 0;
        }
        if (awaitTurn(player)) players.push_back(player);
    }
    while (!players.empty()) {
        std::erase_if(players, [&](pid_t player) {
            kill(player, SIGCONT);
            return !awaitTurn(player);
        });
    }
    return failures;
}
