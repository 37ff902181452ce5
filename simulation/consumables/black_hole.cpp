/*
 * An impact asks for the explosion of the consumable, and a consumable with such a request is
 * replaced by a black hole. Opening it moves the ability's trigger to the place, switches it on
 * and starts the countdown in BlackholeDynamicData. While the trigger reports bodies,
 * BlackHoleSystem steers their velocities towards its centre. The settings and the countdown live
 * on the ability, not on the consumable, so the black hole goes on after the consumable is gone.
 */
#include "simulation/consumables/black_hole.h"

#include "engine/physics/body.h"
#include "simulation/abilities/ability_execution.h"
#include "simulation/abilities/volley_ability_system.h"
#include "simulation/basics/entity_names.h"
#include "simulation/basics/gameplay_tags.h"
#include "simulation/basics/math_utils.h"
#include "simulation/basics/ownership.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/basics/teams.h"
#include "simulation/combat/affection.h"
#include "simulation/combat/health.h"
#include "simulation/framework/baked_authoring.h"
#include "simulation/hazards/explosions.h"
#include "simulation/heroes/character_movement.h"
#include "simulation/physics/collision_filter_preset.h"
#include "simulation/physics/forces.h"
#include "simulation/shared/detection_trigger_data.h"
#include "simulation/shared/hero_data.h"
#include "simulation/shared/hero_tags.h"

namespace Quarvel::Gameplay::Core::Logic {

class BlackholeAbilityAuthoring : public AbilityAuthoring {
    float Duration = 0;
    Curve ForceCurve;
    float ForceCurveMult = 0;
    float AttractionVelocity = 0;
    float MaxAcceleration = 0;
    float MinimumDistanceFromGround = 0;
    Ref<CollisionFilterPreset> GroundCheckFilterPreset; ///< a black hole can't do without
    float AdditionalVelocityDampeningMult = 1;

    void AddComponents(Baker& baker) override {
        // The values follow the order of the fields in BlackholeImmutableData. The last one is
        // kept at 0 or above because a negative factor would make Brake speed up the bodies that
        // leave.
        baker.Add(BlackholeImmutableData{Duration, SampledAnimationCurve(ForceCurve), ForceCurveMult,
                                         AttractionVelocity, MaxAcceleration, MinimumDistanceFromGround,
                                         GroundCheckFilterPreset->Settings.ToCollisionFilter(),
                                         Math::Max(AdditionalVelocityDampeningMult, 0)});
        // Starts as not activated, so the countdown passes over the ability until Open has run for
        // it.
        baker.Add<BlackholeDynamicData>();
    }

    FIELDS(BlackholeAbilityAuthoring, Duration, ForceCurve, ForceCurveMult, AttractionVelocity,
           MaxAcceleration, MinimumDistanceFromGround, GroundCheckFilterPreset,
           AdditionalVelocityDampeningMult);
};
REGISTER_CONTENT(BlackholeAbilityAuthoring);

// The launch is wholly inherited; the two type arguments are what ties it to black holes.
class BlackHoleLaunchAbilitySystem : public VolleyAbilitySystem<BlackHoleAbilityTag, BlackholeImmutableData> {
};
REGISTER_SYSTEM(BlackHoleLaunchAbilitySystem);

/// Whatever it hits, ground and friends included.
class BlackholeActivateOnImpactSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        CommandBuffer& commands = CreateCommandBuffer();
        for (const CollisionEvent& event : Physics().CollisionEvents()) {
            // The consumable can be on either side of the event. If A isn't one, B is taken and
            // still has to pass the test below, which drops collisions without a black hole
            // consumable.
            bool isFirst = Entities().Has<BlackHoleConsumableTag>(event.EntityA);
            Entity consumable = isFirst ? event.EntityA : event.EntityB;
            if (!Entities().Has<BlackHoleConsumableTag>(consumable)) continue;
            ExplosionUtils::RequestConsumableExplosion(Entities(), commands, consumable,
                                                       EExplodableTriggerRequestSource::Impact);
        }
    }
};
REGISTER_SYSTEM(BlackholeActivateOnImpactSystem);

/// Opens black holes in place of consumables that are to explode, and closes them when their time is over.
class BlackholeAbilitySystem : public AbilitySystemBase {
    static constexpr float GroundCheckDistance = 10;

