// How a newcomer's first matches end: accounts that have just been made play them one after the other, as the
// client arranges them, and their results count for what comes next.
//
//     ./bench newcomers [ACCOUNTS [MATCHES [LEVEL]]]
//
// In a level, called by its scene, such as GemArena, they play there only, and no result counts.
// A third of them are beginners, who turn late and look past their enemies. The clumsy ones also stand still
// a third of the time, and seldom think of their abilities. The able ones run at their enemies, too, but hit.
// JOBS and FIRST_SEED in the environment are as for matches.
#include "app/match_run.h"
#include "app/program.h"
#include "benchmarks/measure.h"
#include "benchmarks/point_watch.h"
#include "benchmarks/processes.h"
#include "engine/random/random.h"
#include "network/match/start_data_creator.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/modes/tutorial_data.h"
#include "simulation/navigation/path_search.h"
#include "simulation/shared/capture_point_data.h"
#include "simulation/shared/gem_data.h"
#include "tests/support/meta_account.h"

using namespace Quarvel;
using namespace Gameplay::Core::Logic;

namespace {

// One match as the newcomer saw it. FIELDS names what Json::Write puts into the pipe of a child
// process and what the parent reads back, so a member left out of it comes back as its default.
// DoInProcesses reads 65,536 bytes at most, and a whole career has to fit into them.
struct Ending {
    int LevelId = 0;
    bool IsWon = false, IsDefended = false;
    int Own = 0, Enemies = 0; // their scores
    int Seconds = 0, Eliminations = 0, Deaths = 0;
    PointWatch::Figures Point;
    FIELDS(Ending, LevelId, IsWon, IsDefended, Own, Enemies, Seconds, Eliminations, Deaths, Point);
};
using Career = std::vector<Ending>;

struct Kind {
    const char* Name;
    Guest::Habits Habits;
};
const std::array Kinds = {
    Kind{"beginner", {.ReactionTime = 0.6, .AimError = 10, .AbilityPause = 2}},
    Kind{"clumsy", {.ReactionTime = 0.6, .AimError = 15, .Rest = 1 / 3.0, .AbilityPause = 6}},
    Kind{"able", {.ReactionTime = 0.25, .AimError = 3}},
};

// The remainder picks the kind: seed 1 is clumsy, 2 able, 3 a beginner. It returns a reference
// into Kinds, not a copy, because main tells kinds apart by their address.
const Kind& KindOf(int seed) {
    return Kinds[seed % Kinds.size()];
}

/// Towards the point, or the nearest gem, as the signs on the screen lead him.
glm::vec3 FindNextPlace(Engine::EntityManager& entities, const glm::vec3& place) {
    // With nothing to go to, the goal stays where he stands.
    glm::vec3 goal = place;
    float least = INFINITY;
    auto consider = [&](Engine::Entity entity) {
        const glm::vec3 there = QuarTransformAspect(entities, entity).WorldPosition();
        const float distance = glm::distance(place, there);
        // The exchange stores the smaller distance and hands back the one before it, so the goal
        // moves only for something strictly nearer. With distances 8, 5 and 6 the goal changes at
        // 8 and at 5, and least ends as 5. At equal distances the first one stays.
        if (distance < std::exchange(least, std::min(least, distance))) goal = there;
    };
    // Gems that are already drawn to a hero, or lie within barriers, don't count.
    for (auto [gem, data] : entities.Each<const GemData>())
        if (!data.AttractionHeroTarget && !data.IsInBarriers) consider(gem);
    // A gem that counts goes before the point, however far off it is. Only without one does he go
    // to the capture point or the gem spawner, whichever is nearer; a level may lack either, hence
    // the test for a null entity.
    if (least == INFINITY) {
        for (Engine::Entity point :
             {entities.SingletonEntity<CapturePointData>(), entities.SingletonEntity<GemSpawnerStaticData>()})
            if (point) consider(point);
        // He is there already and stands still, rather than crowd towards the very centre.
        if (least < 2) return place;
    }
    auto* grid = entities.FindSingleton<GridData>();
    auto* nodes = entities.FindSingleton<Buffer<Pathfinding::Node>>();
    auto* modifiers = entities.FindSingleton<GridModifiersData>();
    // Without the data for a path search he heads straight for the goal.
    if (!grid || !nodes || !modifiers) return goal;
    const auto path = Pathfinding::GetPath(*grid, *modifiers, *nodes,
                                           {.Start = place, .Goal = goal, .MaxWaypointsCount = 5});
    // Waypoints within 1 of him are as good as reached, and the first of them may be his own
    // place; heading for one would leave him standing. If all are that near, the goal itself is
    // next.
    if (path)
        for (const glm::vec3& waypoint : *path)
            if (glm::distance(place, waypoint) > 1) return waypoint;
    return goal;
}

// Takes the newcomer to be the first player of the start data. There must be a second one with at
// least one hero, whose level decides IsDefended; at() throws otherwise.
Ending Describe(const StartData& data, const ResultData& result) {
    const StartPlayerData& me = data.Players.front();
    Ending ending{.LevelId = data.LevelId,
                  .IsWon = result.WinnerTeam == me.Team,
                  .IsDefended = data.Players.at(1).Heroes.at(0).Level > 1,
                  .Own = result.Team1Score,
                  .Enemies = result.Team2Score,
                  .Seconds = result.MatchTime};
    // The result has scores by team, the ending by side. If he is in Team2 and it ends 3 to 7, Own
    // becomes 7 and Enemies 3.
    if (me.Team == Team::Team2) std::swap(ending.Own, ending.Enemies);
    for (const auto& player : result.PlayerResults) {
        if (player.PlayerId != me.PlayerId) continue;
        ending.Eliminations = player.Eliminations;
        ending.Deaths = player.Deaths;
    }
    return ending;
}

// A whole career on one account, in the process that DoInProcesses has forked for this seed. The
// random numbers are seeded before the account is made. Each match goes through CreateData, the
// run and, unless a level is given, Apply, so that the next CreateData sees an account changed by
// the last result.
Career Live(const SettingsContainer& settings, const MatchContent& content, int matches,
            std::optional<int> levelId, int seed) {
    Engine::Random::Seed(seed);
    Tests::MetaAccount account(nullptr, fmt::format("newcomer-{0}", seed));
    account.Do().StartSession();
    StartDataCreator creator;
    MatchRun run(settings, content);
    PointWatch point;
    // Runs in each simulation step for as long as watch lives. It holds run and point by
    // reference, so both must outlive it, which their order of declaration ensures.
    auto watch = Engine::MainLoop().On(Engine::Phase::Simulation, [&] {
        for (auto [player, lessons] : run.Host.World.Entities.Each<TutorialPlayerData>())
            lessons.Completed = true; // they are another matter
        point.Look(run.Host.World);
        for (auto& guest : run.Guests) {
            // A guest is set up once. A new Guide in each step would lose the goal and the time
            // that the lambda keeps in itself.
            if (guest->Guide) continue;
            guest->Skill = KindOf(seed).Habits;
            // The goal is sought anew every 0.25 s at most, and the last one is returned in
            // between. This saves a path search in each step.
            guest->Guide = [&run, next = 0.0, goal = glm::vec3(0)](const glm::vec3& place) mutable {
                if (Engine::MainLoop().Clock.Time < next) return goal;
                next = Engine::MainLoop().Clock.Time + 0.25;
                return goal = FindNextPlace(run.Host.World.Entities, place);
            };
        }
    });
    Career career;
    for (int i = 0; i < matches; i++) {
        StartData data = creator.CreateData(*settings.Meta, *account.Client);
        const bool isFirst = i == 0 && !levelId;
        if (isFirst) data.SetTutorial(1);
        data.LevelId = levelId.value_or(data.LevelId);
        // The watch refers to this very object, so it is emptied here, not replaced. Without this,
        // figures of the last match, and whether its point was open, would run on into the next.
        point = {};
        // A first match is played without a server, where health may be more than the wire takes.
        ResultData result =
            RunUntilEnd(run.Play(data, isFirst ? MatchRoad::local : MatchRoad::loopback), false);
        // The account's clock moves on by the match and a minute, so its matches don't all happen
        // at one moment.
        account.Now += result.MatchTime + 60;
        if (!levelId) account.Apply(result);
        career.push_back(Describe(data, result));
        career.back().Point = point.Seen;
        std::cerr << fmt::format("{0}.{1} {2}\n", seed, i + 1, Engine::Json::Write(career.back()));
    }
    return career;
}

// Reports one group of matches. An empty group ends here, before anything is divided by its count.
void Tell(const std::string& name, const std::vector<Ending>& endings) {
    if (endings.empty()) return;
    const double count = static_cast<double>(endings.size());
    auto mean = [&](auto value) {
        double sum = 0;
        for (const Ending& ending : endings)
            sum += value(ending);
        return sum / count;
    };
    // Truth values add up as 0 and 1: three wins in four matches give a mean of 0.75, reported as
    // 75 %.
    Report((name + "-wins").c_str(), 100 * mean([](auto& match) { return match.IsWon; }), "%");
    Report((name + "-score").c_str(), mean([](auto& match) { return match.Own; }), "points");
    Report((name + "-enemies-score").c_str(), mean([](auto& match) { return match.Enemies; }), "points");
    Report((name + "-routs").c_str(), 100 * mean([](auto& match) { return !match.IsWon && match.Own == 0; }),
           "%");
    // The openings of all matches are pooled first, so that a median is one over openings and not
    // a mean of medians.
    PointWatch::Figures point;
    for (const Ending& ending : endings)
        point.Add(ending.Point);
    point.Tell(name + "-");
}

} // namespace

