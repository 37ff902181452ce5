// Whether matches with bots are worth playing: plays one seed after the other, and tells how they went,
// whether their results are right, how each hero fared, and what the bots did that no player would.
//
//     ./bench matches [COUNT [LEVEL | START RECORD | beginner | first-match]]
//
// Without words, 400 matches of six bots, each with the heroes, level and modifier of its seed; then a
// quarter as many in which a beginner plays, who only runs to the goal and uses what he can; and a tenth as
// many first matches, whose lessons are cut short. Either of these can be asked for alone. A level is called
// by its scene, such as Arena; then it also tells by which of its ways heroes came to the fight. JOBS in the
// environment says how many run at a time, FIRST_SEED where to begin.
#include <sys/wait.h>
#include <unistd.h>

#include <iostream>
#include <set>
#include <thread>

#include "app/arguments.h"
#include "app/match_run.h"
#include "app/program.h"
#include "benchmarks/drawn_match.h"
#include "benchmarks/match_witness.h"
#include "benchmarks/measure.h"
#include "benchmarks/ways.h"
#include "engine/json/json.h"
#include "engine/random/random.h"
#include "simulation/modes/tutorial_data.h"

using namespace Quarvel;
using Gameplay::Core::Logic::BotConduct;
using Gameplay::Core::Logic::MatchWitness;
using Gameplay::Core::Logic::WayCounter;

