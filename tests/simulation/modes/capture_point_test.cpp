#include <gtest/gtest.h>

#include "simulation/modes/capture_point_utils.h"
#include "simulation/shared/hero_tags.h"
#include "simulation/shared/ragdoll_data.h"
#include "tests/log_lines.h"
#include "tests/simulation/fixtures/point_match.h"
#include "tests/simulation/fixtures/test_world.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;

namespace {

TimeBasedFloatData Curve(std::initializer_list<TimeBasedFloatValue> values) {
    return TimeBasedFloatData(TimeBasedFloat{values});
}

/// A point on which one hero needs 0.75 seconds, two need 0.5.
CapturePointData Rules() {
    return {.ActivationTime = 4 * PointMatch::StepTime,
            .CaptureTimeDecrementPerPlayer = 0.25f,
            .BasicCaptureTime = 1,
            .UncaptureTime = 2,
            .VisitTreshold = 0.5f};
}

struct CapturePointTest : testing::Test {
    PointMatch Match;
    Entity Player1 = Match.AddPlayer(Team::Team1, "anna");
    Entity Player2 = Match.AddPlayer(Team::Team2, "ben");
    Entity Hero1 = Match.AddHero(Player1, 10);
    Entity Hero2 = Match.AddHero(Player2, 20);

    void Enter(Entity hero) { Match.Place(hero, {hero == Hero1 ? -2 : 2, 0, 0}); }
    void Leave(Entity hero) { Match.Place(hero, {hero == Hero1 ? -50 : 50, 0, 0}); }
};

} // namespace

TEST(CapturePointUtils, CurvesGoInSteps) {
    auto curve = Curve({{1, 10}, {2, 20}});
    EXPECT_EQ(CapturePointUtils::GetValue({}, 5), std::nullopt);
    EXPECT_EQ(CapturePointUtils::GetValue(curve, 0.9f), std::nullopt);
    EXPECT_EQ(CapturePointUtils::GetValue(curve, 1), 10);
    EXPECT_EQ(CapturePointUtils::GetValue(curve, 1.9f), 10);
    EXPECT_EQ(CapturePointUtils::GetValue(curve, 100), 20);

    LogLines log;
    curve = Curve({{1, 1}, {2, 2}, {3, 3}, {4, 4}, {5, 5}, {6, 6}, {7, 7}, {8, 8}, {9, 9}});
    EXPECT_EQ(CapturePointUtils::GetValue(curve, 100), 7);
    EXPECT_EQ(log.Take().size(), 1);
}

TEST(CapturePointUtils, OnlyTheTwoTeamsHaveScores) {
    CapturePointScoreData score{.Team1Score = 3, .Team2Score = 4};
    EXPECT_EQ(CapturePointUtils::GetTeamScore(score, Team::Team1), 3);
    EXPECT_EQ(CapturePointUtils::GetTeamScore(score, Team::Team2), 4);
    EXPECT_EQ(CapturePointUtils::GetTeamCapturedPoints({5, 1, 2}, Team::Team2), 2);
    EXPECT_THROW(CapturePointUtils::GetTeamScore(score, Team::Unknown), std::invalid_argument);
}

TEST_F(CapturePointTest, BecomesActiveAfterItsDelay) {
    Entity point = Match.AddPoint(Rules(), {.IsActivationStarted = true,
                                            .IsActivationDelayActive = true,
                                            .ActivationDelayTime = 3 * PointMatch::StepTime});
    Entity unarmed = Match.AddPoint(Rules(), {});
    auto& output = Match.All.Get<CapturePointOutputData>(point);
    // The step that ends the delay is the first of the activation.
    for (float progress : {0.0f, 0.0f, 0.25f, 0.5f, 0.75f}) {
        Match.Step();
        EXPECT_FALSE(output.IsPointActive);
        EXPECT_EQ(output.Progress, progress);
    }
    Enter(Hero1);
    Match.Step();
    EXPECT_TRUE(output.IsPointActive);
    EXPECT_EQ(output.Progress, 0);
    EXPECT_EQ(Match.All.Get<CapturePointData>(point).TimeSinceActivation, 0);
    Match.Step();
    EXPECT_EQ(Match.All.Get<CapturePointData>(point).TimeSinceActivation, PointMatch::StepTime);
    EXPECT_EQ(output.Team1ContestersAmount, 1);

    EXPECT_FALSE(Match.All.Get<CapturePointOutputData>(unarmed).IsPointActive);
    EXPECT_TRUE(Match.All.Has<CapturePointActivationDynamicData>(unarmed));
}

