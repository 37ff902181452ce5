/*
 * Drives the developer's debug systems inside a real simulation world. A fixture sets up the world
 * with its input and logic groups running, the tests create bare entities with the components a
 * system looks for, and frames or simulated clicks let the systems act. The results are then read
 * back from the entities. The last test needs no world and checks through the log how the debug
 * helper reports its absence.
 */
#include <gmock/gmock.h>

#include "devtools/systems/ai_debug_helper.h"
#include "devtools/systems/force_set_position_system.h"
#include "engine/input/input.h"
#include "engine/time/frame_loop.h"
#include "simulation/abilities/ability_utils.h"
#include "simulation/basics/ownership.h"
#include "simulation/basics/teams.h"
#include "simulation/bots/agent_data.h"
#include "simulation/framework/ecs_helper.h"
#include "simulation/framework/simulation_world.h"
#include "simulation/navigation/path_data.h"
#include "tests/log_lines.h"
#include "tests/support/player.h"

using namespace Quarvel;
using namespace Quarvel::Development::Core::Logic::Systems;

namespace {

class DebugSystemsTest : public testing::Test {
protected:
    // The position system has to be off by default, which is checked before anything is enabled.
    // Init comes before the groups are switched on, and two frames then let the systems start.
    DebugSystemsTest() {
        EXPECT_FALSE(Force.Enabled);
        EcsHelper::Init(World, {.FixedTime = 0.01f, .MaxDeltaTime = 0.1f});
        World.GetSystem<FixedStepGroup>().Enabled = true;
        for (const char* group : {"InputGroup", "LogicGroup"})
            World.FindSystem(group)->Enabled = true;
        Player.Frames(2);
    }
    Entity Named(const char* name) {
        Entity entity = Entities.Create(LocalTransform(), LocalToWorld(), TeamData{Team::Team1});
        Entities.SetName(entity, name);
        return entity;
    }

    // The order matters: the world is made after the player and destroyed before it, and the two
    // references below reach into the world.
    Tests::Player Player;
    SimulationWorld World;
    EntityManager& Entities = World.Entities;
    ForceSetPositionSystem& Force = World.GetSystem<ForceSetPositionSystem>();
};

TEST_F(DebugSystemsTest, EntitiesAreReachedByTheirNames) {
    const Entity first = Named("hero"), second = Named("old hero"), last = Named("hero"),
                 crate = Named("crate");
    // A lookup by name wants the whole name and, of two equal names, gives the entity made last.
    // "old" therefore finds nothing, although "old hero" exists.
    EXPECT_EQ(Force.GetEntityByName("hero"), last);
    EXPECT_FALSE(Force.GetEntityByName("old"));
    // Moving is broader than looking up: it takes every entity whose name contains the text, so
    // "old hero" moves too and the crate stays at 0.
    Force.MoveEntityTo("hero", {1, 2, 3});
    for (Entity entity : {first, second, crate})
        EXPECT_EQ(Entities.Get<LocalTransform>(entity).Position.y, entity == crate ? 0 : 2);

    auto ability = [&](Entity owner, int id) {
        return Entities.Create(AbilityImmutableData{.AbilityId = id}, OwnerCharacterImmutableData{owner},
                               ActiveAbilityData());
    };
    // One ability has the right id and an owner called "old hero", one has the wrong id and one
    // the wrong owner. The request must land on the first alone.
    const Entity cast = ability(second, 7), other = ability(first, 8), strangers = ability(crate, 7);
    Force.CastAbility("hero", 7);
    Player.Frames();
    EXPECT_TRUE(Entities.Get<AbilityUseRequest>(cast).IsManual);
    EXPECT_FALSE(Entities.Has<AbilityUseRequest>(other) || Entities.Has<AbilityUseRequest>(strangers));
    // All entities begin in Team1, so casting has moved the owner of the ability to Team2 and left
    // the hero without a matching ability where it was.
    EXPECT_EQ(TeamUtils::GetTeam(Entities, second), Team::Team2);
    EXPECT_EQ(TeamUtils::GetTeam(Entities, first), Team::Team1);
}

TEST_F(DebugSystemsTest, ARightClickAsksForAWayOnceADeveloperHasSwitchedItOn) {
    const Entity agent = Entities.Create(AIAgentData());
    System& requests = *World.FindSystem("RandomPathRequestsSystem");
    Player.Hit(KeyCode::MouseRight);
    EXPECT_FALSE(Entities.Has<PathfindingRequest>(agent));

    requests.Enabled = true;
    Player.Frames();
    EXPECT_FALSE(requests.Enabled) << "each start switches it off";
    // The start of the system clears Enabled, so this sets it again in each update phase for as
    // long as the subscription is held.
    Subscription keptOn = MainLoop().On(Phase::Update, [&] { requests.Enabled = true; });
    requests.Enabled = true;
    requests.Update();
    Player.Hit(KeyCode::MouseRight);
    const auto& request = Entities.Get<PathfindingRequest>(agent);
    EXPECT_EQ(request.Status, PathfindingRequestStatus::Pending);
    EXPECT_NE(request.Start, request.Goal);
}

TEST(AIDebugHelper, IsMissedBeforeItIsMadeAndAfterItIsDestroyed) {
    LogLines log;
    EXPECT_FALSE(AIDebugHelper::Instance());
    AIDebugHelper::Create();
    EXPECT_TRUE(AIDebugHelper::IsCreated() && AIDebugHelper::Instance());
    AIDebugHelper::Destroy();
    // IsCreated gives false, so Instance is evaluated as well and logs its complaint. With the
    // call before Create that makes the two lines expected below; IsCreated itself logs nothing.
    EXPECT_FALSE(AIDebugHelper::IsCreated() || AIDebugHelper::Instance());
    EXPECT_EQ(log.Texts, std::vector<std::string>(2, "AI Debug Helper not created!"));
}

} // namespace