    void OnUpdate() override {
        for (auto [consumable, master, explosion] :
             Entities()
                 .Each<const MasterEntityData, const ExplosionEntityData,
                       With<BlackHoleConsumableTag, ExplodableTriggerCustomLogicTag, ExplodableTriggerRequest,
                            LocalTransform>>())
            Open(consumable, master.Entity, explosion.Entity);
        // Also when the hero has left play meanwhile, and his abilities with him.
        for (auto [ability, state] :
             Entities()
                 .Each<BlackholeDynamicData, With<BlackholeImmutableData, TeamData>, IncludeDisabled>()) {
            if (!state.IsActivated) continue;
            // This runs after the opening loop, so a black hole opened in this update already
            // loses its first step here.
            state.RemainDuration -= DeltaTime();
            if (state.RemainDuration > 0) continue;
            // Cleared together with the detector, so closing happens once and the time doesn't run
            // on.
            state.IsActivated = false;
            TryChangeDetectorActiveState(ability, false, false);
        }
    }

    // The ability has one state and one trigger. If a second consumable opens while the first
    // black hole is still there, the black hole moves to the new place and its duration starts
    // again.
    void Open(Entity consumable, Entity ability, Entity explosion) {
        auto& settings = Entities().Get<BlackholeImmutableData>(ability);
        // Lifted once, so that the explosion and the trigger share the same centre.
        glm::vec3 center = LiftOffGround(PositionOf(consumable), settings);
        ExplosionUtils::TryActivate(Entities(), explosion, center);
        if (explosion)
            CreateCommandBuffer().Add(explosion, DurationData{settings.Duration, settings.Duration});
        Entities().Get<BlackholeDynamicData>(ability) = {true, settings.Duration};
        auto* trigger = Entities().Find<DetectorEntityData>(ability);
        if (trigger && trigger->Entity) {
            // Moved before it is switched on, so that it doesn't start at the place of the
            // previous black hole.
            QuarTransformAspect(Entities(), trigger->Entity).SetWorldPosition(center);
            SetEntityEnabled(trigger->Entity, true);
        }

        // The consumable is spent: its own timer and detector are stopped before it is taken away,
        // so that neither acts on it later.
        Entities().SetEnabled<ExplosionTimerDynamicData>(consumable, false);
        TryChangeDetectorActiveState(consumable, false, false);
        TakeAway(consumable);
    }

    glm::vec3 LiftOffGround(const glm::vec3& position, const BlackholeImmutableData& settings) const {
        auto ground = Physics().Cast({.From = position,
                                      .To = position - Math::Up * GroundCheckDistance,
                                      .Filter = settings.GroundCheckFilter});
        // With a minimum of 2, ground 0.5 below lifts the centre by 1.5, and ground 3 below
        // doesn't lift it. When the cast finds nothing the height counts as 0, so the lift is the
        // whole minimum.
        float height = ground ? glm::distance(position, ground->Position) : 0;
        return position + Math::Up * Math::Max(settings.MinimumDistanceFromGround - height, 0);
    }
};
REGISTER_SYSTEM(BlackholeAbilitySystem);

/// Draws what the triggers of black holes have found in this step.
class BlackHoleSystem : public QuarvelSystemBase {
    // Gathered once for each trigger, so that the helpers needn't look it up for each body.
    // Settings refers to the component of the ability, so this mustn't be kept beyond the pass
    // over that trigger.
    struct BlackHole {
        const BlackholeImmutableData& Settings;
        glm::vec3 Center;
        float Radius;
        Entity Ability;
        Entity Hero; ///< whose it is
    };

    void OnUpdate() override {
        for (auto [trigger, detection, team, master, stimuli] :
             Entities()
                 .Each<const DetectionTriggerData, const TeamData, const MasterEntityData,
                       const Buffer<DetectionTriggerStimulus>,
                       With<BlackholeTriggerTag, DetectionTriggerActivationRequest>>()) {
            auto* settings = Entities().Find<BlackholeImmutableData>(master.Entity);
            if (!settings) {
                Log::Error("Blackhole logic tick failed: no BlackholeDynamicData data found on master entity"
                           "\n triggerEntity: {0}\n masterEntity: {1}",
                           EntityUtils::GetDebugName(Entities(), trigger),
                           EntityUtils::GetDebugName(Entities(), master.Entity));
                continue;
            }
            // The centre is wherever the trigger stands now. The hero is searched for along the
            // masters of the ability and may be null; bodies are then drawn all the same, but Draw
            // records no affection.
            BlackHole hole{
                *settings, PositionOf(trigger), detection.DetectionRadius, master.Entity,
                DynamicOwnershipUtils::TryGetEntityWithComponentOnAnyMasterEntity<HeroImmutableData>(
                    Entities(), master.Entity)};
            for (const DetectionTriggerStimulus& found : stimuli) {
                if (IsDrawn(found.Entity, team.Team)) Draw(hole, found.Entity);
            }
        }
    }

