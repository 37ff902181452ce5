/*
 * Flies missiles after their target and copes with the target's death, disappearance or change of
 * body. In each step a missile's target is checked, replaced if it is lost and the settings allow
 * it, and then followed by limited changes of velocity and rotation. HomingMissileTargetData
 * carries the result from one stage to the next: HasTarget tells whether somebody is being chased,
 * LastTargetPosition where to fly. The functions at the top are the common way to fill it.
 */
#include "engine/physics/body.h"
#include "simulation/abilities/ability_timers.h"
#include "simulation/basics/math_utils.h"
#include "simulation/basics/ownership.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/basics/teams.h"
#include "simulation/combat/aim_target.h"
#include "simulation/combat/health.h"
#include "simulation/consumables/homing_missile_data.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/movement/turn_to_ball_data.h"
#include "simulation/shared/ability_data.h"
#include "simulation/shared/consumable_data.h"
#include "simulation/shared/detection_trigger_data.h"
#include "simulation/shared/hero_data.h"
#include "simulation/shared/hero_tags.h"

#include "foundation/contracts/team_helper.h"

namespace Quarvel::Gameplay::Core::Logic {

void HomingMissileUtils::SetTarget(const EntityManager& entities, HomingMissileTargetData& missile,
                                   Entity target) {
    // Clears the position as well, so a target without a transform leaves the missile unsteered
    // instead of sending it to an earlier place.
    missile = {true, target, {}};
    if (auto place = QuarTransformAspect::Find(entities, target))
        missile.LastTargetPosition = place->WorldPosition();
}

void HomingMissileUtils::SetTarget(HomingMissileTargetData& missile, Entity target,
                                   const glm::vec3& position) {
    missile = {true, target, position};
}

// The last position survives, and the missile goes on towards it.
void HomingMissileUtils::ResetTarget(HomingMissileTargetData& missile) {
    missile.HasTarget = false;
    missile.TargetEntity = {};
}

/// Missiles that steer towards their target. Without one they look for another, and else fly on to where the
/// last one was.
class HomingMissileSystem : public QuarvelSystemBase {
    // Activation comes first, then steering, so a missile whose delay has just ended is active
    // before it turns. Those with DelayedActivationData are skipped by both loops.
    void OnUpdate() override {
        for (auto [missile, triggers, state] :
             Entities()
                 .Each<Buffer<ConsumableStateTrigger>, ConsumableDynamicData,
                       With<HomingMissileImmutableData>, Without<DelayedActivationData>>()) {
            if (state.CurrentState != EConsumableState::WaitingForActivation) continue;
            state.CurrentState = EConsumableState::Active;
            triggers.push_back({EConsumableTrigger::Activate});
        }
        for (auto [missile, settings, target, timer] :
             Entities()
                 .Each<const HomingMissileImmutableData, HomingMissileTargetData,
                       HomingMissileActiveTimerData,
                       With<ConsumableDynamicData, TeamData, PhysicsVelocity, LocalTransform>,
                       Without<DelayedActivationData>>()) {
            // Counts homing time without the delay; Follow weakens the acceleration by it.
            timer.Timer += DeltaTime();
            if (target.HasTarget) KeepTarget(target);
            // Tests HasTarget afresh, as KeepTarget may have reset it a moment ago. The
            // replacement is then followed in this same step.
            if (!target.HasTarget && settings.CanRetarget) SeekTarget(missile, settings, target);
            if (target.LastTargetPosition) Follow(missile, settings, target, timer.Timer);
        }
    }

    void KeepTarget(HomingMissileTargetData& target) {
        Entity entity = target.TargetEntity;
        bool isAlive = HpDataUtils::IsAlive(Entities(), entity);
        // Being alive is not enough: a body that is disabled or tagged to be ignored gives no new
        // position, and another one is looked for.
        if (isAlive && !Entities().Has<AimIgnoreTag>(entity) && !Entities().IsDisabled(entity)) {
            target.LastTargetPosition = PositionOf(entity);
            return;
        }
        target.TargetEntity = isAlive ? FindOtherBody(entity) : Entity();
        if (!target.TargetEntity) HomingMissileUtils::ResetTarget(target);
    }

