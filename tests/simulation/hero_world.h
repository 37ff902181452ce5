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
#include "simulation/setup/body_initialization.h"
#include "simulation/setup/ragdoll_data.h"

namespace Quarvel::Gameplay::Core::Logic {

// Tests add a floor and a hero, and a ragdoll if he is to fall, then set input or velocity through
// the accessors and call Step. The ragdoll finds its hero by network id, so AddHero has to come
// first.
class HeroWorld : public Engine::World {
public:
    // Each group is a bit of its own, so that filters can join them, as in Ground | Ragdolls.
    static constexpr std::uint32_t Ground = 1, Characters = 2, Ragdolls = 4;
    static constexpr float Height = 1; ///< of a resting hero's middle above the ground

    /// Without the systems that clean up, tests see what was asked for in a step. More systems may run in the
    /// logic groups.
    explicit HeroWorld(std::vector<Place> cleanup = {}, std::vector<Place> init = {},
                       std::vector<Place> logic = {})
        : World("test", {Engine::Physics::Order,
                         {"Quarvel.Gameplay.Core.Logic",
                          {
                              {"FixedStepGroup",
                               {"StartCycleSystem", "LogicInitGroup", "PhysicsGroup", "LogicGroup",
                                "PostLogicGroup", "EndCycleGroup"}},
                              {"LogicInitGroup",
                               {"RagdollInitializationSystem", "JointInitializationSystem", "MoreInitGroup"}},
                              {"MoreInitGroup", std::move(init)},
                              {"PhysicsGroup", {"EarlyLogicPhysicsGroup", "LogicPhysicsGroup"}},
                              {"EarlyLogicPhysicsGroup", {"CharacterMovementAnimationSystem"}},
                              {"LogicPhysicsGroup",
                               {"CharacterMovementControllerSystem", "CharacterSoaringSystem",
                                "RagdollBlobSystem", "CharacterVerticalStabilizationSystem",
                                "CharacterFallSystem", "KnockedCharacterSystem", "CharacterStandUpSystem"}},
                              {"LogicGroup",
                               {"BodyStateTimerSystem", "MovementBlockTimerSystem",
                                "UngroundedByForceTimerSystem", "MoreLogicGroup"}},
                              {"MoreLogicGroup", std::move(logic)},
                              {"PostLogicGroup",
                               {"CharacterAnimationParametersApplicationSystem", "CharacterAnimationSystem",
                                "EnabledStateActualizationSystem"}},
                              {"EndCycleGroup", std::move(cleanup)},
                          }}}) {}

    void Step(int count = 1) {
        for (int i = 0; i < count; i++)
            Update(0.02);
    }
    // Rounds to the nearest step, since a quotient just below a whole number would lose a step in
    // a plain cast. One second is 50 steps.
    void StepSeconds(float seconds) { Step(static_cast<int>(std::lround(seconds / 0.02f))); }

    // The position is the middle of the box, not its top, and the box belongs to the Ground group
    // that the hero's downward cast looks for.
    Entity AddGround(glm::vec3 position, glm::vec3 size, glm::quat rotation = Math::Identity,
                     std::uint8_t tags = 0) {
        return Entities.Create(LocalTransform{position, 1, rotation},
                               PhysicsCollider(BoxShape{.Size = size}, {Ground}, {.CustomTags = tags}));
    }
    /// Its top lies at height 0.
    Entity AddFloor(std::uint8_t tags = 0) {
        // The box is 1 thick, so its middle has to lie half a unit below zero.
        return AddGround({0, -0.5f, 0}, {100, 1, 100}, Math::Identity, tags);
    }

