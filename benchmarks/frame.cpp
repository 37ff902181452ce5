// What a frame of a six-player fight costs at 1280 by 720, with the match hosted in the same process. Without
// a word each level is played, in a process of its own; ./bench frame GemGrab plays only that record.
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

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

void Play(const std::string& record) {
    constexpr int frames = 60 * 20;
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
    for (int frame = 0; frame < frames; frame++) {
        const double step = Measure(1, 1e6, [&] { match.Fight(); });
        logic += step;
        wholes.push_back(step + Measure(1, 1e6, [&] { display.Draw(); }));
        mostCalls = std::max<int>(mostCalls, display.Gpu().Drawn().Calls);
    }
    const double processor = ProcessorSeconds() - begin;
    std::ranges::sort(wholes);
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);

    auto report = [&](const std::string& name, double value, const char* unit) {
        Report((record + "-" + name).c_str(), value, unit);
    };
    report("frame-logic", logic / frames, "ms");
    report("frame-mean", std::accumulate(wholes.begin(), wholes.end(), 0.0) / frames, "ms");
    report("frame-p99", wholes[frames * 99 / 100], "ms");
    report("frame-processor", 1000 * processor / frames, "ms");
    report("draw-calls", mostCalls, "calls");
    report("memory", static_cast<double>(usage.ru_maxrss) / 1024, "MB");
}

} // namespace

int main(int argc, char** argv) {
    if (argc > 1) {
        Play(argv[1]);
        return 0;
    }
    int failures = 0;
    for (const char* record : {"Barrels", "MovingPoint", "FlashPoint", "GemGrab"}) {
        if (fork() == 0) {
            Play(record);
            return 0;
        }
        int status = 0;
        wait(&status);
        failures += status != 0;
    }
    return failures;
}
