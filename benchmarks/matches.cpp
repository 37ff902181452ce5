// Whether matches between bots are worth watching: plays one seed after the other, and tells how they went
// and whether their results are right.
//
//     ./bench matches [COUNT [START RECORD]]
//
// Without words, 50 matches of the packaged record.
#include <sys/wait.h>
#include <unistd.h>

#include <iostream>
#include <thread>

#include "app/arguments.h"
#include "app/match_run.h"
#include "app/program.h"
#include "benchmarks/match_witness.h"
#include "benchmarks/measure.h"
#include "engine/random/random.h"

using namespace Quarvel;
using Gameplay::Core::Logic::MatchWitness;

namespace {

struct Outcome {
    bool HasEnded = false;
    Team Winner = Team::Unknown;
    int Seconds = 0;
    int Captures = 0;
    int Deaths = 0;
    float LongestStand = 0;
    bool IsResultRight = false;
};

Outcome Play(const SettingsContainer& settings, const MatchContent& content, const StartData& data,
             int seed) {
    Engine::Random::Seed(seed);
    MatchRun run(settings, content);
    MatchWitness witness(run.Host.World);
    // Right after the world's own update
    auto watch = Engine::MainLoop().On(Engine::Phase::Simulation, [&] { witness.Look(); });
    ResultData result = RunUntilEnd(run.Play(data, MatchRoad::loopback), false);
    std::string differences = witness.Check(result);
    if (!differences.empty()) std::cerr << fmt::format("seed {0}:\n{1}", seed, differences);
    return {result.Type == BattleResultType::Complete,
            result.WinnerTeam,
            result.MatchTime,
            witness.Captures,
            witness.Deaths,
            witness.LongestStand,
            differences.empty()};
}

/// Each match in a process of its own, as many at a time as there are processors: so they are as fast as can
/// be, and none depends on those before it.
std::vector<Outcome> PlayAll(int count, const std::function<Outcome(int seed)>& play) {
    std::vector<Outcome> outcomes(count);
    std::map<pid_t, std::pair<int, int>> running; // seed and pipe
    auto finishOne = [&] {
        auto [seed, pipe] = running.extract(wait(nullptr)).mapped();
        if (read(pipe, &outcomes[seed - 1], sizeof(Outcome)) != sizeof(Outcome))
            std::cerr << fmt::format("seed {0} has no result\n", seed);
        close(pipe);
    };
    for (int seed = 1; seed <= count; seed++) {
        if (running.size() == std::thread::hardware_concurrency()) finishOne();
        int ends[2];
        if (pipe(ends) != 0) throw std::system_error(errno, std::generic_category());
        pid_t child = fork();
        if (child == 0) {
            Outcome outcome = play(seed);
            _exit(write(ends[1], &outcome, sizeof(outcome)) == sizeof(outcome) ? 0 : 1);
        }
        close(ends[1]);
        running[child] = {seed, ends[0]};
    }
    while (!running.empty())
        finishOne();
    return outcomes;
}

} // namespace

int main(int argc, char** argv) {
    StartLog("");
    SettingsContainer settings = LoadSettings();
    Engine::MainLoop().FrameLength = settings.MatchShared->FixedTime; // a step a frame
    MatchContent content = MatchContent::Load();
    StartData data = ReadStartData(argc > 2 ? argv[2] : "");
    for (StartPlayerData& player : data.Players)
        player.IsBot = true;

    int count = argc > 1 ? ToNumber(argv[1]) : 50;
    auto outcomes = PlayAll(count, [&](int seed) { return Play(settings, content, data, seed); });

    auto countIf = [&](auto condition) {
        return static_cast<double>(std::count_if(outcomes.begin(), outcomes.end(), condition));
    };
    auto wins = [&](Team team) {
        return countIf([=](const Outcome& match) { return match.HasEnded && match.Winner == team; });
    };
    auto range = [&](auto member) {
        auto [least, most] = std::minmax_element(outcomes.begin(), outcomes.end(),
                                                 [=](auto& a, auto& b) { return a.*member < b.*member; });
        return std::pair((*least).*member, (*most).*member);
    };
    auto mean = [&](auto member) {
        double sum = 0;
        for (const Outcome& match : outcomes)
            sum += match.*member;
        return sum / count;
    };
    Report("team1-wins", wins(Team::Team1), "matches");
    Report("team2-wins", wins(Team::Team2), "matches");
    Report("draws", wins(Team::Unknown), "matches");
    Report("no-result", countIf([](const Outcome& match) { return !match.HasEnded; }), "matches");
    Report("wrong-result", countIf([](const Outcome& match) { return !match.IsResultRight; }), "matches");
    Report("shortest", range(&Outcome::Seconds).first, "s");
    Report("longest", range(&Outcome::Seconds).second, "s");
    Report("captures", mean(&Outcome::Captures), "a match");
    Report("deaths", mean(&Outcome::Deaths), "a match");
    Report("longest-stand", range(&Outcome::LongestStand).second, "s");
}
