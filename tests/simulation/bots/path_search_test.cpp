// Ways over grids that are drawn as text: a row of the picture lies along x, '#' can't be entered.
#include <gtest/gtest.h>

#include "engine/physics/physics_systems.h"
#include "simulation/navigation/grid_utils.h"
#include "simulation/navigation/min_heap.h"
#include "simulation/navigation/nav_grid_builder.h"
#include "simulation/navigation/path_search.h"
#include "tests/simulation/fixtures/test_world.h"

using namespace Quarvel::Gameplay::Core::Logic;

namespace {

// A grid with nodes 1 m apart whose edges come straight from the picture, not from NavGridBuilder.
// The fields are open so that a test can change single nodes, modifiers or the whole grid before
// it asks for a path.
struct Meadow {
    GridData Grid;
    Buffer<Pathfinding::Node> Nodes;
    GridModifiersData Modifiers;

    // The first row gives the width, so there must be one and the others must be as long. The
    // index is x * rows + z: in a picture of 3 rows, (4, 1) is 13.
    explicit Meadow(const std::vector<std::string>& rows, float weight = 1) {
        int columns = static_cast<int>(rows[0].size());
        int count = static_cast<int>(rows.size());
        Grid = {.NodeDistance = 1,
                .GridSize = {columns, count},
                .WorldToGridRatio = {columns, count},
                .WorldBoundsEndXZ = {columns, count},
                .MaxIndex = columns * count};
        Nodes.resize(static_cast<std::size_t>(columns) * count);
        for (int i = 0; i < Grid.MaxIndex; i++) {
            glm::ivec2 at = GridDataUtils::IndexToGridPosition(i, count);
            Nodes[i].Position = {at.x, 0, at.y};
            for (glm::ivec2 step : {glm::ivec2(1, 0), {0, 1}, {-1, 0}, {0, -1}}) {
                glm::ivec2 to = at + step;
                // The minimum differs from 0 as soon as one coordinate is negative. This has to be
                // ruled out before the picture is read at that place.
                if (glm::min(to, glm::ivec2(0)) != glm::ivec2(0) || to.x >= columns || to.y >= count)
                    continue;
                // Just the target is looked at: a '#' has no way in but keeps its ways out, so a
                // path can start inside a wall.
                if (rows[to.y][to.x] != '#')
                    Nodes[i].Edges.Add({weight, GridDataUtils::GridPositionToIndex(Grid, to)});
            }
        }
    }

    /// As a text of the nodes passed: "1,0 2,0"; "no way" when there is none.
    std::string Path(glm::vec2 from, glm::vec2 to, int waypoints = 10, GoalType type = GoalType::MoveTowards,
                     std::uint32_t taste = 0, float shunnedCost = INFINITY) {
        // Start and goal are both set to height 1, so tests about goals at other heights call
        // GetPath themselves.
        auto path = Pathfinding::GetPath(Grid, Modifiers, Nodes,
                                         {.Start = {from.x, 1, from.y},
                                          .Goal = {to.x, 1, to.y},
                                          .GoalType = type,
                                          .MaxWaypointsCount = waypoints,
                                          .ShunnedCost = shunnedCost,
                                          .Taste = taste});
        // An empty path is something else: it gives "", as with a limit of 0 waypoints.
        if (!path) return "no way";
        std::string text;
        for (const glm::vec3& point : *path)
            text += fmt::format("{}{},{}", text.empty() ? "" : " ", point.x, point.z);
        return text;
    }
    // Replaces the whole entry, so a Closed that was set there is gone afterwards.
    void SetCost(int x, int z, float cost) {
        Modifiers.Modifiers[GridDataUtils::GridPositionToIndex(Grid, {x, z})] = {NodeModData::ModType::Cost,
                                                                                 cost};
    }
};

const std::vector<std::string> Open(40, std::string(40, '.'));

} // namespace

