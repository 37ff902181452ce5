// Worlds in one process know nothing of each other.
#include <gtest/gtest.h>

#include "simulation/animation/runtime_storage.h"
#include "simulation/basics/teams.h"
#include "simulation/bots/agent_data.h"
#include "simulation/bots/behaviour_data.h"
#include "simulation/bots/knowledge_data.h"
#include "simulation/combat/health_data.h"
#include "simulation/heroes/character_animation.h"
#include "simulation/navigation/influence_map.h"
#include "simulation/navigation/path_data.h"
#include "tests/simulation/fixtures/animation_content.h"
#include "tests/simulation/fixtures/test_world.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;

namespace {

/// A bot that chooses a new way in each step, and moves its head. Equal entities have equal handles in all of
/// these worlds.
struct SmallWorld : TestWorld, AnimationContent {
    // The controller keeps a pointer to the layer, so both are members and live as long as the
    // world. A copied world would point into the old one.
    QuarvelAnimationLayer Layer;
    QuarvelAnimationController Controller;
    Entity Hero, Head, Agent;
    // Grows by one line in each step. Two worlds lived alike exactly when their texts are equal.
    std::string Story;

    SmallWorld(float nodeDistance, float headSpeed)
        : TestWorld{"InfluenceMapSystem", "AIActionPathfindingSystem", "CharacterAnimationSystem"} {
        // The grid has 2 by 2 nodes, which is why MaxIndex and the node buffer below are both 4.
        GridData grid{.NodeDistance = nodeDistance,
                      .GridSize = {2, 2},
                      .WorldBoundsStartXZ = {-100, -100},
                      .WorldBoundsEndXZ = {100, 100},
                      .MaxIndex = 4};
        Entities.Create(grid, Buffer<Pathfinding::Node>(4));

        Hero = Entities.Create(
            LocalTransform{}, LocalToWorld{}, TeamData{Team::Team1}, HpData{.Hp = 1},
            Buffer<InfluencePatternInitData>{{InfluenceType::Influence, 10, SampledAnimationCurve::One}});
        // CurrentActionId 0 picks the single action in the buffer, the move to the objective. The
        // agent is tied to the hero through CharacterEntity.
        Agent = Entities.Create(AIImmutableData{}, AIBaseKnowledgeData{.CharacterEntity = Hero},
                                AIExtendedKnowledgeData{.Objective = {.Radius = 10}},
                                Buffer<AIActionImmutableData>{{.Type = ActionType::MoveToObjectivePosition}},
                                AIResultInputData{}, AIAgentData{.CurrentActionId = 0}, PathFollowData{});

        Head = Entities.Create(LocalTransform{});
        // Ties bone 30 to the head entity, so that the played clip shows up in the head's
        // transform.
        Entity bones = Entities.Create(BonesCollectionData{.Bones = {{true, 30, Head}}});
        auto clip = Layer.AddNewClip();
        // The samples rise evenly by headSpeed, so worlds with different speeds have different
        // head positions.
        clip.Clip = &Clip({0, headSpeed, 2 * headSpeed, 3 * headSpeed});
        Layer.Clips.push_back(clip);
        Layer.DefaultClip = 0;
        Controller.Skeleton = &Skeleton;
        Controller.ParameterSet = &ParameterSet;
        Controller.Layers = {&Layer};
        Entities.Add(Hero, BoneKeeperEntityData{bones});
        Entities.Add(Hero, AnimationImmutableData{});
        Entities.Add<ActiveHeroTag>(Hero);
        // The storage is created from the controller, so skeleton, parameter set and layers must
        // be filled in before.
        Entities.Add(Hero, QuarvelAnimationRuntimeStorage{Controller.Create()});
    }

    void Live() {
        Step();
        InfluencePatternDescription pattern;
        auto* map = Entities.FindSingleton<InfluenceMap>();
        // A failed check leaves only this function. The story then lacks a line, and the
        // comparison of the texts fails too.
        ASSERT_TRUE(map && map->TryGetPatternDescription(Hero, InfluenceType::Influence, pattern));
        glm::vec3 goal = Entities.Get<PathfindingRequest>(Agent).Goal;
        // One line covers three areas that could leak between worlds: influence map, path choice
        // and animation.
        Story += fmt::format("felt {} nodes far, goes to {} {}, head at {}\n", pattern.Radius, goal.x, goal.z,
                             Entities.Get<LocalTransform>(Head).Position.x);
    }
};

} // namespace

TEST(TwoWorlds, SteppedByTurnsEachIsAsItWouldBeAlone) {
    auto liveAlone = [](float nodeDistance, float headSpeed) {
        // Each world is gone before the next one is made, so these stories are the measure for the
        // mixed run.
        SmallWorld world(nodeDistance, headSpeed);
        for (int step = 0; step < 10; step++)
            world.Live();
        return world.Story;
    };
    std::string first = liveAlone(1, 1), second = liveAlone(2, 5);
    // If the stories were equal, a mix-up of the two worlds would go unnoticed.
    EXPECT_NE(first, second);

    SmallWorld one(1, 1);
    // The first step comes before the other world exists, so that world is built in the middle of
    // this one's life. With the nine in the loop it makes ten steps, as many as alone.
    one.Live();
    {
        SmallWorld other(2, 5);
        for (int step = 0; step < 9; step++) {
            other.Live();
            one.Live();
        }
        other.Live();
        // Has to be checked inside the block, because the story goes away with its world.
        EXPECT_EQ(other.Story, second);
    }
    EXPECT_EQ(one.Story, first);
}
