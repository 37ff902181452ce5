/*
 * Lets heroes stand, walk, turn, fall and land under physics and checks where they end up. The
 * tests build their own ground and heroes, set the input or change components, step the world and
 * read position, velocity, rotation and the grounded state. Input stays set until it is changed,
 * so one assignment drives many steps. Angles are in degrees, and a step lasts 0.02 s.
 */
#include "tests/simulation/fixtures/hero_world.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;

namespace {

struct CharacterMotion : testing::Test {
    HeroWorld world;
    EntityManager& entities = world.Entities;

    // Runs from 0 to 360, so a hero told to face -90 reads as 270.
    float Yaw(Entity hero) { return Math::ToEuler(entities.Get<LocalTransform>(hero).Rotation).y; }
    // The angle between the hero's own up and the world's up, which turning about the vertical
    // does not change.
    float Tilt(Entity hero) {
        return Math::Angle(entities.Get<LocalTransform>(hero).Rotation * Math::Up, Math::Up);
    }
};

} // namespace

TEST_F(CharacterMotion, HeroDropsToItsHoverHeightAndStaysThere) {
    world.AddFloor();
    Entity hero = world.AddHero({0, 4, 0});
    world.Step();
    EXPECT_FALSE(world.Movement(hero).IsGrounded);
    world.StepSeconds(2);
    EXPECT_TRUE(world.Movement(hero).IsGrounded);
    // Checked after each of 100 steps, or 2 s, so that a hero bobbing around the right height
    // fails too.
    for (int i = 0; i < 100; i++) {
        world.Step();
        ASSERT_NEAR(world.Position(hero).y, HeroWorld::Height, 0.001);
    }
    EXPECT_NEAR(entities.Get<GroundedSyncData>(hero).UnderlyingGroundY, 0, 0.01);
    EXPECT_EQ(entities.Get<GroundedSyncData>(hero).OwnerNetworkDataId, 7);
}

TEST_F(CharacterMotion, HeroWalksWhereTheStickPointsAndFacesWhereItIsTold) {
    world.AddFloor();
    Entity hero = world.AddHero({0, HeroWorld::Height, 0});
    world.Input(hero) = {{0, 1}, 90};
    world.StepSeconds(1);
    EXPECT_NEAR(Yaw(hero), 90, 0.1);
    world.StepSeconds(1);
    EXPECT_NEAR(world.Velocity(hero).x, 6, 0.05);
    EXPECT_NEAR(world.Velocity(hero).z, 0, 0.05);

    // Facing -90, forward is -x, so half the stick gives 6 * 0.5 = 3 in that direction.
    world.Input(hero) = {{0, 0.5f}, -90};
    world.StepSeconds(1.5f);
    EXPECT_NEAR(Yaw(hero), 270, 0.1);
    EXPECT_NEAR(world.Velocity(hero).x, -3, 0.05) << "half the way of the stick is half the speed";

    // Still facing -x, so walking backwards goes along +x. The full stick gives 3 here, against 6
    // forwards.
    world.Input(hero) = {{0, -1}, -90};
    world.StepSeconds(1.5f);
    EXPECT_NEAR(world.Velocity(hero).x, 3, 0.05) << "backwards it is slower";

    world.Input(hero).Movement = {0, 0};
    world.StepSeconds(1);
    EXPECT_NEAR(glm::length(world.Velocity(hero)), 0, 0.01);
}