TEST(PathSearch, LeadsRoundWhatIsInTheWay) {
    Meadow field({"..#..", "#.#.#", "#...#"});
    EXPECT_EQ(field.Path({0, 0}, {4, 0}), "1,0 1,1 1,2 2,2 3,2 3,1 3,0 4,0");
    // The limit cuts the same route off after its first nodes; it doesn't change where the route
    // leads.
    EXPECT_EQ(field.Path({0, 0}, {4, 0}, 3), "1,0 1,1 1,2");
    EXPECT_EQ(field.Path({0, 0}, {4, 0}, 0), "");
    // Nobody gets there, or into a wall, but near.
    EXPECT_EQ(Meadow({"..#..", "..#..", "..#.."}).Path({0, 0}, {4, 0}), "1,0");
    // Both ends are walls here: the path gets out of (0, 2) and stops at (3, 1), beside the goal.
    EXPECT_EQ(field.Path({0, 2}, {4, 1}), "1,2 2,2 3,2 3,1");
    // Neither value has a node: FLT_MAX is far beyond the range of int, and NaN is no place at
    // all.
    for (float nowhere : {FLT_MAX, std::nanf("")})
        EXPECT_EQ(field.Path({0, 0}, {nowhere, 0}), "no way");
}

TEST(PathSearch, GivesTheGoalItselfOnlyWhenItIsNear) {
    Meadow field(Open);
    // 5.25 and 4.75 both round to 5, the node of the start, so the path is just the goal itself.
    // At 7.25, two nodes away, it ends on node 7 instead.
    EXPECT_EQ(field.Path({5, 5}, {5.25f, 4.75f}), "5.25,4.75");
    EXPECT_EQ(field.Path({5, 5}, {7.25f, 5}), "6,5 7,5");
    // Far goals are approached: ten nodes at a time, however many are asked for.
    EXPECT_EQ(field.Path({0, 5}, {39, 5}, 25), "1,5 2,5 3,5 4,5 5,5 6,5 7,5 8,5 9,5 10,5");
}

TEST(PathSearch, EndsBesideWhatCannotBeReachedAndNotAboveIt) {
    Meadow field({".....", ".###.", "....."});
    EXPECT_EQ(field.Path({0, 0}, {2, 1}), "1,0 2,0");
    // The goal is at height 1, so this node now lies above it. The longer way to (2, 2), on the
    // ground, is taken instead.
    field.Nodes[GridDataUtils::GridPositionToIndex(field.Grid, {2, 0})].Position.y = 2;
    EXPECT_EQ(field.Path({0, 0}, {2, 1}), "0,1 0,2 1,2 2,2");
    // What lies on the edge of a platform is reached from there.
    Meadow steps({"...", "..."});
    for (int z : {0, 1})
        steps.Nodes[GridDataUtils::GridPositionToIndex(steps.Grid, {2, z})].Position.y = 2;
    // 1.4 rounds to 1, and at height 1 the goal belongs to the ground there. At height 2.4 below,
    // the platform's node (2, 0) is chosen although it is farther away in x.
    EXPECT_EQ(steps.Path({0, 0}, {1.4f, 0}), "1,0");
    auto onEdge = Pathfinding::GetPath(steps.Grid, steps.Modifiers, steps.Nodes,
                                       {.Start = {0, 1, 0}, .Goal = {1.4f, 2.4f, 0}, .MaxWaypointsCount = 9});
    EXPECT_EQ((*onEdge)[1], glm::vec3(2, 2, 0));
    // What lies close to a wall leads to one side of it.
    Meadow sides({"..#..", ".##..", "....."});
    // The wall node now leads out to the right alone, so the path ends at (3, 0) after seven
    // nodes, though (1, 0) touches the same wall after one.
    sides.Nodes[GridDataUtils::GridPositionToIndex(sides.Grid, {2, 0})].Edges = {
        {1, GridDataUtils::GridPositionToIndex(sides.Grid, {3, 0})}};
    EXPECT_EQ(sides.Path({0, 0}, {2, 0}), "0,1 0,2 1,2 2,2 3,2 3,1 3,0");
    // What lies on a low thing is touched from beside it, wherever the way down from there would lead.
    Meadow pearl({"....", ".#..", "....", "...."});
    // The goal at 0.6 rounds to node (1, 1), whose one way out ends at (3, 3). The path still
    // stops at a direct neighbour.
    pearl.Nodes[GridDataUtils::GridPositionToIndex(pearl.Grid, {1, 1})].Edges = {
        {1, GridDataUtils::GridPositionToIndex(pearl.Grid, {3, 3})}};
    EXPECT_EQ(pearl.Path({0, 0}, {0.6f, 1}), "1,0");
}