TEST_F(CapturePointTest, LivingVisibleHeroesContestIt) {
    auto& all = Match.All;
    auto& contesters = all.Get<CapturePointContestersData>(Match.AddPoint(Rules())).Contesters;
    auto names = [&](std::initializer_list<Entity> heroes) {
        Match.Step();
        std::vector<Entity> on;
        for (auto& [team, hero] : contesters) {
            EXPECT_EQ(team, all.Get<TeamData>(hero).Team);
            on.push_back(hero);
        }
        EXPECT_EQ(on, std::vector<Entity>(heroes));
        EXPECT_EQ(all.Get<PlayerData>(Player1).IsNearObjective, std::ranges::count(on, Hero1) == 1);
        EXPECT_EQ(all.Get<PlayerData>(Player2).IsNearObjective, std::ranges::count(on, Hero2) == 1);
    };
    names({});
    Enter(Hero1);
    Enter(Hero2);
    names({Hero1, Hero2});
    all.Add<InvisibleTag>(Hero1);
    names({Hero2});
    all.Get<HpData>(Hero2).Hp = 0;
    names({});
    all.Remove<InvisibleTag>(Hero1);
    all.Get<HpData>(Hero2).Hp = 1;

    // Bodies count for their heroes: two parts of a ragdoll, and a ball that belongs to an ability.
    Leave(Hero1);
    Leave(Hero2);
    auto addBody = [&](float z, auto... components) {
        PhysicsCollider collider{SphereShape{}};
        return all.Create(LocalTransform{{0, 0, z}}, LocalToWorld{}, collider, PhysicsVelocity{},
                          components...);
    };
    Entity root = all.Create(HpData{.Hp = 1}, MasterEntityData{Hero1});
    addBody(-3, RagdollPartData{.Root = root});
    addBody(-1, RagdollPartData{.Root = root});
    Entity ability = all.Create(MasterEntityData{Hero2});
    addBody(1, HeroControllableEntityTag{}, MasterEntityData{ability});
    addBody(3, MasterEntityData{Hero2}); // nobody controls this one
    names({Hero1, Hero2});
    all.Get<HpData>(root).Hp = 0;
    names({Hero2});
}

TEST(CapturePoint, ProgressFollowsWhoIsOnIt) {
    constexpr Team None = Team::Unknown, One = Team::Team1, Two = Team::Team2;
    // One step takes 1/64 second. A hero alone needs half a second, two a quarter.
    struct Case {
        const char* Name;
        std::vector<Team> On;
        Team Owner, Capturer;
        float Progress;
        Team OwnerAfter, CapturerAfter;
        float ProgressAfter;
    };
    const Case cases[] = {
        {"nobody", {}, One, Two, 0.5f, One, Two, 0.5f - 1 / 128.0f},
        {"nobody, little left", {}, One, Two, 0.001f, One, Two, 0},
        {"both teams", {One, Two}, One, Two, 0.5f, One, Two, 0.5f},
        {"somebody without a team", {One, None}, One, Two, 0.5f, One, Two, 0.5f},
        {"its owner", {One, One}, One, One, 0, One, One, 0},
        {"its owner wears down", {One}, One, Two, 0.5f, One, Two, 0.5f - 1 / 32.0f},
        {"its owner has worn down", {One}, One, Two, 1 / 32.0f, One, One, 0},
        {"a team goes on", {Two}, One, Two, 0.5f, One, Two, 0.5f + 1 / 32.0f},
        {"two of a team", {Two, Two}, One, Two, 0.5f, One, Two, 0.5f + 1 / 16.0f},
        {"five of a team", {Two, Two, Two, Two, Two}, One, Two, 0, Two, Two, 0},
        {"a team begins", {Two}, None, None, 0, None, Two, 0},
        {"a team takes it", {Two}, One, Two, 31 / 32.0f, Two, Two, 0},
        {"a new point", {Two}, None, None, -1, None, Two, 0},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.Name);
        TestWorld world{"CapturePointSystem"};
        world.GetSystem<FixedStepGroup>().Step = PointMatch::StepTime;
        CapturePointContestersData contesters;
        for (Team team : test.On)
            contesters.Contesters.Add({team, world.Entities.Create()});
        Entity level = world.Entities.Create(EnvironmentData{}, Buffer<MatchLogInfoData>{});
        Entity entity =
            world.Entities.Create(CapturePointData{.CaptureTimeDecrementPerPlayer = 0.25f,
                                                   .BasicCaptureTime = 0.75f,
                                                   .UncaptureTime = 2,
                                                   .IsFirstCapture = test.Owner == None,
                                                   .LastCapturerTeam = test.Capturer,
                                                   .OwnerTeam = test.Owner,
                                                   .TotalCaptureTime = 0.75f,
                                                   .CaptureProgress = test.Progress},
                                  contesters, CapturePointOvertimeData{}, CapturePointOutputData{});
        world.Update(PointMatch::StepTime);
        auto& point = world.Entities.Get<CapturePointData>(entity);
        EXPECT_EQ(point.OwnerTeam, test.OwnerAfter);
        EXPECT_EQ(point.LastCapturerTeam, test.CapturerAfter);
        EXPECT_NEAR(point.CaptureProgress, test.ProgressAfter, 1e-6);
        auto& output = world.Entities.Get<CapturePointOutputData>(entity);
        EXPECT_TRUE(output.IsPointActive);
        EXPECT_EQ(output.Progress, point.CaptureProgress);
        EXPECT_EQ(output.OwnerTeam, point.OwnerTeam);
        EXPECT_EQ(output.CapturingTeam, point.LastCapturerTeam);
        EXPECT_EQ(output.Team1ContestersAmount, std::ranges::count(test.On, One));
        EXPECT_EQ(output.Team2ContestersAmount, std::ranges::count(test.On, Two));
        // Everybody who took it is credited.
        std::size_t credited = test.OwnerAfter != test.Owner ? test.On.size() : 0;
        EXPECT_EQ(world.Entities.Get<Buffer<MatchLogInfoData>>(level).size(), credited);
    }
}