    /// Of the hero's own team, only loose things and the dead.
    bool IsDrawn(Entity body, Team team) const {
        if (Entities().Has<BlackholeIgnoreTag>(body)) return false;
        // A body of another team needs no further test; what follows concerns the hero's own team
        // alone.
        if (TeamUtils::GetTeam(Entities(), body) != team) return true;
        if (Entities().Has<CharacterMovementDynamicData>(body) ||
            Entities().Has<HeroControllableEntityTag>(body))
            return false;
        auto* part = Entities().Find<RagdollPartData>(body);
        // Neither a character, nor controlled by a hero, nor part of a ragdoll: a loose thing.
        if (!part) return true;
        // A part leads to its root, and the root to the character whose health decides. Without
        // that master the part is left alone.
        auto* hero = Entities().Find<MasterEntityData>(part->Root);
        return hero && HpDataUtils::IsDead(Entities(), hero->Entity);
    }

    void Draw(const BlackHole& hole, Entity body) {
        auto* velocity = Entities().Find<PhysicsVelocity>(body);
        auto* mass = Entities().Find<PhysicsMass>(body);
        // An inverse mass of 0 means a body that can't be moved, and Accelerate divides by it.
        if (!velocity || !mass || mass->InverseMass == 0) return;
        LocalTransform place = QuarTransformAspect(Entities(), body).WorldTransform();
        // The centre of mass is given in the body's own space, so it is rotated and shifted into
        // the world before the distance is taken.
        glm::vec3 way = hole.Center - (place.Position + place.Rotation * mass->CenterOfMass);
        Accelerate(hole, way, place, *mass, *velocity);
        // Comes after the pull, so a body that the pull has already turned round isn't braked.
        Brake(hole.Settings.AdditionalVelocityDampeningMult, way, velocity->Linear);

        if (auto* movement = Entities().Find<CharacterMovementDynamicData>(body)) {
            // Renewed in each pass to at least three steps, 0.06 s at a step of 0.02 s. The
            // maximum keeps a longer time that was set elsewhere.
            movement->UngroundedByForceTimer = Math::Max(movement->UngroundedByForceTimer, 3 * DeltaTime());
            AbilityExecutionDataUtils::CheckExecution(Entities(), CreateCommandBuffer(), body, hole.Ability);
        }
        if (hole.Hero) {
            AffectionUtils::TryRefreshAffectionData(Entities(), hole.Hero, hole.Ability, body,
                                                    World().Time.ElapsedTime);
        }
    }

    /// As near as it gets in this step to the velocity that a body has at this distance.
    void Accelerate(const BlackHole& hole, const glm::vec3& way, const LocalTransform& place,
                    const PhysicsMass& mass, PhysicsVelocity& velocity) const {
        const BlackholeImmutableData& settings = hole.Settings;
        // The distance is a share of the radius. A body whose centre of mass lies outside,
        // although the trigger found it, gets the value at the edge.
        float strength = settings.ForceCurve.Evaluate(Math::Clamp01(glm::length(way) / hole.Radius)) *
                         settings.ForceCurveMult;
        glm::vec3 goal = MathUtils::Normalize(way) * settings.AttractionVelocity * strength;
        // With a goal of 6 m/s, a body at rest and a step of 0.02 s this asks for 300 m/s²; a
        // maximum of 50 lets the body gain 1 m/s in this step. The goal replaces the present
        // velocity, so sideways motion is worn down too.
        glm::vec3 acceleration =
            MathUtils::ClampMagnitude((goal - velocity.Linear) / DeltaTime(), settings.MaxAcceleration);
        // Multiplied by the mass, so that light and heavy bodies change their velocity alike.
        glm::vec3 impulse = acceleration * DeltaTime() / mass.InverseMass;
        PhysicsForceUtils::AddImpulse(velocity, mass, place, impulse, place.Position);
    }

    /// What still moves away is slowed, the more the farther and the faster it is.
    void Brake(float strength, const glm::vec3& way, glm::vec3& velocity) const {
        // Below 0 when the body moves away. At 5 m, leaving straight at 10 m/s with a step of 0.02
        // s, it is -1; a strength of 0.5 then halves the velocity. The floor of 0 below stops a
        // body at most and never throws it back.
        float approach = glm::dot(way, velocity * DeltaTime());
        if (approach < 0) velocity *= Math::Max(1 + strength * approach, 0);
    }
};
REGISTER_SYSTEM(BlackHoleSystem);

} // namespace Quarvel::Gameplay::Core::Logic