TEST(PathSearch, SeesTheWholeLevel) {
    // A wall with a gap at its far end; whoever runs along it the other way never gets past.
    std::vector<std::string> rows = Open;
    for (int z = 0; z < 39; z++)
        rows[z][20] = '#';
    Meadow field(rows);
    glm::vec2 at(18, 2);
    // Eight stretches of ten nodes make 80 steps. The way needs 37 to the gap, 4 across and 37
    // back, so 78: there is hardly room for a detour.
    for (int stretch = 0; stretch < 8; stretch++) {
        std::istringstream path(field.Path(at, {22, 2}));
        // Leaves at on the last waypoint: its second number reaches the end of the text, so the
        // next read fails before it writes anything.
        for (char comma; path >> at.x >> comma >> at.y;) {
        }
    }
    EXPECT_EQ(at, glm::vec2(22, 2));
}

TEST(PathSearch, TastesDiffer) {
    // Three gaps in a wall; a third more to walk through those at the sides.
    std::vector<std::string> rows = Open;
    for (int z = 0; z < 40; z++)
        if (z != 14 && z != 20 && z != 26) rows[z][20] = '#';
    // Through the middle gap it is 38 steps; a gap six nodes aside adds 12, which makes 50.
    Meadow field(rows);
    std::map<float, int> taken;
    for (std::uint32_t taste = 1; taste <= 100; taste++) {
        glm::vec2 at(1, 20);
        // The path is searched anew after at most seven nodes, so a taste has to stick to its gap
        // from one stretch to the next. The loop stops in column 20, where z tells which gap was
        // taken.
        while (at.x < 20) {
            // The product wraps round at 32 bits, which puts the tastes of neighbouring numbers
            // far apart.
            std::istringstream path(field.Path(at, {39, 20}, 7, GoalType::MoveTowards, taste * 2654435761u));
            for (char comma; at.x < 20 && path >> at.x >> comma >> at.y;) {
            }
        }
        taken[at.y]++;
    }
    for (float gap : {14, 20, 26})
        EXPECT_GE(taken[gap], 10) << gap;
}

TEST(PathSearch, AvoidsWhatIsDearWhenThatIsCheaper) {
    Meadow field({".....", "....."});
    EXPECT_EQ(field.Path({0, 0}, {4, 0}), "1,0 2,0 3,0 4,0");
    // Six steps at 1 are cheaper than four of which one enters a node at 10. Once the other row is
    // as dear, the detour gains nothing.
    field.SetCost(2, 0, 10);
    EXPECT_EQ(field.Path({0, 0}, {4, 0}), "1,0 1,1 2,1 3,1 4,1 4,0");
    field.SetCost(2, 1, 10);
    EXPECT_EQ(field.Path({0, 0}, {4, 0}), "1,0 2,0 3,0 4,0");
}