namespace {

struct HeroOutcome {
    int Id = 0;
    bool HasWon = false;
    int FinalHits = 0;
    int Deaths = 0;
    FIELDS(HeroOutcome, Id, HasWon, FinalHits, Deaths);
};

struct Outcome {
    bool HasEnded = false;
    Team Winner = Team::Unknown;
    int Seconds = 0;
    int Captures = 0;
    int Deaths = 0;
    float LongestStand = 0;
    bool IsResultRight = false;
    int ErrorLines = 0;
    MatchModifierType ActingModifier = MatchModifierType::None;
    std::vector<int> UsedAbilities;
    std::vector<HeroOutcome> Heroes;
    std::map<std::string, int> Arrivals;
    BotConduct Conduct;
    FIELDS(Outcome, HasEnded, Winner, Seconds, Captures, Deaths, LongestStand, IsResultRight, ErrorLines,
           ActingModifier, UsedAbilities, Heroes, Arrivals, Conduct);
};
using Outcomes = std::vector<Outcome>;

int FromEnvironment(const char* name, int otherwise) {
    const char* text = std::getenv(name);
    return text ? ToNumber(text) : otherwise;
}

void ReadResult(const ResultData& result, Outcome& outcome) {
    outcome.HasEnded = result.Type == BattleResultType::Complete;
    outcome.Winner = result.WinnerTeam;
    outcome.Seconds = result.MatchTime;
    for (const MatchResultLog& log : result.BattleLogs) {
        if (log.LogType == MatchLogType::MedKitHeal || log.LogType == MatchLogType::UltimateChargeCollect)
            outcome.ActingModifier = result.ModifierType;
        if (log.LogType == MatchLogType::Damage)
            outcome.UsedAbilities.insert(outcome.UsedAbilities.end(), log.AbilityIds.begin(),
                                         log.AbilityIds.end());
    }
    for (const auto& player : result.PlayerResults) {
        if (player.DamageFromModifier > 0) outcome.ActingModifier = result.ModifierType;
        for (const auto& hero : player.HeroResultData)
            outcome.Heroes.push_back(
                {hero.HeroId, player.Team == result.WinnerTeam, hero.FinalHits, hero.Deaths});
    }
}

StartData OnlyBots(StartData data) {
    for (StartPlayerData& player : data.Players)
        player.IsBot = true;
    return data;
}

/// Against the first team.
StartData FirstMatch() {
    StartData data = ReadStartData("");
    data.LevelId = 5005;
    data.SetTutorial(1);
    return data;
}

constexpr double BeginnersReaction = 0.6; ///< seconds, as that of the beginners among the bots

void CutLessonsShort(Engine::EntityManager& entities) {
    for (auto [player, tutorial] : entities.Each<Gameplay::Core::Logic::TutorialPlayerData>())
        tutorial.Completed = true;
}

Outcome Play(const SettingsContainer& settings, const MatchContent& content, const StartData& data,
             int seed) {
    Engine::Random::Seed(seed);
    Outcome outcome;
    int listener = Engine::Log::AddListener([&](const Engine::Log::Line& line) {
        if (line.Type < Engine::Log::Kind::Error) return;
        if (outcome.ErrorLines++ == 0) std::cerr << fmt::format("seed {0}: {1}\n", seed, line.Text);
    });
    MatchRun run(settings, content);
    MatchWitness witness(run.Host.World);
    // Right after the world's own update
    WayCounter ways(data.LevelId);
    auto watch = Engine::MainLoop().On(Engine::Phase::Simulation, [&] {
        witness.Look();
        ways.Look(run.Host.World.Entities);
        CutLessonsShort(run.Host.World.Entities);
        for (auto& guest : run.Guests)
            guest->ReactionTime = BeginnersReaction;
    });
    // A first match is played without a server, where health may be more than the wire takes.
    const MatchRoad road = data.EnableTutorial() ? MatchRoad::local : MatchRoad::loopback;
    ResultData result = RunUntilEnd(run.Play(data, road), false);
    Engine::Log::RemoveListener(listener);

    outcome.UsedAbilities.assign(witness.UsedAbilities.begin(), witness.UsedAbilities.end());
    ReadResult(result, outcome);
    std::string differences = witness.Check(result);
    if (!differences.empty()) std::cerr << fmt::format("seed {0}:\n{1}", seed, differences);
    if (witness.LongestStand > 10) std::cerr << fmt::format("seed {0}: {1}\n", seed, witness.WhoStood);
    if (!witness.WhoLostGems.empty()) std::cerr << fmt::format("seed {0}: {1}", seed, witness.WhoLostGems);
    outcome.IsResultRight = differences.empty();
    outcome.Captures = witness.Captures;
    outcome.Arrivals = ways.Arrivals;
    outcome.Deaths = witness.Deaths;
    outcome.LongestStand = witness.LongestStand;
    outcome.Conduct = witness.Conduct;
    if (witness.HasWindBlown) outcome.ActingModifier = MatchModifierType::Winds;
    return outcome;
}

/// Each match in a process of its own, as many at a time as there are processors: so they are as fast as can
/// be, and none depends on those before it.
Outcomes PlayAll(int count, const std::function<Outcome(int seed)>& play) {
    std::size_t jobs = std::max(FromEnvironment("JOBS", std::thread::hardware_concurrency()), 1);
    int first = FromEnvironment("FIRST_SEED", 1);
    Outcomes outcomes(count);
    std::map<pid_t, std::pair<int, int>> running; // seed and pipe
    auto finishOne = [&] {
        auto [seed, pipe] = running.extract(wait(nullptr)).mapped();
        char text[1 << 16]; // what a pipe holds
        if (ssize_t length = read(pipe, text, sizeof(text)); length > 0)
            outcomes[seed - first] = Engine::Json::Read<Outcome>(std::string_view(text, length));
        else
            std::cerr << fmt::format("seed {0} has no result\n", seed);
        close(pipe);
    };
    for (int seed = first; seed < first + count; seed++) {
        if (running.size() == jobs) finishOne();
        int ends[2];
        if (pipe(ends) != 0) throw std::system_error(errno, std::generic_category());
        pid_t child = fork();
        if (child == 0) {
            std::string text = Engine::Json::Write(play(seed));
            _exit(write(ends[1], text.data(), text.size()) == std::ssize(text) ? 0 : 1);
        }
        close(ends[1]);
        running[child] = {seed, ends[0]};
    }
    while (!running.empty())
        finishOne();
    return outcomes;
}

/// Names what no match has seen.
void ReportUnseen(const Outcomes& outcomes) {
    std::map<int, std::string> abilities = PackagedNames<AbilityConfig>();
    std::set<MatchModifierType> modifiers(PackagedModifiers.begin() + 1, PackagedModifiers.end());
    for (const Outcome& match : outcomes) {
        modifiers.erase(match.ActingModifier);
        for (int id : match.UsedAbilities)
            abilities.erase(id);
    }
    for (const auto& [id, name] : abilities)
        std::cerr << fmt::format("nobody has used {0}\n", name);
    for (MatchModifierType modifier : modifiers)
        std::cerr << fmt::format("{0} has done nothing\n", Engine::EnumText(modifier));
    Report("unused-abilities", static_cast<double>(abilities.size()), "abilities");
    Report("idle-modifiers", static_cast<double>(modifiers.size()), "modifiers");
}

double Percent(double part, double whole) {
    return whole > 0 ? 100 * part / whole : 0;
}

BotConduct SumConduct(const Outcomes& outcomes) {
    BotConduct sum;
    for (const Outcome& match : outcomes)
        sum.Add(match.Conduct);
    return sum;
}

void ReportConduct(const BotConduct& bots) {
    Report("goals-outside", bots.GoalsOutside, "ways");
    Report("gems-vanished", bots.GemsVanished, "times");
    Report("gems-in-barriers", bots.GemsInBarriers, "times");
    Report("gems-out-of-reach", bots.GemsOutOfReach, "times");
    Report("countdowns", bots.Countdowns, "countdowns");
    Report("countdowns-lost", Percent(bots.CountdownsLost, bots.Countdowns), "%");
    Report("countdowns-wasted", Percent(bots.CountdownsWasted, bots.Countdowns), "%");
    Report("taunts-in-fights", Percent(bots.TauntsInFights, bots.Taunts), "%");
    Report("pace-at-rest", bots.WayAtRest / std::max(bots.SecondsAtRest, 1.0), "m/s");
}

void ReportHeroes(const Outcomes& outcomes) {
    for (const auto& [id, name] : PackagedNames<HeroConfig>()) {
        double played = 0, won = 0, finalHits = 0, deaths = 0;
        for (const Outcome& match : outcomes) {
            for (const HeroOutcome& hero : match.Heroes) {
                if (hero.Id != id) continue;
                played++;
                won += hero.HasWon;
                finalHits += hero.FinalHits;
                deaths += hero.Deaths;
            }
        }
        if (played == 0) continue;
        Report((name + "-wins").c_str(), 100 * won / played, "%");
        Report((name + "-final-hits").c_str(), finalHits / played, "a match");
        Report((name + "-deaths").c_str(), deaths / played, "a match");
    }
}

void ReportWays(const std::vector<Outcome>& outcomes) {
    std::map<std::string, int> arrivals;
    int all = 0;
    for (const Outcome& match : outcomes) {
        for (const auto& [way, count] : match.Arrivals) {
            arrivals[way] += count;
            all += count;
        }
    }
    for (const auto& [way, count] : arrivals)
        Report(("way-" + way).c_str(), 100.0 * count / all, "%");
}

} // namespace