    Entity AddHero(glm::vec3 position) {
        // The straight part of 0.8 and two caps of 0.4 make 1.6 in all. At the resting height of 1
        // the lower end is 1 - 0.8 = 0.2 above the ground.
        PhysicsCollider capsule(CapsuleShape{{0, -0.4f, 0}, {0, 0.4f, 0}, 0.4f}, {Characters});
        PhysicsMass mass = PhysicsMass::Of(capsule, 80);
        // The gravity factor is 0, so the physics engine does not pull him down; the pull comes
        // from GravityPower in the movement data. DefaultCollisionFilterData keeps a copy of the
        // capsule's own filter. The hero belongs to player 1, starts without input, and has
        // network id 7, by which AddRagdoll links to him.
        Entity hero =
            Entities.Create(LocalTransform{position}, LocalToWorld{}, capsule, PhysicsVelocity{}, mass,
                            PhysicsGravityFactor{0}, DefaultCollisionFilterData{capsule.Filter},
                            ControlledHeroData{1, {}}, SceneTag{}, NetworkData{7}, ActiveHeroTag{},
                            MovementBlockData{}, GroundedSyncData{}, SoaringDynamicData{});
        HpData hp{.Hp = 100, .MaxHp = 100};
        Entities.Add(hero, hp);
        // No switch is asked for at the start, and the flag agrees with the capsule added above.
        Entities.Add(hero, BodyStateData{.TargetState = EBodyState::None, .IsCapsuleEnabled = true});
        Entities.Add(hero, Movement());
        // Forward and backward speed equal those in the animation data below, 6 and 3. Change them
        // together, or running at full speed no longer matches the full animation.
        Entities.Add(
            hero, CharacterMovementDynamicData{.CurrentMovementSpeed = 6, .CurrentBackwardMovementSpeed = 3});
        // The cast meets only Ground, so neither the hero's own capsule nor a ragdoll can carry
        // him. It is a sphere of radius 0.3, narrower than the capsule's 0.4, and its reach of 3
        // goes well beyond the resting height of 1.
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
        // The first set of values stays at its defaults; the second has the delays for getting up.
        // They follow each other: the animation starts at 0.3, the capsule returns at 0.4 and the
        // controls at 1 second, which is step 50. The pose is blended in a straight line over 0.5
        // seconds, so after 0.25 it is half done.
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
        // The four buffers start empty and collect animation requests, one buffer for each kind of
        // parameter.
        Entities.Add(hero, Buffer<AnimationTriggerParameterChangeRequest>());
        Entities.Add(hero, Buffer<AnimationBoolParameterChangeRequest>());
        Entities.Add(hero, Buffer<AnimationIntParameterChangeRequest>());
        Entities.Add(hero, Buffer<AnimationFloatParameterChangeRequest>());
        BonesCollectionData bones{.MainEntity = hero};
        for (int id : {1, 2, 3}) {
            // Bones hang on the hero, so their places are measured from his middle: -0.1, 0.35 and
            // 0.7. Each lies 0.1 below the middle of the ragdoll part with the same id.
            glm::vec3 place(0, PartHeights[id - 1] - 0.1f, 0);
            Entity bone = Entities.Create(LocalTransform{place}, LocalToWorld{}, Parent{hero});
            bones.Bones.Add({true, id, bone});
            if (id == 1) bones.MainBone = bone;
        }
        // The bones get an entity of their own, made after the loop so that it holds the full
        // list.
        Entities.Add(hero, BoneKeeperEntityData{Entities.Create(bones)});
        // Comes after HpData has been added, because it works on the hero's health.
        HpDataUtils::Init(Entities, hero);
        return hero;
    }