TEST(PathSearch, WhoCarriesGemsNeverWalksIntoABarrier) {
    Meadow field({".........", "........."});
    // The barrier fills column 5 in both rows, so nothing leads round it. Its cost of 1 makes it
    // no dearer than the meadow; it matters just to those with a finite ShunnedCost.
    for (int z : {0, 1})
        field.Modifiers.Modifiers[GridDataUtils::GridPositionToIndex(field.Grid, {5, z})] = {
            NodeModData::ModType::Cost, 1, NodeModData::Closed};
    auto path = [&](glm::vec2 from, glm::vec2 to, float shunnedCost) {
        return field.Path(from, to, 10, GoalType::MoveTowards, 0, shunnedCost);
    };
    EXPECT_EQ(path({1, 0}, {8, 0}, INFINITY), "2,0 3,0 4,0 5,0 6,0 7,0 8,0");
    EXPECT_EQ(path({1, 0}, {8, 0}, 5), "2,0 3,0") << "nor beside it, where he could be pushed in";
    EXPECT_EQ(path({4, 0}, {0, 0}, 5), "3,0 2,0 1,0 0,0");
    EXPECT_EQ(path({5, 0}, {8, 0}, 5), "6,0 7,0 8,0");
    // The goal lies in the barrier too, so the path doesn't go straight to it but leaves and ends
    // beside it.
    EXPECT_EQ(path({5, 0}, {5, 1}, 5), "4,0 4,1") << "who is at its rim comes out";
    // Now the barrier is three columns thick, and from its middle the first step has to lead
    // through another closed node.
    for (int x : {4, 6}) {
        for (int z : {0, 1})
            field.Modifiers.Modifiers[GridDataUtils::GridPositionToIndex(field.Grid, {x, z})] = {
                NodeModData::ModType::Cost, 1, NodeModData::Closed};
    }
    EXPECT_EQ(path({5, 0}, {1, 0}, 5), "4,0 3,0 2,0 1,0") << "who is amid it, too";
    // Node (1, 0) has a single neighbour, (0, 0) with index 0, and that one is closed.
    Meadow corner({"..#", "###"});
    corner.Modifiers.Modifiers[0] = {NodeModData::ModType::Cost, 1, NodeModData::Closed};
    EXPECT_EQ(corner.Path({1, 0}, {0, 0}, 10, GoalType::MoveTowards, 0, 5), "0,0") << "there is no other way";
    // The start is a wall node. One neighbour, (0, 1), is closed; the other, (1, 0), lies beside
    // the closed (1, 1), which would otherwise keep the path away.
    Meadow niche({"#....", "..###"});
    for (int x : {0, 1})
        niche.Modifiers.Modifiers[GridDataUtils::GridPositionToIndex(niche.Grid, {x, 1})] = {
            NodeModData::ModType::Cost, 1, NodeModData::Closed};
    EXPECT_EQ(niche.Path({0, 0}, {4, 0}, 10, GoalType::MoveTowards, 0, 5), "1,0 2,0 3,0 4,0")
        << "who was pushed beside it, too";
    // SetCost drops Closed and leaves a cost of 9 in three columns. That is more than the 5 passed
    // as ShunnedCost, yet the path goes straight through.
    for (int x : {4, 5, 6}) {
        for (int z : {0, 1})
            field.SetCost(x, z, 9);
    }
    EXPECT_EQ(path({1, 0}, {8, 0}, 5), "2,0 3,0 4,0 5,0 6,0 7,0 8,0") << "two crates are no barrier";
}

TEST(PathSearch, WhoCarriesGemsKeepsOffWhatWouldThrowHim) {
    Meadow field({".......", ".......", ".......", "......."});
    glm::vec3 springboard(3, 0, 1);
    field.Modifiers.Modifiers[GridDataUtils::GridPositionToIndex(field.Grid, {3, 1})] = {
        NodeModData::ModType::Cost, 1, 8};
    // Gives the least distance between the springboard's node and a waypoint; 0 means that the
    // path crosses it.
    auto nearest = [&](float shunnedCost) {
        auto path = Pathfinding::GetPath(
            field.Grid, field.Modifiers, field.Nodes,
            {.Start = {0, 1, 1}, .Goal = {6, 1, 1}, .MaxWaypointsCount = 10, .ShunnedCost = shunnedCost});
        float least = INFINITY;
        for (const glm::vec3& point : *path)
            least = std::min(least, glm::distance(point, springboard));
        return least;
    };
    EXPECT_EQ(nearest(INFINITY), 0) << "it is no hindrance to others";
    // The four neighbours are exactly 1 away, so they are ruled out too. Column 3 can then be
    // crossed at (3, 3) alone, which is why the field has a fourth row; the detour takes ten
    // steps, just the limit.
    EXPECT_GT(nearest(5), 1);
}

TEST(PathSearch, EndsWhereStepsCostNothing) {
    // The goal can't be reached, so every free circle is walked until the search has had enough.
    std::vector<std::string> rows(20, std::string(20, '.'));
    // Closes column 12 from end to end. With weight 0 the cost of a route stays 0 however long it
    // gets, so cost can't end the search.
    for (auto& row : rows)
        row[12] = '#';
    EXPECT_NE(Meadow(rows, 0).Path({2, 2}, {14, 2}), "no way");
}

TEST(PathSearch, ManagesWithAGridThatWasLaidOverASmallerLevel) {
    Meadow field({"...", "..."});
    // The grid now speaks of 10 nodes while there are 6. Both have two rows, so shared nodes keep
    // their index, but (4, 0) would be index 8, past the end.
    field.Grid = Meadow({".....", "....."}).Grid;
    EXPECT_EQ(field.Path({0, 0}, {2, 0}), "1,0 2,0");
    EXPECT_EQ(field.Path({4, 0}, {2, 0}), "1,0 2,0") << "from the first node, since his own is missing";
    EXPECT_EQ(field.Path({0, 0}, {4, 0}), "no way");
}