int main(int argc, char** argv) {
    StartLog("");
    SettingsContainer settings = LoadSettings();
    Engine::MainLoop().FrameLength = settings.MatchShared->FixedTime; // a step a frame
    MatchContent content = MatchContent::Load();
    const int accounts = argc > 1 ? ToNumber(argv[1]) : 20, matches = argc > 2 ? ToNumber(argv[2]) : 10;
    std::optional<int> levelId;
    if (argc > 3) levelId = Engine::Assets::Load<CoreConfigLogicStorage>("Data/Levels")->FindLevel(argv[3]);
    // Settings and content are loaded before this, so each forked child has them from the start
    // and needn't load them again.
    const auto careers = DoInProcesses<Career>(
        accounts, [&](int seed) { return Live(settings, content, matches, levelId, seed); });

    const auto& levels = Tests::PackagedStatic().MatchStatic.LevelCollection;
    for (const Kind& kind : Kinds) {
        std::map<std::string, std::vector<Ending>> groups;
        for (int i = 0; i < accounts; i++) {
            // The same variable and default as in DoInProcesses, so that careers[i] belongs to
            // this seed. If the two differed, careers would be counted for the wrong kind.
            int seed = FromEnvironment("FIRST_SEED", 1) + i;
            if (&KindOf(seed) != &kind) continue;
            // A process that gave no result has left an empty career, which adds nothing here.
            for (std::size_t match = 0; match < careers[i].size(); match++) {
                const Ending& ending = careers[i][match];
                // Each ending goes into two groups, one by its number and one by its level.
                // Matches 0 to 4 are the first five.
                groups[match < 5 ? "first-five-matches" : "later-matches"].push_back(ending);
                groups["in-" + levels.at(ending.LevelId).LevelName].push_back(ending);
            }
        }
        for (const auto& [name, endings] : groups)
            Tell(fmt::format("{0}-{1}", kind.Name, name), endings);
    }
}
