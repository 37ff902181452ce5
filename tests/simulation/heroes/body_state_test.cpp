/*
 * Takes a hero through the states Default, Ragdoll and StandingUp and checks what they leave on
 * the hero and on its separate ragdoll parts. The tests ask for a change through BodyStateUtils,
 * then step the world, because the effects are read after the systems have run. The fixture builds
 * a new world, floor, hero and ragdoll per test, and the helpers read their components back.
 * Durations rest on a step of 0.02 s, so 50 steps make a second.
 */
#include "simulation/combat/match_log.h"
#include "simulation/shared/hero_tags.h"
#include "simulation/shared/level_data.h"
#include "tests/simulation/fixtures/hero_world.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;

namespace {

struct BodyStates : testing::Test {
    HeroWorld world;
    EntityManager& entities = world.Entities;
    // The comma operator adds the floor before the hero. Members are initialised in the order they
    // are declared, so world must stay above entities, hero and pelvis.
    Entity hero = (world.AddFloor(), world.AddHero({0, HeroWorld::Height, 0}));
    Entity pelvis = world.AddRagdoll(hero);

    BodyStateData& State() { return entities.Get<BodyStateData>(hero); }
    // One disabled part is enough for false, so a half hidden ragdoll counts as not shown.
    bool IsRagdollShown() {
        for (const BodyPartData& part : entities.Get<RagdollChildEntityData>(pelvis)) {
            if (entities.IsDisabled(part.Entity)) return false;
        }
        return true;
    }
    /// Every place and speed is a number, and nothing fell through the floor.
    void ExpectSound() {
        // IncludeDisabled brings in hidden bodies as well. They need finite numbers too, but only
        // enabled ones must be above the floor.
        for (auto [entity, transform, velocity] :
             entities.Each<const LocalTransform, const PhysicsVelocity, IncludeDisabled>()) {
            // A NaN or an infinity in one component spoils the length of the sum, so a single
            // check covers all three vectors. A failed ASSERT leaves this helper but not the test
            // that called it.
            ASSERT_TRUE(std::isfinite(glm::length(transform.Position + velocity.Linear + velocity.Angular)));
            ASSERT_TRUE(entities.IsDisabled(entity) || transform.Position.y > 0);
        }
    }
};

} // namespace

TEST_F(BodyStates, KnockedDownHeroLiesAsARagdollAndGetsUpAgain) {
    // Full stick forward at a yaw of 90 walks the hero along +x, so it is knocked down while
    // moving.
    world.Input(hero) = {{0, 1}, 90};
    world.StepSeconds(1);
    glm::vec3 place = world.Position(hero);
    // The hero must be well away from its start. Otherwise a ragdoll that stayed there could pass
    // the distance check below.
    ASSERT_GT(place.x, 4);
    EXPECT_FALSE(IsRagdollShown());

    ASSERT_TRUE(BodyStateUtils::TryFall(entities, hero, 2));
    world.Step();
    EXPECT_EQ(State().CurrentState, EBodyState::Ragdoll);
    EXPECT_LT(glm::distance(world.Position(pelvis), place), 0.3);
    EXPECT_TRUE(IsRagdollShown());
    EXPECT_TRUE(entities.Has<IncapacitatedTag>(hero));
    EXPECT_TRUE(entities.Has<AimIgnoreTag>(hero));
    // With the step above this makes 96 steps or 1.92 s, just short of the 2 s asked for, so the
    // hero must still be lying.
    for (int i = 0; i < 95; i++) {
        world.Step();
        ExpectSound();
    }
    EXPECT_LT(world.Position(pelvis).y, 0.25f) << "it lies on the ground";
    EXPECT_EQ(State().CurrentState, EBodyState::Ragdoll);

    // Now 106 steps or 2.12 s have gone by, which is past the 2 s, and the hero gets up without a
    // call to TryStandUp.
    world.Step(10);
    EXPECT_EQ(State().CurrentState, EBodyState::StandingUp);
    // 1.2 s is enough for the whole getting up, which takes a little over 1 s.
    for (int i = 0; i < 60; i++) {
        world.Step();
        ExpectSound();
    }
    EXPECT_EQ(State().CurrentState, EBodyState::Default);
    EXPECT_FALSE(IsRagdollShown());
    EXPECT_FALSE(entities.Has<IncapacitatedTag>(hero));
    EXPECT_FALSE(entities.Has<AimIgnoreTag>(hero));
    // The input from the start of the test is still set, so the hero should pick up speed again by
    // itself.
    world.StepSeconds(1);
    EXPECT_NEAR(world.Position(hero).y, HeroWorld::Height, 0.01);
    EXPECT_GT(world.Velocity(hero).x, 5) << "it walks on";
}

