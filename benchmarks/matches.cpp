// Whether matches with bots are worth playing: plays one seed after the other, and tells how they went,
// whether their results are right, how each hero fared, and what the bots did that no player would.
//
//     ./bench matches [COUNT [LEVEL | START RECORD]]
//
// Without words, 400 matches of six bots, each with the heroes, level and modifier of its seed. A level is
// called by its scene, such as Arena; then it also tells by which of its ways heroes came to the fight. JOBS
// in the environment says how many run at a time, FIRST_SEED where to begin.
#include <set>

#include "app/match_run.h"
#include "app/program.h"
#include "benchmarks/drawn_match.h"
#include "benchmarks/match_witness.h"
#include "benchmarks/measure.h"
#include "benchmarks/point_watch.h"
#include "benchmarks/processes.h"
#include "benchmarks/ways.h"
#include "engine/random/random.h"

using namespace Quarvel;
using Gameplay::Core::Logic::BotConduct;
using Gameplay::Core::Logic::MatchWitness;
using Gameplay::Core::Logic::PointWatch;
using Gameplay::Core::Logic::WayCounter;

namespace {

struct HeroOutcome {
    int Id = 0;
    bool HasWon = false;
    int FinalHits = 0;
    int Deaths = 0;
    FIELDS(HeroOutcome, Id, HasWon, FinalHits, Deaths);
};

// The defaults stand for a match that gave nothing: HasEnded and IsResultRight are both false, so
// it counts under no-result as well as wrong-result in main.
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
    PointWatch::Figures Point;
    FIELDS(Outcome, HasEnded, Winner, Seconds, Captures, Deaths, LongestStand, IsResultRight, ErrorLines,
           ActingModifier, UsedAbilities, Heroes, Arrivals, Conduct, Point);
};
using Outcomes = std::vector<Outcome>;

// Adds to what Play has already put into the outcome rather than starting afresh: ability ids are
// appended and duplicates stay, which does no harm because ReportUnseen just erases by id.
void ReadResult(const ResultData& result, Outcome& outcome) {
    outcome.HasEnded = result.Type == BattleResultType::Complete;
    outcome.Winner = result.WinnerTeam;
    outcome.Seconds = result.MatchTime;
    // A modifier counts as acting only when the result shows a trace of it: one of these two kinds
    // of log, or damage from it below. Otherwise ActingModifier stays None, even if the match was
    // played with a modifier.
    for (const MatchResultLog& log : result.BattleLogs) {
        if (log.LogType == MatchLogType::MedKitHeal || log.LogType == MatchLogType::UltimateChargeCollect)
            outcome.ActingModifier = result.ModifierType;
        if (log.LogType == MatchLogType::Damage)
            outcome.UsedAbilities.insert(outcome.UsedAbilities.end(), log.AbilityIds.begin(),
                                         log.AbilityIds.end());
    }
    for (const auto& player : result.PlayerResults) {
        if (player.DamageFromModifier > 0) outcome.ActingModifier = result.ModifierType;
        // In a draw WinnerTeam is Unknown, so heroes of Team1 and Team2 alike are noted as not
        // having won.
        for (const auto& hero : player.HeroResultData)
            outcome.Heroes.push_back(
                {hero.HeroId, player.Team == result.WinnerTeam, hero.FinalHits, hero.Deaths});
    }
}

// Takes the data by value, so a start record shared by many seeds stays as it was read.
StartData OnlyBots(StartData data) {
    for (StartPlayerData& player : data.Players)
        player.IsBot = true;
    return data;
}

// Plays one match to its end and gathers three views of it: the result, what the witness and the
// other watchers saw at each simulation step, and the log. What goes to stderr carries the seed,
// so that the match can be found and played again.
Outcome Play(const SettingsContainer& settings, const MatchContent& content, const StartData& data,
             int seed) {
    // Seeded before the run is built, so that whatever the match draws from this generator follows
    // from the seed.
    Engine::Random::Seed(seed);
    Outcome outcome;
    // The listener holds references to outcome and seed, both local to this call, so it has to be
    // removed before the return. Lines below Error are passed over; the rest are all counted, but
    // only the first is printed, to keep a noisy match from flooding the output.
    int listener = Engine::Log::AddListener([&](const Engine::Log::Line& line) {
        if (line.Type < Engine::Log::Kind::Error) return;
        if (outcome.ErrorLines++ == 0) std::cerr << fmt::format("seed {0}: {1}\n", seed, line.Text);
    });
    MatchRun run(settings, content);
    MatchWitness witness(run.Host.World);
    // Right after the world's own update
    WayCounter ways(data.LevelId);
    PointWatch point;
    auto watch = Engine::MainLoop().On(Engine::Phase::Simulation, [&] {
        witness.Look();
        ways.Look(run.Host.World.Entities);
        point.Look(run.Host.World);
    });
    // Returns when the match is over; until then the callback above keeps filling the witness,
    // ways and point, so their figures are read only after this line.
    ResultData result = RunUntilEnd(run.Play(data, MatchRoad::loopback), false);
    Engine::Log::RemoveListener(listener);

    // Has to come before ReadResult: assign replaces the whole list and would throw away the ids
    // which that function appends from the damage logs.
    outcome.UsedAbilities.assign(witness.UsedAbilities.begin(), witness.UsedAbilities.end());
    ReadResult(result, outcome);
    // An empty text means that the result agrees with what the witness saw; anything else is
    // printed and makes the result count as wrong.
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
    outcome.Point = point.Seen;
    // Winds are known from the witness and not from the result, so this comes after ReadResult and
    // overrides what it found.
    if (witness.HasWindBlown) outcome.ActingModifier = MatchModifierType::Winds;
    return outcome;
}

