/*
 * Tests a pad that an ability sets down in front of its hero and that throws up the bodies
 * touching it. The fixture links one ability and one pad to each other; a use is a request added
 * to the ability, which the systems carry out in the next step. Results are then read from
 * components: the pad's transform and trigger buffer, and the velocity and timers of whoever was
 * thrown.
 */
#include "simulation/basics/gameplay_tags.h"
#include "simulation/movement/jump_pad.h"
#include "simulation/physics/sticky.h"
#include "simulation/shared/consumable_data.h"
#include "simulation/shared/ragdoll_data.h"
#include "tests/log_lines.h"
#include "tests/simulation/fixtures/physics_match.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;

namespace {

struct JumpPad : testing::Test {
    LogLines Log;
    // Members are initialised in the order they are declared, so Match has to stand before All and
    // the entities made through it.
    PhysicsMatch Match{{"JumpPadAbilitySystem", "JumpPadSystem", "AbilityUsageCleanupSystem"}};
    EntityManager& All = Match.Entities;
    Entity Floor = Match.AddFloor();
    Entity Hero = Match.AddHero({0, 1, 0}, Team::Team1);
    Entity Ability = All.Create(OwnerCharacterImmutableData{Hero}, AbilityImmutableData{.Cooldown = 3},
                                AbilityCooldownData{}, ActiveAbilityData{}, JumpPadAbilityTag{},
                                JumpPadAbilityDynamicData{}, ConsumableEntitiesData{},
                                JumpPadAbilityData{.Distance = 4,
                                                   .MaximumDeployDistance = 10,
                                                   .IterativeDistanceIncrement = 1,
                                                   .JumpForce = {0, 9, 5},
                                                   .UngroundTime = 0.3f,
                                                   .DeploymentTime = 0.05f,
                                                   .Lifetime = 0.09f,
                                                   .JumpControlsLossDuration = 0.2f,
                                                   .JumpPadColliderRadius = 2});
    // The pad waits far from the floor's centre, where nobody touches it before it is put down.
    Entity Pad =
        Match.AddFixed({50, 50, 0}, PhysicsCollider(SphereShape{.Radius = 0.5f}, {},
                                                    {.Response = CollisionResponse::RaiseTriggerEvents}));

    JumpPad() {
        All.Add(Pad, JumpPadConsumableTag{});
        All.Add(Pad, MasterEntityData{Ability});
        All.Add(Pad, OwnerCharacterImmutableData{Hero});
        All.Add(Pad, ConsumableDynamicData{});
        All.Add(Pad, Buffer<ConsumableStateTrigger>());
        All.Add(Pad, TeleportationTag{});
        All.Add(Pad, EnabledStateTag{});
        All.SetEnabled<EnabledStateTag>(Pad, false);
        All.Get<ConsumableEntitiesData>(Ability).Entities.Add(Pad);
        Match.Step();
    }
    void Use() {
        All.Add(Ability, AbilityUseRequest{});
        Match.Step();
    }
    std::vector<EConsumableTrigger> TakeTriggers() {
        std::vector<EConsumableTrigger> triggers;
        // The exchange leaves an empty buffer behind, so each call returns only the triggers
        // raised since the last one.
        for (auto [value] : std::exchange(All.Get<Buffer<ConsumableStateTrigger>>(Pad), {}))
            triggers.push_back(value);
        return triggers;
    }
};

using enum EConsumableTrigger;

} // namespace

TEST_F(JumpPad, StandsBeforeTheHeroForItsTime) {
    EXPECT_THAT(TakeTriggers(), ElementsAre()) << "until it is put down, nothing happens to it";
    Use();
    EXPECT_NEAR(glm::distance(Match.Position(Pad), glm::vec3(0, 0, 4)), 0, 0.01f);
    EXPECT_EQ(Match.Get<LocalTransform>(Pad).Scale, 2);
    EXPECT_EQ(Match.Get<AbilityCooldownData>(Ability).RemainTime, 3);
    Match.Step();
    Match.Position(Hero) = {10, 1, 0};
    // Nothing has reset the cooldown of 3, yet this request is expected to move the pad too.
    Use();
    EXPECT_NEAR(glm::distance(Match.Position(Pad), glm::vec3(10, 0, 4)), 0, 0.01f) << "it is the only one";
    // It unfolds in three steps and stands for as many more; in the next one it is taken away.
    Match.Step(5);
    EXPECT_FALSE(All.IsDisabled(Pad));
    Match.Step(2);
    EXPECT_TRUE(All.IsDisabled(Pad));
    // One trigger for each use and one for the end; they pile up because the buffer was last
    // emptied before the first use.
    EXPECT_THAT(TakeTriggers(), ElementsAre(Launch, ReLaunch, EConsumableTrigger::Destroy));
}