TEST_F(BodyStates, RagdollFallsFromTheAnimatedPose) {
    auto& bones = entities.Get<BonesCollectionData>(entities.Get<BoneKeeperEntityData>(hero).Entity);
    bones.UseRotationAdjustment = true;
    // The adjustment lies between the rotation of the bone and that of the ragdoll part, so the
    // two differ on purpose.
    bones.Bones[0].RotationAdjustment = Math::FromEuler({20, 0, 0});
    // No part goes with this id, which leaves the part at index 1 without a bone.
    bones.Bones[1].BoneId = 99;
    entities.Get<LocalTransform>(bones.Bones[0].Entity) = {{0, -0.1f, 0.3f}, 1, Math::FromEuler({0, 0, 90})};
    world.Step();
    // Taken before the fall, as the place this part has to keep.
    glm::vec3 chest = world.Position(entities.Get<RagdollChildEntityData>(pelvis)[1].Entity);

    BodyStateUtils::TryFall(entities, hero, 0);
    world.Step();
    EXPECT_LT(glm::distance(world.Position(pelvis), world.Position(hero) + glm::vec3(0, -0.1f, 0.3f)), 0.001);
    // The part times the adjustment must give the bone's rotation again, so the adjustment is
    // undone on the way from bone to part.
    glm::quat turned = entities.Get<LocalTransform>(pelvis).Rotation * Math::FromEuler({20, 0, 0});
    EXPECT_LT(Math::Angle(turned, Math::FromEuler({0, 0, 90})), 0.2);
    EXPECT_EQ(world.Position(entities.Get<RagdollChildEntityData>(pelvis)[1].Entity), chest)
        << "a part without a bone stays where it was";
}

TEST_F(BodyStates, WithoutBonesTheRagdollComesAsItLay) {
    entities.Get<BonesCollectionData>(entities.Get<BoneKeeperEntityData>(hero).Entity).Bones.clear();
    world.Step();
    Entity head = entities.Get<RagdollChildEntityData>(pelvis)[2].Entity;
    // With no bones to copy, the ragdoll moves as a whole: the pelvis goes to the hero and the
    // head keeps this distance from it.
    glm::vec3 gap = world.Position(head) - world.Position(pelvis);
    BodyStateUtils::TryFall(entities, hero, 0);
    world.Step();
    EXPECT_LT(glm::distance(world.Position(pelvis), world.Position(hero)), 0.001);
    EXPECT_LT(glm::distance(world.Position(head) - world.Position(pelvis), gap), 0.001);
}

TEST_F(BodyStates, OnlyALivingHeroIsKnockedOut) {
    Entity level = entities.Create(EnvironmentData{}, Buffer<MatchLogInfoData>());
    Entity enemy = entities.Create(), gun = entities.Create();
    auto& log = entities.Get<Buffer<MatchLogInfoData>>(level);
    // TryFall names no attacker. The enemy and the explosion expected in the log come from this
    // damage, so it has to be dealt before the fall.
    HpDataUtils::AddDamage(entities, hero, enemy, gun, Damage(5), ImpactSource::Explosion);
    BodyStateUtils::TryFall(entities, hero, 0);
    world.Step(3);
    ASSERT_EQ(log.size(), 1u);
    EXPECT_EQ(log[0].LogType, MatchLogType::Knockout);
    EXPECT_EQ(log[0].Owner, enemy);
    EXPECT_EQ(log[0].Target, hero);
    EXPECT_EQ(log[0].ImpactSource, ImpactSource::Explosion);

    // The hero has to be up again, so that the next TryFall is a new fall and could add a second
    // entry.
    BodyStateUtils::TryStandUp(entities, hero, false);
    world.Step();
    entities.Get<HpData>(hero).Hp = 0;
    BodyStateUtils::TryFall(entities, hero, 0, true);
    world.Step(3);
    EXPECT_EQ(State().CurrentState, EBodyState::Ragdoll);
    // The dead hero did become a ragdoll, but the log still holds just the first knockout.
    EXPECT_EQ(log.size(), 1u);
}

TEST_F(BodyStates, HeroStandsUpAtOnceWhereItWas) {
    BodyStateUtils::TryFall(entities, hero, 0);
    world.StepSeconds(1);
    glm::vec3 place = world.Position(hero);
    // Gives the pelvis a speed, so that the zero expected below shows that it was cleared.
    world.Velocity(pelvis) = {3, 0, 0};
    // With false the hero skips StandingUp and is in Default one step later.
    BodyStateUtils::TryStandUp(entities, hero, false);
    world.Step();
    EXPECT_EQ(State().CurrentState, EBodyState::Default);
    EXPECT_TRUE(State().IsCapsuleEnabled);
    EXPECT_EQ(entities.Get<PhysicsCollider>(hero).Filter.BelongsTo, HeroWorld::Characters);
    EXPECT_FALSE(entities.Has<IncapacitatedTag>(hero));
    EXPECT_FALSE(IsRagdollShown());
    EXPECT_EQ(world.Velocity(pelvis), glm::vec3(0));
    EXPECT_EQ(world.Position(hero), place);
    EXPECT_EQ(entities.Get<Buffer<AnimationTriggerParameterChangeRequest>>(hero).back().Name,
              EAnimationParameter::Reset);
}