TEST(PathSearch, LeadsAwayFromAGoal) {
    Meadow field(Open);
    // The last danger is right where the hero stands, so there is no direction that leads away
    // from it.
    for (glm::vec2 danger : {glm::vec2(20, 21), glm::vec2(19, 20), glm::vec2(20, 20)}) {
        auto path = Pathfinding::GetPath(field.Grid, field.Modifiers, field.Nodes,
                                         {.Start = {20, 1, 20},
                                          .Goal = {danger.x, 1, danger.y},
                                          .GoalType = GoalType::MoveAway,
                                          .MaxWaypointsCount = 10});
        // Stops the test here, since the last waypoint is taken below and an empty path has none.
        ASSERT_TRUE(path && !path->empty());
        glm::vec3 end = *std::prev(path->end());
        EXPECT_GT(glm::distance(glm::vec2(end.x, end.z), danger), 5);
    }
}

TEST(Grid, PlacesAreRoundedToTheNearestNode) {
    Meadow field({"....", "...."});
    // Halves go to the even number: 2.5 to 2, -1.5 to -2 and 3.5 to 4. Places outside the grid
    // stay outside.
    EXPECT_EQ(GridDataUtils::GetGridXYPos(field.Grid, {2.5f, 9, -1.5f}), glm::ivec2(2, -2));
    EXPECT_EQ(GridDataUtils::GetGridXYPos(field.Grid, {3.5f, 9, 0.4f}), glm::ivec2(4, 0));
    // Here the place is pulled into the grid first: (100, -100) becomes node (3, 0), and 3 * 2 + 0
    // = 6.
    EXPECT_EQ(GridDataUtils::GetNodeIndexFromWorldCoords(field.Grid, {100, 0, -100}), 6);
    // The rectangle is walked along x first, unlike the indices: (0, 0), (1, 0), (0, 1), (1, 1).
    EXPECT_EQ(GridDataUtils::GetIndicesInRectangle(field.Grid, {0, 0}, {1, 1}), (std::vector{0, 2, 1, 3}));
}

TEST(MinHeap, GivesTheLeastFirst) {
    // Room for 2 is asked for and seven are pushed, so the heap has to grow.
    MinHeap heap(2);
    for (int cost : {5, 1, 4, 1, 3, 9, 0})
        heap.Push({.Index = static_cast<int>(heap.Length()), .ExpectedCost = static_cast<float>(cost)});
    std::string order;
    while (heap.HasNext())
        order += std::to_string(heap.Pop().Index);
    // The digits tell when each was pushed; their costs are 0, 1, 1, 3, 4, 5, 9. Number 3 comes
    // before number 1 at the same cost, so equals don't keep their order.
    EXPECT_EQ(order, "6314205");
    EXPECT_THROW(heap.Pop(), std::logic_error);
    EXPECT_THROW(MinHeap(-1), std::out_of_range);
}

TEST(Grid, BodiesChangeWhatTheyCover) {
    TestWorld world{"GridModificationSystem"};
    // The entity gets GridData alone. GridModifiersData is there after the first step, so costs()
    // can't be called earlier.
    Entity grid = world.Entities.Create(Meadow(Open).Grid);
    // The box is 2 m wide and covers its own node and one on either side; being 0.5 m deep, it
    // stays within the row z = 5.
    auto add = [&](float x, NodeModData modifier) {
        return world.Entities.Create(LocalTransform{{x, 0, 5}},
                                     PhysicsCollider(BoxShape{.Size = {2, 1, 0.5f}}),
                                     GridCostModifierData{modifier});
    };
    Entity moving = add(5, {NodeModData::ModType::Cost, 3});
    add(6, {NodeModData::ModType::Cost, 2});
    add(20, {NodeModData::ModType::Cost, 2});
    add(20, {NodeModData::ModType::Objective, 1});
    auto costs = [&] {
        std::string text;
        for (int x = 0; x < 40; x++) {
            auto& modifiers = world.Entities.Get<GridModifiersData>(grid).Modifiers;
            // Uses find because nodes without a modifier have no entry; those are left out of the
            // text.
            auto found = modifiers.find(x * 40 + 5);
            if (found != modifiers.end())
                text += fmt::format(" {}:{}x{}", x, static_cast<int>(found->second.Type), found->second.Cost);
        }
        return text;
    };
    world.Step();
    // Where two bodies overlap, the costs are multiplied: 3 * 2 = 6 at nodes 5 and 6. At 19 to 21
    // the type is that of the objective, with the cost 2 * 1.
    EXPECT_EQ(costs(), " 4:1x3 5:1x6 6:1x6 7:1x2 19:0x2 20:0x2 21:0x2");
    world.Entities.Get<LocalTransform>(moving).Position.x = 30;
    world.Step();
    // What the moved body covered before is taken back: node 4 loses its entry, and 5 and 6 return
    // to 2.
    EXPECT_EQ(costs(), " 5:1x2 6:1x2 7:1x2 19:0x2 20:0x2 21:0x2 29:1x3 30:1x3 31:1x3");
}