TEST_F(CapturePointTest, FirstCaptureTakesAsLongAsTheTimeSays) {
    CapturePointData rules = Rules();
    rules.FirstCaptureBoost = Curve({{0, 3}, {1, 2}});
    auto& point = Match.All.Get<CapturePointData>(Match.AddPoint(rules));
    Match.Step(5);
    EXPECT_EQ(point.TotalCaptureTime, 3);
    Match.StepSeconds(1);
    EXPECT_EQ(point.TotalCaptureTime, 2);
    Enter(Hero1);
    Match.StepSeconds(2 - 0.25f);
    EXPECT_EQ(point.OwnerTeam, Team::Unknown);
    Match.Step(2); // the first step only made the team the capturing one
    EXPECT_EQ(point.OwnerTeam, Team::Team1);
    EXPECT_EQ(point.TotalCaptureTime, 1);
}

TEST_F(CapturePointTest, TimeInWhichItsRuleWasOffIsNotCaughtUp) {
    auto& point = Match.All.Get<CapturePointData>(Match.AddPoint(Rules()));
    Enter(Hero1);
    Match.Step(10);
    float progress = point.CaptureProgress;
    System& rule = *Match.FindSystem("CapturePointSystem");
    rule.Enabled = false;
    Match.StepSeconds(10);
    rule.Enabled = true;
    Match.Step();
    EXPECT_GT(progress, 0);
    EXPECT_NEAR(point.CaptureProgress, progress + PointMatch::StepTime / 0.75f, 1e-6);
}