    /// A hero may lie as a ragdoll, roll as a ball or have sent somebody in his place: the body that he has
    /// now, or the null entity.
    Entity FindOtherBody(Entity target) const {
        // Tried from the controlled object to its hero, then ball, ragdoll and finally ragdoll
        // part; the first that fits is returned.
        if (Entities().Has<HeroControllableEntityTag>(target)) {
            Entity hero =
                DynamicOwnershipUtils::TryGetEntityWithComponentOnAnyMasterEntity<HeroImmutableData>(
                    Entities(), target);
            if (IsEntityEnabled(hero)) return hero;
        }
        if (auto* abilities = Entities().Find<CharacterAbilitiesCollectionData>(target)) {
            for (Entity ability : abilities->Abilities) {
                auto* turn = Entities().Find<TurnToBallAbilityDynamicData>(ability);
                if (turn && Entities().Has<AbilityActivatedTag>(ability)) return turn->BallEntity;
            }
        }
        auto* ragdoll = Entities().Find<RagdollEntityData>(target);
        if (ragdoll && IsEntityEnabled(ragdoll->Entity)) {
            auto& parts = Entities().Get<RagdollChildEntityData>(ragdoll->Entity);
            auto part = std::ranges::find_if(parts, [this](const BodyPartData& part) {
                return Entities().Has<AbilityTargetTag>(part.Entity);
            });
            // Falls back to the first part if none is tagged as a target, so the list must not be
            // empty.
            return (part == parts.end() ? parts.front() : *part).Entity;
        }
        // Leads from a ragdoll part back to the body that holds its health, once that is enabled.
        auto* part = Entities().Find<RagdollPartData>(target);
        auto* master = part ? Entities().Find<MasterHpData>(part->Root) : nullptr;
        return master && IsEntityEnabled(master->MasterHpEntity) ? master->MasterHpEntity : Entity();
    }

    /// The nearest enemy, or whomever the missile's or its detector's rules allow.
    void SeekTarget(Entity missile, const HomingMissileImmutableData& settings,
                    HomingMissileTargetData& target) {
        // The missile's own rules win, then the detector's; without either, enemies are accepted.
        auto* rules = Entities().Find<TargetingRulesData>(missile);
        auto* detector = Entities().Find<DetectorEntityData>(missile);
        if (!rules && detector) rules = Entities().Find<TargetingRulesData>(detector->Entity);
        Team team = TeamUtils::GetTeam(Entities(), missile);
        auto isTarget = [&](Entity entity) {
            auto* other = Entities().Find<TeamData>(entity);
            if (!other || !HpDataUtils::IsAlive(Entities(), entity)) return false;
            return rules ? TeamTargetingUtils::ShouldTarget(*rules, team, other->Team)
                         : TeamHelper::IsEnemy(team, other->Team);
        };
        float nearest = std::numeric_limits<float>::infinity();
        for (const DistanceHit& hit : Physics().OverlapSphere(
                 PositionOf(missile), settings.NewTargetSeekRadius, settings.TargetsCollisionFilter)) {
            // Works on unsorted hits, since a later and nearer one overwrites the target. No
            // fitting hit leaves it without one.
            if (hit.Distance >= nearest || !isTarget(hit.Entity)) continue;
            nearest = hit.Distance;
            HomingMissileUtils::SetTarget(target, hit.Entity, hit.Position);
        }
    }

    void Follow(Entity missile, const HomingMissileImmutableData& settings,
                const HomingMissileTargetData& target, float time) {
        QuarTransformAspect place(Entities(), missile);
        const auto& [heightScale, heightDistance, heightCurve] = settings.HeightAddParams;
        glm::vec3 way = *target.LastTargetPosition - place.WorldPosition();
        // At 15 metres of a MaxDistance of 60 this is 0.25 and the curve is read at 0.75; at 60
        // and beyond it is read at 0.
        float farness = Math::Clamp01(glm::length(MathUtils::OnGround(way)) / heightDistance);
        way.y += heightScale * heightCurve.Evaluate(1 - farness);
        glm::vec3 goal = MathUtils::Normalize(way) * settings.MovementSpeed;

        const auto& [lastFactor, degradationTime] = settings.AccelerationDegradationParams;
        // Halfway through the degradation time, a last factor of 0.5 gives 0.75 of the
        // acceleration; after it the factor stays at 0.5.
        float step = DeltaTime() * glm::mix(1.0f, lastFactor, Math::Clamp01(time / degradationTime));
        glm::vec3 velocity = Entities().Get<PhysicsVelocity>(missile).Linear;
        // A missile on its way to a mere last position keeps its vertical velocity.
        if (target.HasTarget)
            velocity.y = Math::MoveTowards(velocity.y, goal.y, step * settings.AccelerationY);
        glm::vec2 level = MathUtils::MoveTowards(MathUtils::OnGround(velocity), MathUtils::OnGround(goal),
                                                 step * settings.AccelerationXZ);
        // The second component of the level vector is z.
        velocity = {level.x, velocity.y, level.y};
        Entities().Get<PhysicsVelocity>(missile) = {velocity, {}};

        glm::quat ahead = Math::LookRotation(velocity);
        float angle = Math::Angle(place.WorldRotation(), ahead);
        // At 90 degrees a second and a step of 0.02 seconds, 1.8 degrees are allowed, a tenth of
        // an angle of 18. From 1 on, the rotation is set to the goal exactly, which also covers an
        // angle of 0.
        float turn = angle > 0 ? Math::Min(settings.RotationSpeed * DeltaTime() / angle, 1) : 1;
        place.SetWorldRotation(turn < 1 ? Math::SlerpUnclamped(place.WorldRotation(), ahead, turn) : ahead);
    }
};
REGISTER_SYSTEM(HomingMissileSystem);

} // namespace Quarvel::Gameplay::Core::Logic
