// What a step of a whole match costs its server, with six players who are each sent everything: the mean, the
// 99th percentile, and the share that the bare physics has in it. Then the systems that take longest.
#include <numeric>

#include "app/match_run.h"
#include "app/program.h"
#include "benchmarks/measure.h"
#include "engine/random/random.h"

using namespace Quarvel;
using Clock = std::chrono::steady_clock;
using Milliseconds = std::chrono::duration<double, std::milli>;

namespace {

/// Takes the place of a system in its group, and measures it.
class Stopwatch : public Engine::System {
public:
    explicit Stopwatch(System& system) : Timed(system) {}
    void OnUpdate() override {
        Clock::time_point start = Clock::now();
        Timed.Update();
        Time += Clock::now() - start;
    }
    void OnStopRunning() override { Timed.DeliverStops(); }
    void DeliverStops() override { Timed.DeliverStops(); }

    System& Timed;
    Milliseconds Time{0};
};

std::vector<std::unique_ptr<Stopwatch>> MeasureSystems(Engine::World& world) {
    std::vector<std::unique_ptr<Stopwatch>> watches;
    for (auto& system : world.Systems()) {
        auto* group = dynamic_cast<Engine::SystemGroup*>(system.get());
        if (!group) continue;
        for (Engine::System*& member : group->Members) {
            if (dynamic_cast<Engine::SystemGroup*>(member)) continue;
            member = watches.emplace_back(std::make_unique<Stopwatch>(*member)).get();
        }
    }
    return watches;
}

} // namespace

int main() {
    Engine::Random::Seed(1);
    StartLog("");
    SettingsContainer settings = LoadSettings();
    Engine::FrameLoop& loop = Engine::MainLoop();
    loop.FrameLength = settings.MatchShared->FixedTime; // a step a frame
    MatchContent content = MatchContent::Load();
    StartData data = ReadStartData("");
    for (StartPlayerData& player : data.Players)
        player.IsBot = false;

    std::vector<std::unique_ptr<Stopwatch>> watches; // as long as the world
    // The world's update stands between these two.
    Clock::time_point start;
    std::vector<double> steps;
    auto before = loop.On(Engine::Phase::Simulation, [&] { start = Clock::now(); });
    MatchRun run(settings, content);
    auto after = loop.On(Engine::Phase::Simulation,
                         [&] { steps.push_back(Milliseconds(Clock::now() - start).count()); });
    watches = MeasureSystems(run.Host.World);
    RunUntilEnd(run.Play(data, MatchRoad::loopback), false);

    double total = std::accumulate(steps.begin(), steps.end(), 0.0);
    double count = static_cast<double>(steps.size());
    std::sort(steps.begin(), steps.end());
    std::sort(watches.begin(), watches.end(), [](auto& a, auto& b) { return a->Time > b->Time; });
    auto physics = std::find_if(watches.begin(), watches.end(),
                                [](auto& watch) { return watch->Timed.Name == "PhysicsStepSystem"; });
    Report("step-mean", total / count, "ms");
    Report("step-p99", steps[steps.size() * 99 / 100], "ms");
    Report("physics-share", 100 * (*physics)->Time.count() / total, "%");
    for (std::size_t i = 0; i < 12; i++)
        Report(watches[i]->Timed.Name.c_str(), watches[i]->Time.count() / count, "ms");
}