TEST(CapturePoint, SecondsOnItAreLogged) {
    TestWorld world{"CapturePointContestTimeLoggingSystem"};
    world.GetSystem<FixedStepGroup>().Step = PointMatch::StepTime;
    Entity level = world.Entities.Create(EnvironmentData{}, Buffer<MatchLogInfoData>{});
    Entity anna = world.Entities.Create(), ben = world.Entities.Create();
    Entity point = world.Entities.Create(CapturePointData{}, CapturePointContestersData{});
    auto stay = [&](std::initializer_list<ContesterInfo> on, Team owner, float seconds) {
        world.Entities.Get<CapturePointContestersData>(point).Contesters = on;
        world.Entities.Get<CapturePointData>(point).OwnerTeam = owner;
        for (float time = 0; time < seconds; time += PointMatch::StepTime)
            world.Update(PointMatch::StepTime);
        std::vector<std::string> lines;
        for (auto& record : std::exchange(world.Entities.Get<Buffer<MatchLogInfoData>>(level), {})) {
            lines.push_back(fmt::format("{} {} {}", record.Owner == anna ? "anna" : "ben",
                                        EnumText(record.LogType), record.Value));
        }
        return lines;
    };
    constexpr Team None = Team::Unknown, One = Team::Team1, Two = Team::Team2;

    // The step in which a hero begins doesn't count; a rest waits until he is back.
    EXPECT_THAT(stay({{One, anna}}, None, 2.5f),
                ElementsAre("anna CapturePointTime 1", "anna CapturePointTime 1"));
    EXPECT_THAT(stay({}, None, 3), ElementsAre());
    EXPECT_THAT(stay({{One, anna}}, None, 0.5f), ElementsAre());
    EXPECT_THAT(stay({{One, anna}}, None, PointMatch::StepTime), ElementsAre("anna CapturePointTime 1"));

    constexpr float second = 1 + PointMatch::StepTime;
    EXPECT_THAT(stay({{One, anna}, {Two, ben}}, One, second),
                ElementsAre("anna DefendPointTime 1", "ben ContestPointTime 1"));
    EXPECT_THAT(stay({{One, anna}, {Two, ben}}, None, second),
                ElementsAre("ben ContestPointTime 1", "anna ContestPointTime 1"));

    // Another match begins at nothing.
    stay({{One, anna}}, None, 1 - PointMatch::StepTime);
    world.FindSystem("CapturePointContestTimeLoggingSystem")->Enabled = false;
    world.Update(PointMatch::StepTime);
    world.FindSystem("CapturePointContestTimeLoggingSystem")->Enabled = true;
    EXPECT_THAT(stay({{One, anna}}, None, 1), ElementsAre());
    EXPECT_THAT(stay({{One, anna}}, None, PointMatch::StepTime), ElementsAre("anna CapturePointTime 1"));
}

TEST(CapturePoint, ItsOwnerScoresAsTimeGoesBy) {
    TestWorld world{"CapturePointScoreSystem"};
    world.GetSystem<FixedStepGroup>().Step = PointMatch::StepTime;
    Entity entity = world.Entities.Create(CapturePointData{}, CapturePointOvertimeData{},
                                          CapturePointScoreData{.TickDuration = 2.5f * PointMatch::StepTime});
    auto& point = world.Entities.Get<CapturePointData>(entity);
    auto& score = world.Entities.Get<CapturePointScoreData>(entity);
    auto run = [&](int steps, int CapturePointScoreData::*team) {
        std::vector<int> scores;
        for (int i = 0; i < steps; i++) {
            world.Update(PointMatch::StepTime);
            scores.push_back(score.*team);
        }
        return scores;
    };
    EXPECT_THAT(run(3, &CapturePointScoreData::Team1Score), ElementsAre(0, 0, 0)); // never captured
    point.IsFirstCapture = false;
    point.OwnerTeam = Team::Team1;
    EXPECT_THAT(run(6, &CapturePointScoreData::Team1Score), ElementsAre(0, 0, 0, 1, 1, 2));
    run(2, &CapturePointScoreData::Team1Score);
    point.OwnerTeam = Team::Team2;
    EXPECT_THAT(run(4, &CapturePointScoreData::Team2Score), ElementsAre(0, 0, 0, 1));
    EXPECT_EQ(score.Team1Score, 2);
}

TEST(CapturePoint, OvertimeBeginsAfterARecentVisit) {
    struct Case {
        int Score;
        float SinceVisit;
        bool Begins;
    };
    for (auto [score, sinceVisit, begins] :
         {Case{99, 0.5f, true}, {99, 0.75f, false}, {98, 0, false}, {100, 0, false}}) {
        TestWorld world{"CapturePointOvertimeSystem"};
        MainLoop().Clock.Time = 16;
        // The owner's own visits don't matter.
        Entity point = world.Entities.Create(
            CapturePointData{.VisitTreshold = 0.5f, .IsFirstCapture = false, .OwnerTeam = Team::Team2},
            CapturePointContestersData{}, CapturePointScoreData{.Team2Score = score},
            CapturePointOvertimeData{.Team1CapturepointVisitTime = 16 - sinceVisit,
                                     .Team2CapturepointVisitTime = 16});
        world.Step();
        EXPECT_EQ(world.Entities.Get<CapturePointOvertimeData>(point).IsOvertimeActive, begins)
            << score << " " << sinceVisit;
    }
}

