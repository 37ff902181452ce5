/*
 * Tests melee weapons from the start of a swing to the hit and the push that follows. Heroes are
 * placed around an attacker, the world runs for some steps, and health, velocities and the
 * weapon's buffers are read. Who gets hit is decided when the delay ends, not when the swing
 * starts.
 */
#include <gmock/gmock.h>

#include "simulation/abilities/ability_animation.h"
#include "simulation/shared/ragdoll_data.h"
#include "tests/simulation/fixtures/weapon_world.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::SizeIs;

namespace {

struct MeleeWeapons : testing::Test {
    WeaponWorld World;
    EntityManager& All = World.All;
    Entity Hero = World.AddHero(Team::Team1, {0, 0, 0});
    Entity Enemy = World.AddHero(Team::Team2, {0, 0, 2});

    // A swing adds two entries, one when it starts and one when it ends, whether it hit or was
    // broken off.
    std::size_t Swings(Entity weapon) { return All.Get<Buffer<MeleeStateData>>(weapon).size(); }
    std::size_t Hits(Entity weapon) { return All.Get<Buffer<MeleeHitBufferOutput>>(weapon).size(); }
};

} // namespace

TEST_F(MeleeWeapons, SwingThenHitAllWhoAreThere) {
    Entity weapon = World.AddMeleeWeapon(Hero, {.FireRate = 2, .ShotDelay = 0.09f});
    All.Add(Hero, Buffer<AnimationTriggerParameterChangeRequest>());
    AbilityOwnerAnimationData animation;
    animation.UsageStartAnimationData.TriggerParams.Add({EAnimationParameter::Melee, true});
    All.Add(weapon, animation);
    World.Step();
    EXPECT_EQ(Swings(weapon), 1u);
    EXPECT_THAT(All.Get<Buffer<AnimationTriggerParameterChangeRequest>>(Hero), SizeIs(1));
    // One leaves and another one comes before the hit.
    World.Place(Enemy).Position.z = -2;
    Entity other = World.AddHero(Team::Team2, {1, 0, 2});
    // Four steps, or 0.08 s, are still short of the 0.09 s delay.
    World.Step(3);
    EXPECT_EQ(World.Hp(other), 1000);
    World.Step(2);
    EXPECT_EQ(World.Hp(other), 990);
    EXPECT_EQ(World.Hp(Enemy), 1000);
    EXPECT_EQ(Swings(weapon), 2u);
    EXPECT_EQ(Hits(weapon), 1u);

    // The next swing begins half a second after the hit.
    World.Step(23);
    EXPECT_EQ(Swings(weapon), 2u);
    World.Step(2);
    EXPECT_EQ(Swings(weapon), 3u);
}

TEST_F(MeleeWeapons, WithoutDelayAStepIsEnough) {
    Entity weapon = World.AddMeleeWeapon(Hero);
    World.Step(3);
    EXPECT_EQ(World.Hp(Enemy), 970);
    // Each step holds a whole swing: three hits of 10 and two entries each.
    EXPECT_EQ(Swings(weapon), 6u);
}

TEST_F(MeleeWeapons, AFallEndsTheSwing) {
    Entity weapon = World.AddMeleeWeapon(Hero, {.FireRate = 1, .ShotDelay = 0.1f});
    World.Step();
    All.Get<BodyStateData>(Hero).CurrentState = EBodyState::Ragdoll;
    // Twice the delay, so a hit that was still pending would show. No cooldown starts, and no new
    // swing begins while the hero is down.
    World.Step(10);
    EXPECT_EQ(World.Hp(Enemy), 1000);
    EXPECT_EQ(Swings(weapon), 2u);
    EXPECT_FALSE(All.Get<AbilityCooldownData>(weapon).IsActive);
}

TEST_F(MeleeWeapons, PushAwayOnTheLevel) {
    World.Place(Enemy).Position = {0, 1, 2};
    Entity above = World.AddHero(Team::Team2, {0, 3, 0});
    Entity root = World.AddHero(Team::Team2, {2, 0, 2});
    // An ally far out of reach, who is moved only because he is listed as a part of root's
    // ragdoll.
    Entity hand = World.AddHero(Team::Team1, {50, 0, 0});
    All.Add(root, RagdollPartData{root, {}});
    All.Add(root, RagdollChildEntityData{{.Entity = root}, {.Entity = hand}});
    Entity weapon = World.AddMeleeWeapon(Hero, {.FireRate = 0.1f, .PushForce = 3});
    World.Cone(weapon).AimParameters = {.Height = 5, .HorizontalAngle = 180, .VerticalAngle = 180};
    // Moves the point aimed at off the vertical, so that the weapon can hit him while his body
    // stays straight above.
    All.Get<AimTargetData>(above).Offset = {0, 0, 1};
    World.Step();

    // The height difference of 1 is ignored, and the full force of 3 goes along the ground.
    EXPECT_NEAR(glm::distance(World.Velocity(Enemy), glm::vec3(0, 0, 3)), 0, 1e-3);
    float side = 3 / std::sqrt(2.0f);
    // Both parts get the push meant for root, whose direction (1, 0, 1) splits 3 into about 2.12
    // on each axis.
    for (Entity part : {root, hand})
        EXPECT_NEAR(glm::distance(World.Velocity(part), glm::vec3(side, 0, side)), 0, 1e-3);
    auto& changes = All.Get<Buffer<VelocityChangeData>>(Enemy);
    ASSERT_THAT(changes, SizeIs(1));
    EXPECT_EQ(changes[0].ChangeType, VelocityChangeType::AddVelocity);
    EXPECT_EQ(changes[0].ImpactSource, ImpactSource::Melee);
    // Ragdoll parts are given their velocity without an entry in this buffer.
    EXPECT_THAT(All.Get<Buffer<VelocityChangeData>>(root), SizeIs(0));
    // There is no way to push somebody straight above.
    EXPECT_EQ(World.Hp(above), 990);
    EXPECT_EQ(World.Velocity(above), glm::vec3(0));
}