TEST_F(BodyStates, FallInterruptsGettingUp) {
    BodyStateUtils::TryFall(entities, hero, 0.5f);
    // The fall takes 0.5 s, so the hero is about 0.3 s into getting up and its ragdoll is not
    // hidden yet.
    world.StepSeconds(0.8f);
    ASSERT_EQ(State().CurrentState, EBodyState::StandingUp);
    glm::vec3 place = world.Position(pelvis);
    BodyStateUtils::TryFall(entities, hero, 0.5f);
    world.Step();
    EXPECT_EQ(State().CurrentState, EBodyState::Ragdoll);
    EXPECT_LT(glm::distance(world.Position(pelvis), place), 0.1) << "it goes on from where it is";
    world.StepSeconds(0.6f);
    EXPECT_EQ(State().CurrentState, EBodyState::StandingUp);
    // The second fall began 0.62 s ago and lasted 0.5 s, so the timer should be near 0.12. Had it
    // gone on from the first 0.3 s, it would be over 0.2.
    EXPECT_LT(entities.Get<BodyStateSwitchDynamicData>(hero).StandUpTimer, 0.2f) << "from the start";
}

TEST_F(BodyStates, HeroWithoutARagdollGetsUpToo) {
    entities.Remove<RagdollEntityData>(hero);
    world.Step();
    // Removed once more right before the fall, so that the hero has no ragdoll then, whatever the
    // step did.
    entities.Remove<RagdollEntityData>(hero);
    BodyStateUtils::TryFall(entities, hero, 0.5f);
    world.Step();
    EXPECT_EQ(State().CurrentState, EBodyState::Ragdoll);
    EXPECT_EQ(entities.Get<PhysicsCollider>(hero).Filter.BelongsTo, HeroWorld::Characters);
    world.StepSeconds(2);
    EXPECT_EQ(State().CurrentState, EBodyState::Default);
    ExpectSound();
}

TEST_F(BodyStates, GettingUpFollowsItsTimetable) {
    // None stands for an empty buffer, on which back() must not be called.
    auto lastTrigger = [&] {
        auto& triggers = entities.Get<Buffer<AnimationTriggerParameterChangeRequest>>(hero);
        return triggers.empty() ? EAnimationParameter::None : triggers.back().Name;
    };
    BodyStateUtils::TryFall(entities, hero, 0);
    world.StepSeconds(1);
    // On its back
    entities.Get<LocalTransform>(pelvis).Rotation = Math::FromEuler({-90, 0, 0});
    BodyStateUtils::TryStandUp(entities, hero, true);
    world.Step();
    EXPECT_EQ(State().CurrentState, EBodyState::StandingUp);
    EXPECT_EQ(lastTrigger(), EAnimationParameter::StandupLoop);
    EXPECT_EQ(entities.Get<Buffer<AnimationIntParameterChangeRequest>>(hero).back().Value, 2);
    // Counted from TryStandUp, with its first step of 0.02 s, the checks fall at 0.30, 0.34, 0.44,
    // 1.00 and 1.06 s. Standup follows StandupLoop between the first two, the capsule replaces the
    // ragdoll by the third, and the state ends between the last two.
    world.StepSeconds(0.28f);
    EXPECT_EQ(lastTrigger(), EAnimationParameter::StandupLoop);
    world.StepSeconds(0.04f);
    EXPECT_EQ(lastTrigger(), EAnimationParameter::Standup);
    EXPECT_FALSE(State().IsCapsuleEnabled);
    EXPECT_TRUE(IsRagdollShown());
    world.StepSeconds(0.1f);
    EXPECT_TRUE(State().IsCapsuleEnabled);
    EXPECT_FALSE(IsRagdollShown());
    // The hero has its capsule back but stays incapacitated while it is still getting up.
    EXPECT_TRUE(entities.Has<IncapacitatedTag>(hero));
    world.StepSeconds(0.56f);
    EXPECT_EQ(State().CurrentState, EBodyState::StandingUp);
    world.StepSeconds(0.06f);
    EXPECT_EQ(State().CurrentState, EBodyState::Default);
}
