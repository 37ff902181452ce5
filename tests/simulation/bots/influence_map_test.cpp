// Who is felt where, on a meadow of 20 x 20 nodes that lie 2 m apart.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "simulation/basics/teams.h"
#include "simulation/bots/pathfinding_request_helper.h"
#include "simulation/combat/health_data.h"
#include "simulation/navigation/grid_utils.h"
#include "simulation/navigation/influence_map.h"
#include "tests/log_lines.h"
#include "tests/simulation/fixtures/test_world.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using PathfindingRequestHelper::TryGetSafetPosition10M;
using testing::ElementsAre;
using enum InfluenceType;

namespace {

/// From 1 in the middle to 0 at the pattern's reach.
const SampledAnimationCurve Falling(Engine::Curve{{{0, 1}, {1, 0}}});

// Members are initialised in the order of their declaration, so World has to stand before All,
// which refers into it.
struct Influences : testing::Test {
    TestWorld World{"InfluenceMapSystem"};
    EntityManager& All = World.Entities;

    // Has to be called before the first World.Step(): without a grid the system switches itself
    // off, as WithoutAGridThereIsNone shows.
    void AddGrid() {
        GridData grid{.NodeDistance = 2,
                      .GridSize = {20, 20},
                      .WorldToGridRatio = {20, 20},
                      .WorldBoundsEndXZ = {40, 40},
                      .MaxIndex = 400};
        Buffer<Pathfinding::Node> nodes;
        for (int i = 0; i < grid.MaxIndex; i++) {
            // Indices run along z first: with 20 nodes to a column, index 23 is node (1, 3) and
            // lies at x = 2, z = 6.
            glm::ivec2 at = 2 * GridDataUtils::IndexToGridPosition(i, grid.GridSize.y);
            nodes.push_back({.Position = {at.x, 0, at.y}});
        }
        All.Create(grid, nodes);
    }
    // Hp = 1 makes the entity count as living; the tests set it to 0 to take its influence away.
    Entity Add(Team team, glm::vec2 place, Buffer<InfluencePatternInitData> patterns) {
        return All.Create(LocalTransform{{place.x, 1, place.y}}, LocalToWorld{}, TeamData{team},
                          HpData{.Hp = 1}, patterns);
    }
    const InfluenceMap& Map() { return All.GetSingleton<InfluenceMap>(); }
    // Asks about the one node at the place: {12, 10} becomes node (6, 5). The order of the list is
    // kept, since the tests compare it.
    std::vector<Entity> Near(glm::vec2 place) {
        std::vector<Entity> found;
        for (auto& pattern : Map().GetInfluenceList(All, Influence, SubGrid::Point(glm::ivec2(place) / 2)))
            found.push_back(pattern.Entity);
        return found;
    }
};

} // namespace

TEST_F(Influences, PatternsGoWithTheLiving) {
    AddGrid();
    // 1.5 and 2.5 nodes are both rounded to 2, less than half a node to the middle alone.
    Entity first = Add(Team::Team1, {10, 10}, {{Influence, 3, Falling}, {Radius5, 5, Falling}});
    // The second entry repeats a type that is already registered, so it is refused with the
    // message below, and the reach stays 4 m or 2 nodes.
    Entity second = Add(Team::Team2, {16, 10}, {{Influence, 4, Falling}, {Influence, 9, Falling}});
    Entity sleeper = Add(Team::Team2, {10, 10}, {{Influence, 0.5f, Falling}});
    // Though disabled before the first step, it gets its pattern registered; Near() merely leaves
    // it out until it is enabled.
    All.SetDisabled(sleeper, true);
    LogLines log;
    World.Step();
    EXPECT_THAT(log.Take(),
                ElementsAre(fmt::format("Pattern provider {}:{} - Influence already registered for "
                                        "Influence influence.",
                                        second.Index, second.Version)));

    InfluencePatternDescription pattern;
    for (auto [owner, type, radius] : {std::tuple(first, Influence, 2),
                                       {first, Radius5, 2},
                                       {second, Influence, 2},
                                       {sleeper, Influence, 0}}) {
        ASSERT_TRUE(Map().TryGetPatternDescription(owner, type, pattern));
        EXPECT_EQ(pattern.Radius, radius);
        // A pattern is a square with the owner in the middle: 25 values for radius 2, a single one
        // for radius 0.
        EXPECT_EQ(Map().GetInfluenceValues(pattern).size(), (2 * radius + 1) * (2 * radius + 1));
    }
    EXPECT_FALSE(Map().TryGetPatternDescription(first, Radius10, pattern));
    // Places count from the pattern's corner, so {2, 2} is the middle of 5 x 5. {2, 3} is one node
    // out of two away, hence a half, and the corner {0, 0} lies 2.8 nodes away, beyond the reach.
    EXPECT_EQ(Map().GetInfluenceValue(second, Influence, {2, 2}), 1);
    EXPECT_NEAR(Map().GetInfluenceValue(second, Influence, {2, 3}), 0.5f, 0.01f);
    EXPECT_EQ(Map().GetInfluenceValue(second, Influence, {0, 0}), 0);
    EXPECT_EQ(Map().GetInfluenceValue(second, Influence, {5, 2}), 0);
    // Both coordinates need a check of their own: in a flat array five wide, 1 * 5 + 7 = 12 is
    // also the place of {2, 2}, whose value is 1.
    EXPECT_EQ(Map().GetInfluenceValue(second, Influence, {1, 7}), 0) << "not the middle of the next row";

    // Along x the first reaches from node 3 to 7 and the second from 6 to 10, so both are felt at
    // 6 but just one of them at 5.
    EXPECT_THAT(Near({12, 10}), ElementsAre(first, second));
    EXPECT_THAT(Near({10, 10}), ElementsAre(first));
    // No step follows until the end of these checks: whether an owner is enabled, where it is and
    // whether it lives is looked up when the list is asked for.
    All.SetDisabled(sleeper, false);
    EXPECT_THAT(Near({10, 10}), ElementsAre(first, sleeper));
    // It now stands at node (4, 6) and reaches (5, 5). It comes before the sleeper, as it was
    // created earlier.
    All.Get<LocalTransform>(second).Position = {8, 1, 12};
    EXPECT_THAT(Near({10, 10}), ElementsAre(first, second, sleeper));
    All.Get<HpData>(first).Hp = 0;
    All.Destroy(sleeper);
    EXPECT_THAT(Near({10, 10}), ElementsAre(second));

    // A step with the system switched off removes the singleton, so Map() can't be used after it.
    World.FindSystem("InfluenceMapSystem")->Enabled = false;
    World.Step();
    EXPECT_FALSE(All.FindSingleton<InfluenceMap>()) << "it goes with the match";
}