TEST_F(CharacterMotion, HeroClimbsARampAndSlowsDownUphill) {
    world.AddFloor();
    // 20 degrees steep, from the origin on
    glm::quat slope = Math::FromEuler({-20, 0, 0});
    // The box is 1 thick and 20 long. Its centre lies 0.5 below and 10 along the slope, both
    // turned with it, so its upper edge begins at the origin.
    world.AddGround(slope * glm::vec3(0, -0.5f, 10), {10, 1, 20}, slope);
    Entity hero = world.AddHero({0, HeroWorld::Height, -6});
    world.Input(hero).Movement = {0, 1};
    world.StepSeconds(1);
    EXPECT_NEAR(world.Velocity(hero).z, 6, 0.05);
    world.StepSeconds(1.2f);
    float z = world.Position(hero).z;
    ASSERT_GT(z, 2);
    EXPECT_TRUE(world.Movement(hero).IsGrounded);
    // The ground under the hero is at z * tan(20), and the hero hovers its usual height above
    // that.
    EXPECT_NEAR(world.Position(hero).y, z * std::tan(glm::radians(20.0f)) + HeroWorld::Height, 0.3);
    EXPECT_NEAR(world.Velocity(hero).z, 5, 0.1);
    // The hero stays upright and does not lean with the 20 degrees of the ramp.
    EXPECT_LT(Tilt(hero), 5);
}

TEST_F(CharacterMotion, HeroThatMayNotWalkStillTurns) {
    world.AddFloor();
    Entity blocked = world.AddHero({0, HeroWorld::Height, 0});
    // The block outlasts the first check at 1 s and has ended by the second at 5.5 s, which leaves
    // 0.5 s to get up to speed.
    entities.Get<MovementBlockData>(blocked).Timer = 5;
    Entity incapacitated = world.AddHero({0, HeroWorld::Height, 3});
    entities.Add(incapacitated, IncapacitatedTag{});
    Entity bodiless = world.AddHero({0, HeroWorld::Height, 6});
    entities.Get<BodyStateData>(bodiless).IsCapsuleEnabled = false;
    for (Entity hero : {blocked, incapacitated, bodiless})
        world.Input(hero) = {{0, 1}, 90};
    world.StepSeconds(1);
    for (Entity hero : {blocked, incapacitated, bodiless}) {
        EXPECT_NEAR(glm::length(world.Velocity(hero)), 0, 0.01);
        EXPECT_NEAR(Yaw(hero), 90, 0.1);
    }
    world.StepSeconds(4.5f);
    EXPECT_NEAR(world.Velocity(blocked).x, 6, 0.05) << "the block has run out";
}

TEST_F(CharacterMotion, InTheAirTheStickPushesAndTheDeadOnlyFall) {
    Entity hero = world.AddHero({0, 50, 0});
    entities.Add(hero, IncapacitatedTag{});
    Entity dead = world.AddHero({5, 50, 0});
    entities.Get<HpData>(dead).Hp = 0;
    for (Entity each : {hero, dead})
        world.Input(each) = {{1, 0}, 45};
    world.Step();
    // 400 N and 1600 N on 80 kg
    EXPECT_NEAR(world.Velocity(hero).x, 0.1, 0.001);
    EXPECT_NEAR(world.Velocity(hero).y, -0.4, 0.001);
    EXPECT_EQ(world.Velocity(dead).x, 0);
    EXPECT_NEAR(world.Velocity(dead).y, -0.4, 0.001);
    EXPECT_EQ(Yaw(dead), 0);
    // There is no ground in this test, and the height then reads as 999 below the hero.
    EXPECT_NEAR(world.Movement(hero).UnderlyingGroundY, world.Position(hero).y - 999, 0.1);
}

TEST_F(CharacterMotion, TooFastHeroesSlowDownByTheStep) {
    Entity hero = world.AddHero({0, 50, 0});
    // Without drag and gravity, the speed limit is what changes the velocity here. Both axes lose
    // 1 in the step, from 25 to 24.
    entities.Get<CharacterMovementImmutableData>(hero).AerialDrag = 0;
    entities.Get<CharacterMovementImmutableData>(hero).GravityPower = 0;
    world.Velocity(hero) = {25, 25, 0};
    world.Step();
    EXPECT_NEAR(world.Velocity(hero).x, 24, 0.001);
    EXPECT_NEAR(world.Velocity(hero).y, 24, 0.001);
    world.Velocity(hero) = {0, -25, 0};
    world.Step();
    EXPECT_NEAR(world.Velocity(hero).y, -25, 0.001) << "down there is no limit";
}