int main(int argc, char** argv) {
    StartLog("");
    SettingsContainer settings = LoadSettings();
    Engine::MainLoop().FrameLength = settings.MatchShared->FixedTime; // a step a frame
    MatchContent content = MatchContent::Load();

    int count = argc > 1 ? ToNumber(argv[1]) : 400;
    std::string subject = argc > 2 ? argv[2] : "";
    auto play = [&](int matches, auto draw) {
        return PlayAll(matches, [&](int seed) { return Play(settings, content, draw(seed), seed); });
    };
    BotConduct conduct;
    auto playHuman = [&](const std::string& name, int matches, Team own, auto draw) {
        if (!subject.empty() && subject != name) return;
        Outcomes outcomes = play(subject.empty() ? matches : count, draw);
        auto hasWon = [=](const Outcome& match) { return match.HasEnded && match.Winner == own; };
        BotConduct bots = SumConduct(outcomes);
        conduct.Add(bots);
        Report((name + "-wins").c_str(), Percent(std::ranges::count_if(outcomes, hasWon), outcomes.size()),
               "%");
        Report((name + "-enemies-at-point").c_str(), Percent(bots.SecondsAtPoint, bots.SecondsAlive), "%");
    };
    playHuman("beginner", count / 4, Team::Team1, [](int seed) { return DrawMatch(seed); });
    playHuman("first-match", count / 10, Team::Team2, [](int) { return FirstMatch(); });
    if (subject == "beginner" || subject == "first-match") {
        ReportConduct(conduct);
        return 0;
    }

    std::optional<StartData> record;
    std::optional<int> level;
    if (!subject.empty())
        level = Engine::Assets::Load<CoreConfigLogicStorage>("Data/Levels")->FindLevel(subject);
    if (level == -1) {
        level.reset();
        record = ReadStartData(subject);
    }
    Outcomes outcomes =
        play(count, [&](int seed) { return OnlyBots(record ? *record : DrawMatch(seed, level)); });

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
    Report("length", mean(&Outcome::Seconds), "s");
    Report("captures", mean(&Outcome::Captures), "a match");
    Report("deaths", mean(&Outcome::Deaths), "a match");
    Report("longest-stand", range(&Outcome::LongestStand).second, "s");
    Report("error-lines", mean(&Outcome::ErrorLines) * count, "lines");
    ReportUnseen(outcomes);
    ReportHeroes(outcomes);
    if (level) ReportWays(outcomes);

    conduct.Add(SumConduct(outcomes));
    ReportConduct(conduct);
}