TEST_F(Influences, SafetyIsWithFriendsAndFarFromEnemies) {
    AddGrid();
    SampledAnimationCurve even = SampledAnimationCurve::One;
    Entity hero = Add(Team::Team1, {2, 20}, {{Influence, 10, Falling}, {Radius10, 10, even}});
    Entity friendly = Add(Team::Team1, {8, 24}, {{Influence, 4, Falling}});
    Entity enemy = Add(Team::Team2, {0, 20}, {{Influence, 40, Falling}});
    Entity stranger = Add(Team::Unknown, {4, 20}, {{Influence, 10, Falling}});
    World.Step();
    Random::Xorshift random(1);
    auto find = [&] {
        // Starts at -1 to notice a failed search that leaves the place untouched: on failure it
        // has to be set to zero.
        glm::vec3 place(-1);
        bool isFound = TryGetSafetPosition10M(All, random, hero, place);
        EXPECT_TRUE(isFound || place == glm::vec3(0));
        return isFound ? fmt::format("{},{}", place.x, place.z) : "nowhere";
    };
    EXPECT_EQ(find(), "8,24") << "beside the friend";
    // Without the friend the distance from the enemy at node (0, 10) decides. Nodes (6, 5) and (6,
    // 15) are both about 7.8 nodes away, so either may be chosen.
    All.Get<HpData>(friendly).Hp = 0;
    // The corners that lie farthest from the enemy; those beyond the edge of the grid don't count.
    EXPECT_THAT(find(), testing::AnyOf("12,10", "12,30"));
    All.Get<HpData>(enemy).Hp = 0;
    EXPECT_EQ(find(), "nowhere") << "oneself and strangers don't count";
    All.Get<HpData>(friendly).Hp = 1;
    EXPECT_EQ(find(), "8,24");
    // The lambda holds hero by reference, so from here on the stranger asks, who has no Radius10
    // pattern.
    hero = stranger;
    EXPECT_EQ(find(), "nowhere") << "it doesn't look for safety";
}

TEST_F(Influences, WithoutAGridThereIsNone) {
    Entity hero = Add(Team::Team1, {2, 20}, {{Radius10, 10, Falling}});
    // Opened before the step, so that neither the system's giving up nor the failed search may log
    // anything.
    LogLines log;
    World.Step();
    EXPECT_FALSE(World.FindSystem("InfluenceMapSystem")->Enabled);
    Random::Xorshift random(1);
    glm::vec3 place;
    EXPECT_FALSE(TryGetSafetPosition10M(All, random, hero, place));
    EXPECT_THAT(log.Take(), ElementsAre());
}

TEST_F(Influences, WhoHasNoPatternIsntFelt) {
    AddGrid();
    Entity crate = Add(Team::Unknown, {2, 20}, {});
    World.Step();
    // Opened after the step, so the one line expected comes from asking for the value, which still
    // answers 0.
    LogLines log;
    EXPECT_EQ(Map().GetInfluenceValue(crate, Influence, {0, 0}), 0);
    EXPECT_THAT(log.Take(), ElementsAre(fmt::format("Pattern provider {}:{} - Influence is not present at "
                                                    "collection.",
                                                    crate.Index, crate.Version)));
}