TEST(CapturePoint, OvertimeBurnsByWhatTheOwnerHasHadOfIt) {
    TestWorld world{"CapturePointOvertimeSystem"};
    world.GetSystem<FixedStepGroup>().Step = PointMatch::StepTime;
    // Nothing burns in the first four steps, a whole second in the next four, then it burns in 1/4 second.
    Entity entity = world.Entities.Create(
        CapturePointData{.IsFirstCapture = false, .OwnerTeam = Team::Team1}, CapturePointContestersData{},
        CapturePointScoreData{.Team1Score = 99, .Team2Score = 99},
        CapturePointOvertimeData{
            .OvertimeBurnoutTime = Curve({{5 * PointMatch::StepTime, 1}, {9 * PointMatch::StepTime, 0.25f}}),
            .IsOvertimeActive = true,
            .OvertimeProgress = 1});
    auto& overtime = world.Entities.Get<CapturePointOvertimeData>(entity);
    auto& point = world.Entities.Get<CapturePointData>(entity);
    auto run = [&](int steps) {
        for (int i = 0; i < steps; i++)
            world.Update(PointMatch::StepTime);
        return overtime.OvertimeProgress * 64;
    };
    EXPECT_EQ(run(4), 64);
    EXPECT_EQ(run(4), 60);
    EXPECT_EQ(run(1), 56);

    // Another owner with as many points takes it over, with his own time.
    point.OwnerTeam = Team::Team2;
    EXPECT_EQ(run(4), 56);
    EXPECT_EQ(overtime.Team1OvertimeTotal, 9 * PointMatch::StepTime);
    EXPECT_EQ(overtime.Team2OvertimeTotal, 4 * PointMatch::StepTime);
    EXPECT_TRUE(overtime.IsOvertimeActive);
    world.Entities.Get<CapturePointScoreData>(entity).Team2Score = 98;
    run(1);
    EXPECT_FALSE(overtime.IsOvertimeActive);
}

TEST(CapturePoint, OvertimesOfAMatchAreCounted) {
    TestWorld world{"CapturePointOvertimeSystem"};
    world.GetSystem<FixedStepGroup>().Step = 0.25f;
    MainLoop().Clock.Time = 16;
    Entity player = world.Entities.Create(PlayerBattleStatsData{});
    Entity entity = world.Entities.Create(
        CapturePointData{.VisitTreshold = 1, .IsFirstCapture = false, .OwnerTeam = Team::Team1},
        CapturePointContestersData{}, CapturePointScoreData{}, CapturePointOvertimeData{});
    auto& score = world.Entities.Get<CapturePointScoreData>(entity);
    auto run = [&](int ownerScore, int steps) {
        score.Team1Score = ownerScore;
        // A visit just now, at a place where nothing has happened yet.
        world.Entities.Get<CapturePointOvertimeData>(entity) = {.Team2CapturepointVisitTime = 16};
        for (int i = 0; i < steps; i++)
            world.Update(0.25f);
        const auto& stats = world.Entities.Get<PlayerBattleStatsData>(player);
        return std::pair(stats.OvertimesCount, stats.OvertimeDuration);
    };
    EXPECT_EQ(run(99, 6), std::pair(1, 1));
    EXPECT_EQ(run(98, 6), std::pair(1, 1));
    EXPECT_EQ(run(99, 2), std::pair(2, 2)) << "two halves are a second";

    System& system = *world.FindSystem("CapturePointOvertimeSystem");
    system.Enabled = false;
    world.Update(0.25f);
    system.Enabled = true;
    EXPECT_EQ(run(98, 1), std::pair(0, 0)) << "the next match";
}

TEST(CapturePoint, FullScoreOfItsOwnerWins) {
    for (int score : {99, 100}) {
        for (bool isFlashPoint : {false, true}) {
            TestWorld world{"CapturePointFinishSystem"};
            LogLines log;
            Entity level = world.Entities.Create(BattleTimerData{});
            world.Entities.Create(CapturePointData{.IsFirstCapture = false, .OwnerTeam = Team::Team2},
                                  CapturePointScoreData{.Team1Score = 100, .Team2Score = score});
            if (isFlashPoint) world.Entities.Create(FlashPointScoreData{});
            world.Step(2);
            auto* finish = world.Entities.Find<FinishBattleData>(level);
            EXPECT_EQ(finish ? finish->WinnerTeam : Team::Unknown,
                      score == 100 && !isFlashPoint ? Team::Team2 : Team::Unknown);
            EXPECT_EQ(log.Take().size(), finish ? 1 : 0);
        }
    }
}