    /// Pelvis, chest and head, as the config leaves them for the first step. Gives the pelvis.
    Entity AddRagdoll(Entity hero) {
        int heroId = Entities.Get<NetworkData>(hero).Id;
        // The ragdoll gets an id of its own, 7 + 100 = 107, and names the hero by his id rather
        // than by his entity.
        Entity root = Entities.Create(SceneTag{}, NetworkData{heroId + 100}, LinkToTargetData{heroId},
                                      SyncEnabledStateTag{}, RagdollInitializationData{heroId, 0.5f});
        RagdollChildEntityData parts;
        auto add = [&](int bone, float radius, float mass) {
            float height = PartHeights[bone - 1];
            // Parts meet the ground and each other but not Characters, so a ragdoll cannot push
            // against the capsule of a hero.
            PhysicsCollider collider(SphereShape{.Radius = radius}, {Ragdolls, Ground | Ragdolls});
            // Parts wait 50 below the origin, out of the way. The chest, for example, starts at
            // -50 + 0.45 = -49.55.
            Entity part = Entities.Create(LocalTransform{{0, -50 + height, 0}}, LocalToWorld{}, collider,
                                          PhysicsVelocity{}, PhysicsMass::Of(collider, mass),
                                          DefaultCollisionFilterData{collider.Filter}, TeleportationTag{});
            // The tag is on the part from the start but switched off, and the part itself is
            // disabled too. Tests begin with a hero who stands.
            Entities.SetEnabled<TeleportationTag>(part, false);
            Entities.SetDisabled(part, true);
            // Must be read before the new part is pushed, as the last element would then be the
            // part itself. The pelvis has nothing below it.
            Entity below = parts.empty() ? Entity() : parts.back().Entity;
            parts.push_back(
                {.BoneId = bone, .IsMainPart = parts.empty(), .Entity = part, .AttachedTo = below});
            if (!below) return;
            // The part below lies at -50 plus its own height, so the 50 cancels out and the
            // distance between the two is left: 0.45 from pelvis to chest, 0.35 from chest to
            // head.
            float gap = height - Entities.Get<LocalTransform>(below).Position.y - 50;
            // Half the gap down from the upper part and half up from the lower one is the same
            // point, so the joint starts without tension.
            PhysicsJoint joint = PhysicsJoint::BallAndSocket({0, -gap / 2, 0}, {0, gap / 2, 0});
            // Only a request for the joint, kept on the upper part. It names the part below and
            // then the pair to be joined.
            Entities.Add(part, Buffer<QuarvelJointInitializationData>{{below, {joint}, {part, below}}});
        };
        // The order matters: the first part becomes the main one, and each later part is attached
        // to the one before it. The masses add up to 80, the mass of the hero's capsule.
        add(1, 0.2f, 40);
        add(2, 0.2f, 30);
        add(3, 0.12f, 10);
        Entities.Add(root, parts);
        return parts[0].Entity;
    }

    glm::vec3 Position(Entity entity) const { return Entities.Get<LocalTransform>(entity).Position; }
    // Gives a reference, so tests can push a body by writing to it as well as read its speed.
    glm::vec3& Velocity(Entity entity) { return Entities.Get<PhysicsVelocity>(entity).Linear; }
    InputCommandData& Input(Entity hero) { return Entities.Get<ControlledHeroData>(hero).InputData; }
    CharacterMovementDynamicData& Movement(Entity hero) {
        return Entities.Get<CharacterMovementDynamicData>(hero);
    }

private:
    // Heights above the hero's middle, found by bone id minus 1. Bones and ragdoll parts both use
    // them, so the two stay in line.
    static constexpr float PartHeights[] = {0, 0.45f, 0.8f};

    // The same slope at both keys turns the cubic curve into a straight line. The two times must
    // differ, since the slope is divided by their distance.
    static SampledAnimationCurve Line(float time0, float value0, float time1, float value1) {
        float slope = (value1 - value0) / (time1 - time0);
        return SampledAnimationCurve(Curve{{{time0, value0, slope, slope}, {time1, value1, slope, slope}}});
    }
    // Two equal keys give slope 0. Outside 0 to 1 the curve keeps its end values, so the result is
    // the same at any time.
    static SampledAnimationCurve Constant(float value) { return Line(0, value, 1, value); }

    // The 80 in GravityPower is the mass given to the capsule in AddHero, and 20 is the
    // acceleration it results in; a new mass has to be changed in both places. The backward
    // reduction runs over a dot product from -1 to 1: it is 1 straight backward, 0.5 sideways and
    // 0 forward. The slope factor falls from 1 on flat ground to 0.5 at 60, so it is 0.75 at 30.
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