TEST_F(JumpPad, ThrowsUpWhoeverTouchesIt) {
    Use();
    TakeTriggers();
    glm::vec3 place = Match.Position(Pad) + glm::vec3(0, 0.8f, 0);
    Entity standing = Match.AddHero(place, Team::Team2);
    Match.Step();
    EXPECT_EQ(Match.Velocity(standing), glm::vec3(0)) << "it unfolds";
    // Written by hand, these values let the next step throw and keep the pad standing through the
    // cases below, which take more steps than its Lifetime of 0.09 allows.
    Match.Get<JumpPadAbilityDynamicData>(Ability) = {0, 10};
    Match.Step();
    EXPECT_EQ(Match.Velocity(standing), glm::vec3(0, 9, 0));
    EXPECT_EQ(Match.Get<MovementBlockData>(standing).Timer, 0.2f);
    EXPECT_EQ(Match.Get<CharacterMovementDynamicData>(standing).UngroundedByForceTimer, 0.3f);
    EXPECT_EQ(Match.Get<AffectionData>(standing).Affector, Hero);
    EXPECT_THAT(TakeTriggers(), ElementsAre(Activate));
    EXPECT_EQ(Match.Get<Buffer<AbilityExecutionData>>(standing)[0].AbilityEntity, Ability);
    All.Destroy(standing);

    auto velocityAfter = [&](Entity body) {
        Match.Velocity(body) = {0.3f, -7, 0.4f};
        Match.Step();
        glm::vec3 velocity = Match.Velocity(body);
        All.Destroy(body);
        return velocity;
    };
    // The fall of -7 is replaced by 9, and the sideways direction is kept but given the speed 5 of
    // JumpForce: (0.3, 0.4) has length 0.5, so it becomes (3, 4). The hero above stood still, had
    // no direction and went straight up.
    EXPECT_NEAR(glm::distance(velocityAfter(Match.AddBody(place)), glm::vec3(3, 9, 4)), 0, 0.01f);
    EXPECT_LT(velocityAfter(Match.AddBody(place, JumpPadIgnoreTag{})).y, 1);
    EXPECT_LT(velocityAfter(Match.AddBody(place, StickyData{})).y, 1);

    // Of a ragdoll, every part jumps its own way.
    Entity limb = Match.AddBody({30, 5, 0});
    Entity trunk = Match.AddBody(place);
    All.Add(trunk, RagdollPartData{.Root = trunk});
    // Only the trunk touches the pad; the limb is reached through this list. The entry between
    // them has no components, and the throw has to get past it.
    All.Add(trunk, RagdollChildEntityData{{.Entity = trunk}, {.Entity = All.Create()}, {.Entity = limb}});
    Match.Velocity(limb) = {-1, 0, 0};
    Match.Step();
    EXPECT_NEAR(glm::distance(Match.Velocity(limb), glm::vec3(-5, 9, 0)), 0, 0.01f);
    EXPECT_EQ(Match.Velocity(trunk).y, 9);

    // The pad still stands, but its ability has lost the settings, so a touch must log one message
    // and name the absent component.
    All.Remove<JumpPadAbilityData>(Ability);
    Match.Position(trunk) = place;
    Match.Step();
    EXPECT_THAT(Log.Take(),
                ElementsAre(testing::AllOf(
                    testing::StartsWith("Not enough data to make jump.\nJumper:"),
                    testing::EndsWith("jumpPadAbilityData:False jumpPadAbilityDynamicData:True"))));
}