TEST_F(CapturePointTest, MatchIsFoughtToItsEnd) {
    auto& all = Match.All;
    all.Add(Match.Level, MVPSettings{.LogCoefficients = {{MatchLogType::CapturePoint, 1}}});
    StartData start{.MatchId = "m7",
                    .Players = {{.PlayerId = "anna", .Team = Team::Team1},
                                {.PlayerId = "ben", .Team = Team::Team2, .IsBot = true}},
                    .LevelPresetId = 3,
                    .LevelId = 4,
                    .GameModeType = GameModeType::CapturePoint};
    all.Add(Match.Level, MatchResultData(start));
    Entity entity = Match.AddPoint(Rules());
    auto& point = all.Get<CapturePointData>(entity);
    auto& score = all.Get<CapturePointScoreData>(entity);
    auto& overtime = all.Get<CapturePointOvertimeData>(entity);
    auto& timer = all.Get<BattleTimerData>(Match.Level);
    overtime.OvertimeBurnoutTime = Curve({{0, 0.5f}});

    // Ben is the first, anna takes the point from him.
    Enter(Hero2);
    Match.StepSeconds(1);
    EXPECT_EQ(point.OwnerTeam, Team::Team2);
    Enter(Hero1);
    Match.StepSeconds(1);
    EXPECT_EQ(point.OwnerTeam, Team::Team2);
    Leave(Hero2);
    Match.StepSeconds(1);
    EXPECT_EQ(point.OwnerTeam, Team::Team1);
    int lost = score.Team2Score;
    EXPECT_GT(lost, 16);

    // Ben holds back her last point while he is there, and for half a second.
    while (score.Team1Score < 98)
        Match.Step();
    Enter(Hero2);
    Match.StepSeconds(2);
    EXPECT_EQ(score.Team1Score, 99);
    EXPECT_EQ(overtime.OvertimeProgress, 1);
    Leave(Hero2);
    Match.Step(31);
    EXPECT_TRUE(overtime.IsOvertimeActive);
    EXPECT_EQ(score.Team1Score, 99);
    LogLines log;
    Match.Step();
    EXPECT_FALSE(overtime.IsOvertimeActive);
    EXPECT_EQ(score.Team1Score, 100);
    EXPECT_THAT(log.Take(), ElementsAre("<color=green>Win team: Team1</color>"));

    // Nothing counts any more in the pause of half a second.
    Enter(Hero2);
    Leave(Hero1);
    Match.Step(32);
    EXPECT_EQ(timer.WinnerTeam, Team::Team1);
    EXPECT_TRUE(timer.Progress);
    EXPECT_EQ(point.OwnerTeam, Team::Team1);
    EXPECT_EQ(score.Team1Score, 100);
    EXPECT_EQ(overtime.Team1OvertimeTotal, 0);
    EXPECT_TRUE(Match.Listener.Results.empty());
    Match.Step();
    EXPECT_FALSE(timer.Progress);
    ASSERT_EQ(Match.Listener.Results.size(), 1);

    const ResultData& result = Match.Listener.Results[0];
    EXPECT_EQ(result.Type, BattleResultType::Complete);
    EXPECT_EQ(result.WinnerTeam, Team::Team1);
    EXPECT_EQ(std::tie(result.Team1Score, result.Team2Score), std::tuple(100, lost));
    EXPECT_EQ(std::tie(result.MatchId, result.LevelPresetId, result.LevelId), std::tuple("m7", 3, 4));
    EXPECT_EQ(result.GameModeType, GameModeType::CapturePoint);
    EXPECT_EQ(result.MVPId, "anna");
    EXPECT_EQ(result.MatchTime, 120 - static_cast<int>(timer.TimeRemain));
    ASSERT_EQ(result.PlayerResults.size(), 2);
    auto& anna = result.PlayerResults[0];
    auto& ben = result.PlayerResults[1];
    EXPECT_TRUE(ben.IsBot);
    EXPECT_EQ(anna.NetworkId, all.Get<NetworkData>(Player1).Id);
    EXPECT_THAT(anna.UsedHeroes, ElementsAre(10));
    EXPECT_EQ(anna.HeroResultData[0].ZoneCapture, 1);
    EXPECT_EQ(ben.HeroResultData[0].ZoneCapture, 1);
    EXPECT_EQ(anna.TimeInEnemyZone, 0); // not a whole second
    EXPECT_NEAR(anna.TimeInAllyZone, 8, 1);
    EXPECT_EQ(anna.HeroResultData[0].TimePart, 1);
    for (const auto& player : result.PlayerResults)
        EXPECT_EQ(std::tie(player.OvertimeCount, player.OvertimeDuration), std::tuple(1, 2));
}
