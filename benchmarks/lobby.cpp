// What the lobby's frames cost, drawing aside, while a monkey goes through its windows.
#include <ctime>
#include <deque>

#include "benchmarks/measure.h"
#include "client/gui/gui_service.h"
#include "client/gui/scene_service.h"
#include "engine/core/log.h"
#include "engine/time/frame_loop.h"
#include "tests/support/monkey.h"
#include "tests/support/temp_folder.h"

namespace {

/// Of this thread, so that waiting for the disk or for a busy machine doesn't count.
double Milliseconds() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

struct Cost {
    static constexpr int OpeningFrames = 30;
    int Frames = 0;
    double Sum = 0, LongestOpening = 0;

    /// The last is this frame. Those before it count too, since a window is loaded before it is on top.
    void Add(const std::deque<double>& recent) {
        if (Frames++ < OpeningFrames) LongestOpening = std::max(LongestOpening, std::ranges::max(recent));
        Sum += recent.back();
    }
    /// One that was hardly seen is all opening.
    double Mean() const { return Frames < 4 * OpeningFrames ? 0 : Sum / Frames; }
};

} // namespace

int main() {
    using namespace Quarvel;
    Engine::Log::SetTerminal(false);
    Tests::TempFolder folder;
    Tests::Monkey monkey(folder.Path, 1, Tests::Monkey::Wealth::Rich);

    std::map<std::string, Cost> costs;
    std::deque<double> recent;
    double start = 0;
    auto starting = Engine::MainLoop().On(Engine::Phase::Input, [&] { start = Milliseconds(); });
    monkey.AfterFrame = [&] {
        double frame = Milliseconds() - start;
        if (!monkey.Client || !monkey.Client->IsStarted()) return;
        const WindowLogic& windows = monkey.Get<GuiService>().Logic();
        if (monkey.Get<SceneService>().LoadedScene().Peek() != "Lobby" ||
            windows.GetCountWindows({WindowType::Loader}))
            return;
        recent.push_back(frame);
        if (recent.size() > Cost::OpeningFrames) recent.pop_front();
        costs[windows.CurrentWindow() ? windows.CurrentWindow()->Name() : "the ship"].Add(recent);
    };
    monkey.Play(6000);
    monkey.AfterFrame = nullptr;

    double busiest = 0, longest = 0;
    for (const auto& [name, cost] : costs) {
        fmt::print(stderr, "{0:40} {1:6.2f} ms a frame, {2:5.1f} to open\n", name, cost.Mean(),
                   cost.LongestOpening);
        busiest = std::max(busiest, cost.Mean());
        longest = std::max(longest, cost.LongestOpening);
    }
    Report("frame-logic", busiest, "ms");
    Report("open-window", longest, "ms");
}