TEST(NavGridBuilder, LeadsWhereHeroesCanWalk) {
    // A row of nodes along x, and next to it what stands on the ground there.
    EntityManager level;
    auto add = [&](ColliderShape shape, glm::vec3 place, glm::quat rotation = Math::Identity) {
        return level.Create(LocalTransform{place, 1, rotation}, LocalToWorld{},
                            PhysicsCollider(std::move(shape)));
    };
    // The ground ends at x = 30 and its top is at height 0, from which the heights of the other
    // bodies count.
    add(BoxShape{.Size = {60, 1, 10}}, {0, -0.5f, 0});
    add(BoxShape{.Size = {0.2f, 2, 10}}, {3.5f, 1, 0});                               // a wall
    add(BoxShape{.Size = {0.4f, 0.1f, 10}}, {6.5f, 0, 0});                            // a doorstep
    add(BoxShape{.Size = {6, 0.2f, 10}}, {11, 0.5f, 0}, Math::FromEuler({0, 0, 15})); // a ramp
    Entity crate = add(BoxShape{}, {16.5f, 0.5f, 0});
    // A body that can move doesn't block the grid: the way from 16 to 17 stays open.
    level.Add(crate, PhysicsVelocity{});
    // Node 19 can't be entered but can be left: there is a '#' at 18 and a '.' at 19.
    level.Add<GridCarveTag>(add(BoxShape{.Size = {0.5f, 1, 10}}, {19, 0.5f, 0}));
    // The factor counts for the way into node 23, not for the way out: the '5' stands at 22, and
    // 23 has a '.'.
    level.Add(add(BoxShape{.Size = {0.5f, 0.01f, 10}}, {23, 0, 0}), GridEdgeWeightMul{5});

    add(BoxShape{.Size = {0.8f, 0.55f, 10}}, {25, 0.275f, 0}); // a low cover with a node on top
    add(BoxShape{.Size = {2.2f, 1.2f, 10}}, {30.5f, 0.6f, 0}); // a high one with two

    GridData grid{.NodeDistance = 1,
                  .GridSize = {32, 1},
                  .WorldToGridRatio = {32, 1},
                  .WorldBoundsEndXZ = {32, 1},
                  .MaxIndex = 32};
    auto nodes = NavGridBuilder::Build(level, grid);
    std::string ways;
    // Character i stands for the way from node i to i + 1, so '#' at 3 is the wall at 3.5, and the
    // last one is the step onto the low cover.
    for (int i = 0; i < 25; i++) {
        const auto& edges = nodes[i].Edges;
        auto next = std::find_if(edges.begin(), edges.end(), [&](auto& edge) { return edge.Index == i + 1; });
        ways += next == edges.end() ? '#' : next->Weight > 4 ? '5' : '.';
    }
    // The high end of the ramp is too high to step off.
    EXPECT_EQ(ways, "...#.........#....#...5.#");
    // Two metres past the ramp's middle its top is at about 0.5 + 0.54 + 0.1 = 1.14, so the node
    // lies on the ramp and not on the ground below.
    EXPECT_GT(nodes[13].Position.y, 1);
    auto firstStep = [&](const glm::vec3& start, const glm::vec3& goal) {
        auto path =
            Pathfinding::GetPath(grid, {}, nodes, {.Start = start, .Goal = goal, .MaxWaypointsCount = 9});
        return path ? (*path)[0].x : -1;
    };
    // Whoever leans on the cover walks away from it, and who stands on the high one steps down.
    EXPECT_EQ(firstStep({24.6f, 1, 0}, {21, 1, 0}), 23);
    // The high cover is 1.2 tall and begins at x = 29.4, so a first step to 28 is already on the
    // ground beside it.
    EXPECT_EQ(firstStep({30.2f, 2.2f, 0}, {27, 1, 0}), 28);
}