TEST_F(CharacterMotion, TiltedHeroGetsUprightWhereverItFaces) {
    world.AddFloor();
    for (float yaw : {0.0f, 90.0f, 180.0f, 250.0f}) {
        // The yaw also spreads the heroes along x, at 0, 9, 18 and 25, so they do not touch.
        Entity hero = world.AddHero({yaw / 10, HeroWorld::Height, 0});
        entities.Get<LocalTransform>(hero).Rotation = Math::FromEuler({35, yaw, -25});
        // The hero already faces this way, so it has to lose its tilt without turning away.
        world.Input(hero).Rotation = yaw;
        world.Step(10);
        EXPECT_LT(Tilt(hero), 15) << yaw;
        world.StepSeconds(1);
        EXPECT_LT(Tilt(hero), 0.5f) << yaw;
        EXPECT_NEAR(Yaw(hero), yaw, 0.5f);
    }
}

TEST_F(CharacterMotion, OnlyAHardLandingIsPlayed) {
    world.AddFloor();
    auto lands = [&](float height) {
        Entity hero = world.AddHero({0, height, 0});
        world.StepSeconds(2);
        auto& triggers = entities.Get<Buffer<AnimationTriggerParameterChangeRequest>>(hero);
        // The last bool request must be true, which shows that the hero has landed before the
        // trigger is looked at.
        EXPECT_TRUE(entities.Get<Buffer<AnimationBoolParameterChangeRequest>>(hero).back().Value);
        bool isPlayed = !triggers.empty() && triggers[0].Name == EAnimationParameter::Land;
        // Both heroes drop at the same spot, so the first has to go before the second falls.
        entities.Destroy(hero);
        return isPlayed;
    };
    EXPECT_TRUE(lands(HeroWorld::Height + 2));
    EXPECT_FALSE(lands(HeroWorld::Height + 0.4f));
}

TEST_F(CharacterMotion, SomeSurfacesAreNoGround) {
    constexpr std::uint8_t noGround = 1, slippery = 2;
    world.AddGround({0, -0.5f, 0}, {4, 1, 4}, Math::Identity, noGround | slippery);
    Entity hero = world.AddHero({0, HeroWorld::Height, 0});
    world.Step();
    EXPECT_FALSE(world.Movement(hero).IsGrounded);
    // The surface is still found and measured, though it does not count as ground.
    EXPECT_NEAR(world.Movement(hero).UnderlyingGroundY, 0, 0.001);
    world.StepSeconds(3);
    EXPECT_GT(world.Position(hero).z, 2) << "it slides off, the way it faces";
}

TEST_F(CharacterMotion, HeroHeldUpIsNotGroundedUntilEverybodyLetsGo) {
    world.AddFloor();
    Entity hero = world.AddHero({0, HeroWorld::Height, 0});
    auto& soaring = entities.Get<SoaringDynamicData>(hero);
    // The requests are counted. Letting go at zero must stay at zero, so the count goes 0, 1, 2, 1
    // and one holder is left. If it fell to -1, these four calls would end at 0 and the hero would
    // be grounded too early.
    SoaringUtils::SetForceUngrounded(soaring, false);
    SoaringUtils::SetForceUngrounded(soaring, true);
    SoaringUtils::SetForceUngrounded(soaring, true);
    SoaringUtils::SetForceUngrounded(soaring, false);
    world.Step();
    EXPECT_FALSE(world.Movement(hero).IsGrounded);
    // The height of the ground is still known while the hero is held up.
    EXPECT_NEAR(entities.Get<GroundedSyncData>(hero).UnderlyingGroundY, 0, 0.001);
    SoaringUtils::SetForceUngrounded(soaring, false);
    world.Step();
    EXPECT_TRUE(world.Movement(hero).IsGrounded);

    // 0.1 s is 5 steps. After one step the hero is still off the ground, and after 7 steps, or
    // 0.14 s, it is grounded again.
    CharacterMovementAspect(entities, hero).UngroundByForce(0.1f);
    world.Step();
    EXPECT_FALSE(world.Movement(hero).IsGrounded);
    world.Step(6);
    EXPECT_TRUE(world.Movement(hero).IsGrounded);
}
