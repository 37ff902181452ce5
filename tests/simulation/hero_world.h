// A world with real physics in which heroes walk, fall and get up. The hero's numbers are those of a grown
// man who hovers a hand's breadth above the ground.
#pragma once

#include <gtest/gtest.h>

#include "engine/ecs/world.h"
#include "engine/physics/physics_systems.h"
#include "simulation/combat/body_state.h"
#include "simulation/combat/character_animation.h"
#include "simulation/combat/character_movement.h"
#include "simulation/combat/health.h"
#include "simulation/combat/soaring.h"
#include "simulation/framework/controls.h"
#include "simulation/framework/ownership.h"
#include "simulation/physics/default_collision_filter.h"
#include "simulation/setup/ragdoll_data.h"

namespace Quarvel::Gameplay::Core::Logic {

class HeroWorld : public Engine::World {
public:
    static constexpr std::uint32_t Ground = 1, Characters = 2;
    static constexpr float Height = 1; ///< of a resting hero's middle above the ground

    HeroWorld()
        : World(
              "test",
              {Engine::Physics::Order,
               {"Quarvel.Gameplay.Core.Logic",
                {
                    {"FixedStepGroup", {"StartCycleSystem", "PhysicsGroup", "LogicGroup", "PostLogicGroup"}},
                    {"PhysicsGroup", {"EarlyLogicPhysicsGroup", "LogicPhysicsGroup"}},
                    {"EarlyLogicPhysicsGroup", {"CharacterMovementAnimationSystem"}},
                    {"LogicPhysicsGroup",
                     {"CharacterMovementControllerSystem", "CharacterSoaringSystem", "RagdollBlobSystem",
                      "CharacterVerticalStabilizationSystem", "CharacterFallSystem", "KnockedCharacterSystem",
                      "CharacterStandUpSystem"}},
                    {"LogicGroup",
                     {"BodyStateTimerSystem", "MovementBlockTimerSystem", "UngroundedByForceTimerSystem"}},
                    {"PostLogicGroup", {"EnabledStateActualizationSystem"}},
                }}}) {}

    void Step(int count = 1) {
        for (int i = 0; i < count; i++)
            Update(0.02);
    }
    void StepSeconds(float seconds) { Step(static_cast<int>(std::lround(seconds / 0.02f))); }

    Entity AddGround(glm::vec3 position, glm::vec3 size, glm::quat rotation = Math::Identity,
                     std::uint8_t tags = 0) {
        return Entities.Create(LocalTransform{position, 1, rotation},
                               PhysicsCollider(BoxShape{.Size = size}, {Ground}, {.CustomTags = tags}));
    }
    /// Its top lies at height 0.
    Entity AddFloor(std::uint8_t tags = 0) {
        return AddGround({0, -0.5f, 0}, {100, 1, 100}, Math::Identity, tags);
    }

    Entity AddHero(glm::vec3 position) {
        PhysicsCollider capsule(CapsuleShape{{0, -0.4f, 0}, {0, 0.4f, 0}, 0.4f}, {Characters});
        PhysicsMass mass = PhysicsMass::Of(capsule, 80);
        Entity hero =
            Entities.Create(LocalTransform{position}, LocalToWorld{}, capsule, PhysicsVelocity{}, mass,
                            PhysicsGravityFactor{0}, DefaultCollisionFilterData{capsule.Filter},
                            ControlledHeroData{1, {}}, SceneTag{}, NetworkData{7}, ActiveHeroTag{},
                            MovementBlockData{}, GroundedSyncData{}, SoaringDynamicData{});
        HpData hp{.Hp = 100, .MaxHp = 100};
        Entities.Add(hero, hp);
        Entities.Add(hero, BodyStateData{.TargetState = EBodyState::None, .IsCapsuleEnabled = true});
        Entities.Add(hero, Movement());
        Entities.Add(
            hero, CharacterMovementDynamicData{.CurrentMovementSpeed = 6, .CurrentBackwardMovementSpeed = 3});
        Entities.Add(hero, SoaringImmutableData{.RaycastDistance = 3,
                                                .RaycastAsSphere = true,
                                                .RaycastSphereRadius = 0.3f,
                                                .CollisionFilter = {0xFFFFFFFF, Ground},
                                                .Height = Height,
                                                .GroundedDetectionTreshold = 0.25f,
                                                .ForceUpdateSpeedMultiplier = 100,
                                                .SpringStrength = 720,
                                                .SpringDamper = 120});
        Entities.Add(hero, VerticalStabilizationData{Constant(10)});
        Entities.Add(hero, BodyStateSwitchImmutableData{{},
                                                        {.LerpToAnimationPoseDuration = 0.5f,
                                                         .LerpToAnimationPoseCurve = Line(0, 0, 1, 1),
                                                         .AnimationStartDelay = 0.3f,
                                                         .CapsuleEnableDelay = 0.4f,
                                                         .ControlsRestorationDelay = 1,
                                                         .VelocityTransferMultiplier = 1}});
        Entities.Add(hero, BodyStateSwitchDynamicData{});
        Entities.Add(hero, AnimationImmutableData{.ForwardMovementSpeed = 6,
                                                  .BackMovementSpeed = 3,
                                                  .SideMovementSpeed = 5,
                                                  .StandupFaceUpState = 2,
                                                  .StandupFaceDownState = 1,
                                                  .GroundingTriggerVerticalVelocityTreshold = -5});
        Entities.Add(hero, Buffer<AnimationTriggerParameterChangeRequest>());
        Entities.Add(hero, Buffer<AnimationBoolParameterChangeRequest>());
        Entities.Add(hero, Buffer<AnimationIntParameterChangeRequest>());
        Entities.Add(hero, Buffer<AnimationFloatParameterChangeRequest>());
        Entities.Add(hero, BoneKeeperEntityData{Entities.Create(BonesCollectionData{.MainEntity = hero})});
        HpDataUtils::Init(Entities, hero);
        return hero;
    }

    glm::vec3 Position(Entity entity) const { return Entities.Get<LocalTransform>(entity).Position; }
    glm::vec3& Velocity(Entity entity) { return Entities.Get<PhysicsVelocity>(entity).Linear; }
    InputCommandData& Input(Entity hero) { return Entities.Get<ControlledHeroData>(hero).InputData; }
    CharacterMovementDynamicData& Movement(Entity hero) {
        return Entities.Get<CharacterMovementDynamicData>(hero);
    }

private:
    static SampledAnimationCurve Line(float time0, float value0, float time1, float value1) {
        float slope = (value1 - value0) / (time1 - time0);
        return SampledAnimationCurve(Curve{{{time0, value0, slope, slope}, {time1, value1, slope, slope}}});
    }
    static SampledAnimationCurve Constant(float value) { return Line(0, value, 1, value); }

    static CharacterMovementImmutableData Movement() {
        return {
            .GroundedMovementData = {.Acceleration = 40,
                                     .AccelerationFactorFromDot = Constant(1),
                                     .MaxAccelerationForce = 60,
                                     .MaxAccelerationForceFactorFromDot = Constant(1),
                                     .BackwardSpeedReductionFactorFormDot = Line(-1, 1, 1, 0)},
            .SlopeMovementData = {.IsEnabled = true, .SlopeMovementSpeedMultiplier = Line(0, 1, 60, 0.5f)},
            .AirMovementForce = 400,
            .AerialDrag = 0.2f,
            .MaxXZVelocity = 15,
            .MaxYVelocity = 15,
            .RotationSpeed = 720,
            .RotationSmoothTime = 0.04f,
            .GravityPower = 80 * 20};
    }
};

} // namespace Quarvel::Gameplay::Core::Logic