/// Names what no match has seen.
void ReportUnseen(const Outcomes& outcomes) {
    // Both sets start full and lose what some match has shown, so what remains at the end is what
    // nobody saw.
    std::map<int, std::string> abilities = PackagedNames<AbilityConfig>();
    // The first packaged modifier is left out, so it is never reported as idle. Erasing a value
    // that isn't in the set, such as None from a match without effect, changes nothing.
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

// Gives 0 when there is nothing to divide by, so that a figure without cases prints as 0 and not
// as nan. 3 of 12 gives 25.
double Percent(double part, double whole) {
    return whole > 0 ? 100 * part / whole : 0;
}

// Adds up the raw counts before any percentage is taken, so matches weigh by their number of
// cases. With 1 of 2 countdowns lost in one match and 0 of 8 in another, the report says 10 %, not
// the 25 % that averaging the two would give.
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
    Report("at-point", Percent(bots.SecondsAtPoint, bots.SecondsAlive), "%");
    // Bots that rested less than a second in all are treated as having rested one, which avoids a
    // division by zero.
    Report("pace-at-rest", bots.WayAtRest / std::max(bots.SecondsAtRest, 1.0), "m/s");
}

// Goes through all outcomes once for each hero. The averages are per appearance: a hero that two
// players bring to the same match counts twice in played.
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
        // A hero nobody played gets no lines, and the divisions below never see a zero.
        if (played == 0) continue;
        // The joined string is a temporary that lives until the end of the statement, long enough
        // for Report to print it.
        Report((name + "-wins").c_str(), 100 * won / played, "%");
        Report((name + "-final-hits").c_str(), finalHits / played, "a match");
        Report((name + "-deaths").c_str(), deaths / played, "a match");
    }
}

// Tells each way's share of all arrivals over all matches. With 3 arrivals by one way and 9 by
// another, the shares are 25 % and 75 %.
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
    std::optional<StartData> record;
    std::optional<int> level;
    if (!subject.empty())
        level = Engine::Assets::Load<CoreConfigLogicStorage>("Data/Levels")->FindLevel(subject);
    // An empty optional doesn't equal -1, so without a subject both level and record stay empty. A
    // subject that isn't a level is taken as the name of a start record; level is cleared then,
    // because a set level would be given to DrawMatch and would turn on the report of ways.
    if (level == -1) {
        level.reset();
        record = ReadStartData(subject);
    }
    // With a record, every seed plays the same start and only the random numbers differ; otherwise
    // the seed also draws the match.
    const Outcomes outcomes = DoInProcesses<Outcome>(count, [&](int seed) {
        return Play(settings, content, OnlyBots(record ? *record : DrawMatch(seed, level)), seed);
    });

    auto countIf = [&](auto condition) {
        return static_cast<double>(std::count_if(outcomes.begin(), outcomes.end(), condition));
    };
    // HasEnded has to be asked as well: a match without a result may have Unknown as its winner,
    // and would otherwise be counted as a draw.
    auto wins = [&](Team team) {
        return countIf([=](const Outcome& match) { return match.HasEnded && match.Winner == team; });
    };
    // Takes a pointer to a member and gives its least and greatest value. There must be at least
    // one outcome, since both iterators are dereferenced.
    auto range = [&](auto member) {
        auto [least, most] = std::minmax_element(outcomes.begin(), outcomes.end(),
                                                 [=](auto& a, auto& b) { return a.*member < b.*member; });
        return std::pair((*least).*member, (*most).*member);
    };
    // Sums in double, so the mean of an int member keeps its fraction.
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
    // Multiplying the mean by the count gives back the total over all matches.
    Report("error-lines", mean(&Outcome::ErrorLines) * count, "lines");
    ReportUnseen(outcomes);
    ReportHeroes(outcomes);
    if (level) ReportWays(outcomes);

    ReportConduct(SumConduct(outcomes));
    PointWatch::Figures point;
    for (const Outcome& match : outcomes)
        point.Add(match.Point);
    point.Tell("");
}
