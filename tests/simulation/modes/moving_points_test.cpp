// Capture points that don't stay where they are.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/ecs/transform.h"
#include "simulation/shared/battle_timer_data.h"
#include "simulation/shared/capture_point_data.h"
#include "tests/simulation/fixtures/test_world.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::UnorderedElementsAre;

// Checks where a capture point stands, first one that slides along a path with the score, then one
// that jumps between places. The sliding point is a single entity given one score after another,
// with one step for each. The jumping point is driven by a fixture that plays a capture by writing
// its components and stepping the world, so the finish system and the place system see it as if it
// had been fought for. Their results are read back from the same entity.
TEST(MovingPoint, FollowsTheScoreAlongItsPath) {
    TestWorld world{"CapturePointMoveSystem"};
    // Eight metres to the corner, none, and twelve up.
    MovableCapturePointData path{{{10, 0, 0}, {18, 0, 0}, {18, 0, 0}, {18, 12, 0}}, {8, 0, 12}, 20};
    // One point goes through the whole table, so a place must follow from the score alone and not
    // from where the point stood before.
    Entity point = world.Entities.Create(path, CapturePointScoreData{}, LocalTransform{}, LocalToWorld{});
    struct Case {
        int Team1, Team2;
        glm::vec3 Position;
    };
    // The lead of Team1 is a share of the 20 metres, with a draw in the middle. 60 to 20 is 50 +
    // 40 / 2 = 70 %, so 14 metres: 8 to the corner and 6 up. 0 to 20 is 40 %, which is 8 metres
    // and falls on the corner, where the segment of no length must not spoil the result.
    const Case cases[] = {
        {0, 0, {18, 2, 0}},   {70, 70, {18, 2, 0}}, {100, 0, {18, 12, 0}}, {0, 100, {10, 0, 0}},
        {60, 20, {18, 6, 0}}, {0, 20, {18, 0, 0}},  {10, 70, {14, 0, 0}},
    };
    for (auto& [team1, team2, position] : cases) {
        auto& score = world.Entities.Get<CapturePointScoreData>(point);
        score.Team1Score = team1;
        score.Team2Score = team2;
        world.Step();
        EXPECT_LT(glm::distance(world.Entities.Get<LocalTransform>(point).Position, position), 1e-4)
            << team1 << " to " << team2;
    }
}

namespace {

struct FlashPointTest : testing::Test {
    TestWorld World{"CapturePointFinishSystem", "FlashPointSystem"};
    // Bound to World and used by Timer, so the three must stay in this order.
    EntityManager& All = World.Entities;
    Entity Timer = All.Create(BattleTimerData{});
    Entity Point;

    void Begin(std::initializer_list<glm::vec3> places, int pointsToWin) {
        // These settings are no part of a round's progress; the tests look for them again after a
        // capture.
        CapturePointData rules{.ActivationTime = 5, .BasicCaptureTime = 8};
        Point = All.Create(LocalTransform{}, LocalToWorld{}, FlashPointData{places},
                           FlashPointScoreData{pointsToWin}, rules, CapturePointScoreData{.TickDuration = 2},
                           CapturePointOutputData{},
                           CapturePointOvertimeData{.OvertimeBurnoutTime = TimeBasedFloatData({{{0, 3}}})});
        // The first place is chosen in this step, so Place() means nothing before it.
        World.Step();
    }
    glm::vec3 Place() { return All.Get<LocalTransform>(Point).Position; }
    /// The team brings the point to an end, the other is as far as given.
    void Capture(Team team, int otherScore) {
        auto& point = All.Get<CapturePointData>(Point);
        point.IsFirstCapture = false;
        point.OwnerTeam = point.LastCapturerTeam = team;
        auto& score = All.Get<CapturePointScoreData>(Point);
        score.Team1Score = team == Team::Team1 ? 100 : otherScore;
        score.Team2Score = team == Team::Team2 ? 100 : otherScore;
        // Whatever the point shows is filled in, so that a reset leaves a visible difference.
        All.Get<CapturePointOutputData>(Point) = {true, team, team, 1, 1, 1, true, 1};
        World.Step();
    }
};

} // namespace

TEST_F(FlashPointTest, GoesFromPlaceToPlaceUntilATeamHasEnough) {
    // With two points to win, three captures settle the match at the latest, so one of the four
    // places stays unused.
    Begin({{1, 0, 0}, {2, 0, 0}, {3, 0, 0}, {4, 0, 0}}, 2);
    std::vector<float> places{Place().x};
    // One capture for each team, so neither has the two it needs and the point has to move on.
    for (Team team : {Team::Team2, Team::Team1}) {
        Capture(team, 70);
        const auto& point = All.Get<CapturePointData>(Point);
        EXPECT_EQ(
            std::tuple(point.OwnerTeam, point.LastCapturerTeam, point.IsFirstCapture, point.CaptureProgress),
            std::tuple(Team::Unknown, Team::Unknown, true, -1));
        EXPECT_EQ(point.BasicCaptureTime, 8);
        const auto& score = All.Get<CapturePointScoreData>(Point);
        // The scores start over, but the tick of 2 from Begin stays.
        EXPECT_EQ(std::tuple(score.Team1Score, score.Team2Score, score.TickDuration), std::tuple(0, 0, 2));
        EXPECT_FALSE(All.Get<CapturePointOutputData>(Point).IsPointActive);
        EXPECT_EQ(All.Get<CapturePointOvertimeData>(Point).OvertimeBurnoutTime.Values.size(), 1u);
        EXPECT_TRUE(All.Get<CapturePointActivationDynamicData>(Point).IsActivationStarted);
        EXPECT_FALSE(All.Has<FinishBattleData>(Timer));
        // The capture has reset the point; its new place is read after one more step.
        World.Step();
        places.push_back(Place().x);
        // Taken away by hand, or the next round's check of the activation could be met by the old
        // component.
        All.Remove<CapturePointActivationDynamicData>(Point);
    }
    // The second capture of Team1 reaches the two that Begin asked for.
    Capture(Team::Team1, 99);
    EXPECT_EQ(All.Get<FinishBattleData>(Timer).WinnerTeam, Team::Team1);
    EXPECT_EQ(All.Get<CapturePointScoreData>(Point).Team2Score, 99) << "the last point stays as it is";
    World.Step(3);
    EXPECT_EQ(Place().x, places.back());
    EXPECT_EQ(All.Get<FlashPointScoreData>(Point).Team1CapturedPoints, 2);
    // adjacent_find compares neighbours, so equal places have to be brought together first.
    std::ranges::sort(places);
    EXPECT_EQ(std::ranges::adjacent_find(places), places.end()) << "no place twice";
}

TEST_F(FlashPointTest, EveryMatchHasItsOwnOrder) {
    std::set<float> first;
    Begin({{1, 0, 0}, {2, 0, 0}, {3, 0, 0}}, 2);
    // If the places are equally likely, the chance that one of the three never comes first in 50
    // draws is about 3 * (2/3)^50, or 5 in a billion.
    for (int i = 0; i < 50; i++) {
        first.insert(Place().x);
        // A step without the system and one with it make it begin anew and draw the first place
        // again, as in another match.
        World.FindSystem("FlashPointSystem")->Enabled = false;
        World.Step();
        World.FindSystem("FlashPointSystem")->Enabled = true;
        World.Step();
    }
    EXPECT_THAT(first, UnorderedElementsAre(1, 2, 3));
}
