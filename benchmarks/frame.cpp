// What a frame of a six-player fight costs at 1280 by 720, with the match hosted in the same process.
#include <numeric>
#include <vector>

#include <sys/resource.h>

#include "benchmarks/measure.h"
#include "engine/core/log.h"
#include "tests/app/match_on_screen.h"

int main() {
    constexpr int frames = 60 * 20;
    Engine::Log::SetTerminal(false);
    Tests::MatchOnScreen match(Tests::MatchOnScreen::Record("Barrels", 3101));
    Engine::Display& display = match.Player.Display();
    match.Player.WarmUp();
    match.WaitForSpawn();
    display.Draw(); // a player has seen the level by now, but no effect

    double logic = 0;
    int mostCalls = 0;
    std::vector<double> wholes;
    for (int frame = 0; frame < frames; frame++) {
        const double step = Measure(1, 1e6, [&] { match.Fight(); });
        logic += step;
        wholes.push_back(step + Measure(1, 1e6, [&] { display.Draw(); }));
        mostCalls = std::max<int>(mostCalls, display.Gpu().Drawn().Calls);
    }
    std::ranges::sort(wholes);
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);

    Report("frame-logic", logic / frames, "ms");
    Report("frame-mean", std::accumulate(wholes.begin(), wholes.end(), 0.0) / frames, "ms");
    Report("frame-p99", wholes[frames * 99 / 100], "ms");
    Report("draw-calls", mostCalls, "calls");
    Report("memory", static_cast<double>(usage.ru_maxrss) / 1024, "MB");
}
