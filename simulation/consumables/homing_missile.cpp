/*
 * Homing missiles from their authored values to their flight. The authoring bakes the settings
 * into a container that perks scale, and the initialization system hands them over to the missiles
 * of an ability. HomingMissilesAbilitySystem finds a target, prepares the missiles of a volley
 * with target, timer and an optional delay, and launches them. From then on HomingMissileSystem
 * steers whatever carries those components: it checks the target, looks for another if allowed,
 * and bends the velocity towards the last known position.
 */
#include "simulation/consumables/homing_missile.h"

#include "engine/physics/body.h"
#include "foundation/characters/weapon.h"
#include "foundation/contracts/team_helper.h"
#include "simulation/abilities/ability_timers.h"
#include "simulation/abilities/consumables.h"
#include "simulation/abilities/linking.h"
#include "simulation/abilities/volley_schedule.h"
#include "simulation/basics/gameplay_tags.h"
#include "simulation/basics/math_utils.h"
#include "simulation/basics/ownership.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/basics/teams.h"
#include "simulation/combat/aim_target.h"
#include "simulation/combat/health.h"
#include "simulation/framework/baked_authoring.h"
#include "simulation/framework/perks.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/movement/turn_to_ball.h"
#include "simulation/physics/collision_filter_preset.h"
#include "simulation/shared/ability_data.h"
#include "simulation/shared/consumable_data.h"
#include "simulation/shared/detection_trigger_data.h"
#include "simulation/shared/hero_data.h"
#include "simulation/shared/hero_tags.h"

namespace Quarvel::Gameplay::Core::Logic {

// Authored in three groups, baked into one flat HomingMissileImmutableData. The height curve is
// sampled in the baking, so the flight does not read the Engine::Curve.
class HomingMissileContainerAuthoring : public BakedAuthoring {
    struct MovementSettings {
        float MaxMovementSpeed = 0;
        float RotationSpeed = 0;
        float AccelerationXZ = 0;
        float AccelerationY = 0;
        // The factor on both accelerations once AccelerationDegradationTime has passed; at the
        // start the factor is 1.
        float AccelerationMaxDegradationMultiplier = 0;
        float AccelerationDegradationTime = 0;
        FIELDS(MovementSettings, MaxMovementSpeed, RotationSpeed, AccelerationXZ, AccelerationY,
               AccelerationMaxDegradationMultiplier, AccelerationDegradationTime);
    };
    struct HeightAddSettings {
        float Scale = 0;
        float MaxDistance = 0;
        Engine::Curve Curve;
        FIELDS(HeightAddSettings, Scale, MaxDistance, Curve);
    };
    struct RetargetingSettings {
        bool CanRetarget = false;
        float NewTargetSeekRadius = 0;
        Ref<CollisionFilterPreset> TargetsCollisionFilterPreset;
        FIELDS(RetargetingSettings, CanRetarget, NewTargetSeekRadius, TargetsCollisionFilterPreset);
    };
    MovementSettings _movementSettings;
    HeightAddSettings _heightAddParams;
    RetargetingSettings _retargetingSettings;

    void AddComponents(Baker& baker) override {
        const MovementSettings& movement = _movementSettings;
        HomingMissileImmutableData missile{
            .AccelerationXZ = movement.AccelerationXZ,
            .AccelerationY = movement.AccelerationY,
            .MovementSpeed = movement.MaxMovementSpeed,
            .RotationSpeed = movement.RotationSpeed,
            .TargetsCollisionFilter = CollisionFilterUtils::ToCollisionFilterOrZero({}),
            .HeightAddParams = {_heightAddParams.Scale, _heightAddParams.MaxDistance,
                                SampledAnimationCurve(_heightAddParams.Curve)},
            .AccelerationDegradationParams = {movement.AccelerationMaxDegradationMultiplier,
                                              movement.AccelerationDegradationTime}};
        // Unless retargeting is on, the radius stays 0 and the filter stays the one made from an
        // empty preset, whatever was authored for them.
        if (const auto& [canRetarget, radius, filter] = _retargetingSettings; canRetarget) {
            missile.CanRetarget = true;
            missile.NewTargetSeekRadius = radius;
            missile.TargetsCollisionFilter = CollisionFilterUtils::ToCollisionFilterOrZero(filter);
        }
        // Baked inside a container, which HomingMissileSystem does not query: it asks for the bare
        // HomingMissileImmutableData. The values get to the missiles through HandOver in the
        // initialization system.
        baker.Add(ComponentDataContainer<HomingMissileImmutableData>{missile});
    }

    FIELDS(HomingMissileContainerAuthoring, _movementSettings, _heightAddParams, _retargetingSettings);
};
REGISTER_CONTENT(HomingMissileContainerAuthoring);

using HomingMissileContainer = ComponentDataContainer<HomingMissileImmutableData>;
// Perks change the container's copy of a value. The height and retargeting settings have no perk
// here.
PERK_SCALES(HomingMissileRotationSpeed, HomingMissileContainer, Data.RotationSpeed);
PERK_SCALES(HomingMissileMovementSpeed, HomingMissileContainer, Data.MovementSpeed);
PERK_SCALES(HomingMissileAccelerationXZ, HomingMissileContainer, Data.AccelerationXZ);
PERK_SCALES(HomingMissileAccelerationY, HomingMissileContainer, Data.AccelerationY);
PERK_SCALES(HomingMissileDegradationMultiplier, HomingMissileContainer,
            Data.AccelerationDegradationParams.MaxDegradationMult);
PERK_SCALES(HomingMissileDegradationTime, HomingMissileContainer, Data.AccelerationDegradationParams.Time);

// HasTarget becomes true even for the null entity; it is KeepTarget that finds out in the next
// step whether the target is any good. The old position is dropped first, so a target without a
// transform leaves no position and the missile is not steered to where an earlier one stood.
void HomingMissileUtils::SetTarget(const EntityManager& entities, HomingMissileTargetData& missile,
                                   Entity target) {
    missile = {true, target, {}};
    if (auto place = QuarTransformAspect::Find(entities, target))
        missile.LastTargetPosition = place->WorldPosition();
}

// For a caller that already knows a position, such as the hit point of an overlap query.
// KeepTarget replaces it with the entity's own position in a later step.
void HomingMissileUtils::SetTarget(HomingMissileTargetData& missile, Entity target,
                                   const glm::vec3& position) {
    missile = {true, target, position};
}

// LastTargetPosition is kept on purpose: OnUpdate calls Follow whenever there is a position, with
// or without a target.
void HomingMissileUtils::ResetTarget(HomingMissileTargetData& missile) {
    missile.HasTarget = false;
    missile.TargetEntity = {};
}

/// Missiles that steer towards their target. Without one they look for another, and else fly on to where the
/// last one was.
class HomingMissileSystem : public QuarvelSystemBase {
    // The first loop activates missiles whose delay is over, the second steers. Both leave out
    // missiles that still have DelayedActivationData, so a delayed missile keeps its launch
    // velocity as far as this system is concerned.
    void OnUpdate() override {
        for (auto [missile, triggers, state] :
             Entities()
                 .Each<Buffer<ConsumableStateTrigger>, ConsumableDynamicData,
                       With<HomingMissileImmutableData>, Without<DelayedActivationData>>()) {
            // The change of state makes this happen once: in the next step the missile is Active
            // and gets no second trigger.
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
            // Delayed missiles do not get here, so the loss of acceleration is counted from the
            // start of homing and not from the launch.
            timer.Timer += DeltaTime();
            // The order matters. KeepTarget may drop the target, SeekTarget may then find another
            // in the same step, and Follow uses whatever position results. A missile that has lost
            // its target and found none heads for the last position.
            if (target.HasTarget) KeepTarget(target);
            if (!target.HasTarget && settings.CanRetarget) SeekTarget(missile, settings, target);
            if (target.LastTargetPosition) Follow(missile, settings, target, timer.Timer);
        }
    }

    // Ends in one of three ways: the target is fine and its position is refreshed, another body
    // takes its place, or the target is reset.
    void KeepTarget(HomingMissileTargetData& target) {
        Entity entity = target.TargetEntity;
        bool isAlive = HpDataUtils::IsAlive(Entities(), entity);
        if (isAlive && !Entities().Has<AimIgnoreTag>(entity) && !Entities().IsDisabled(entity)) {
            target.LastTargetPosition = PositionOf(entity);
            return;
        }
        // A dead target is not searched for other bodies. With a new body the position stays that
        // of the old one for this step, and the next call reads the new one's.
        target.TargetEntity = isAlive ? FindOtherBody(entity) : Entity();
        if (!target.TargetEntity) HomingMissileUtils::ResetTarget(target);
    }

    /// A hero may lie as a ragdoll, roll as a ball or have sent somebody in his place: the body that he has
    /// now, or the null entity.
    Entity FindOtherBody(Entity target) const {
        // The order decides when several bodies exist: first the hero behind something he
        // controls, then the ball, then the ragdoll, and last the way back from a ragdoll part to
        // its owner. A disabled hero does not end the search.
        if (Entities().Has<HeroControllableEntityTag>(target)) {
            Entity hero =
                DynamicOwnershipUtils::TryGetEntityWithComponentOnAnyMasterEntity<HeroImmutableData>(
                    Entities(), target);
            if (IsEntityEnabled(hero)) return hero;
        }
        if (auto* abilities = Entities().Find<CharacterAbilitiesCollectionData>(target)) {
            for (Entity ability : abilities->Abilities) {
                // The ball counts while its ability is activated. Whether the ball entity is
                // enabled is not asked here; KeepTarget checks that in the next step.
                auto* turn = Entities().Find<TurnToBallAbilityDynamicData>(ability);
                if (turn && Entities().Has<AbilityActivatedTag>(ability)) return turn->BallEntity;
            }
        }
        auto* ragdoll = Entities().Find<RagdollEntityData>(target);
        if (ragdoll && IsEntityEnabled(ragdoll->Entity)) {
            auto& parts = Entities().Get<RagdollChildEntityData>(ragdoll->Entity);
            // A part that abilities may target is preferred. Without one the first part is used,
            // which requires that the ragdoll has at least one.
            auto part = std::ranges::find_if(parts, [this](const BodyPartData& part) {
                return Entities().Has<AbilityTargetTag>(part.Entity);
            });
            return (part == parts.end() ? parts.front() : *part).Entity;
        }
        // The reverse case: the missile was following a part of a ragdoll, and the body that owns
        // its health is enabled again.
        auto* part = Entities().Find<RagdollPartData>(target);
        auto* master = part ? Entities().Find<MasterHpData>(part->Root) : nullptr;
        return master && IsEntityEnabled(master->MasterHpEntity) ? master->MasterHpEntity : Entity();
    }

    /// The nearest enemy, or whomever the missile's or its detector's rules allow.
    void SeekTarget(Entity missile, const HomingMissileImmutableData& settings,
                    HomingMissileTargetData& target) {
        // Rules on the missile come before those on its detector. If neither has any, the lambda
        // below accepts enemies.
        auto* rules = Entities().Find<TargetingRulesData>(missile);
        auto* detector = Entities().Find<DetectorEntityData>(missile);
        if (!rules && detector) rules = Entities().Find<TargetingRulesData>(detector->Entity);
        Team team = TeamUtils::GetTeam(Entities(), missile);
        auto isTarget = [&](Entity entity) {
            // Something without TeamData is no target, even if the rules would allow everybody.
            auto* other = Entities().Find<TeamData>(entity);
            if (!other || !HpDataUtils::IsAlive(Entities(), entity)) return false;
            return rules ? TeamTargetingUtils::ShouldTarget(*rules, team, other->Team)
                         : TeamHelper::IsEnemy(team, other->Team);
        };
        float nearest = std::numeric_limits<float>::infinity();
        for (const DistanceHit& hit : Physics().OverlapSphere(
                 PositionOf(missile), settings.NewTargetSeekRadius, settings.TargetsCollisionFilter)) {
            // Hits need not come sorted. With valid ones at 8, 5 and 6 metres the first is taken,
            // the second replaces it and the third is skipped; of two at the same distance the
            // earlier stays. The cheap comparison comes first and saves the lookups in isTarget.
            // If nothing passes, the target and its last position remain as they were.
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
        // Level distance as a share of MaxDistance, capped at 1. With a MaxDistance of 20 and a
        // target 5 metres away it is 0.25, so the curve is read at 0.75: its start belongs to the
        // far end and its end to the target.
        float farness = Math::Clamp01(glm::length(MathUtils::OnGround(way)) / heightDistance);
        way.y += heightScale * heightCurve.Evaluate(1 - farness);
        // The added height bends the direction but not the speed, since the way is normalised
        // after it has been added.
        glm::vec3 goal = MathUtils::Normalize(way) * settings.MovementSpeed;

        const auto& [lastFactor, degradationTime] = settings.AccelerationDegradationParams;
        // The acceleration fades with the homing time. With a last factor of 0.2 and a degradation
        // time of 4 seconds, the factor after 1 second is 0.8; at a step of 0.02 seconds and an
        // acceleration of 50, the velocity may change by 0.02 * 0.8 * 50 = 0.8.
        float step = DeltaTime() * glm::mix(1.0f, lastFactor, Math::Clamp01(time / degradationTime));
        glm::vec3 velocity = Entities().Get<PhysicsVelocity>(missile).Linear;
        // Height is steered only while there is a live target. On the way to a last position the
        // vertical velocity is left as it is, and only the level part is turned.
        if (target.HasTarget)
            velocity.y = Math::MoveTowards(velocity.y, goal.y, step * settings.AccelerationY);
        // Level and vertical velocity have limits of their own, so a missile can be quick to turn
        // and slow to climb, or the reverse.
        glm::vec2 level = MathUtils::MoveTowards(MathUtils::OnGround(velocity), MathUtils::OnGround(goal),
                                                 step * settings.AccelerationXZ);
        // The level vector holds x and z, so its y goes into z.
        velocity = {level.x, velocity.y, level.y};
        // The spin is cleared, as the rotation is set by hand below and a spin from a collision
        // would work against it.
        Entities().Get<PhysicsVelocity>(missile) = {velocity, {}};

        glm::quat ahead = Math::LookRotation(velocity);
        float angle = Math::Angle(place.WorldRotation(), ahead);
        // The share of the remaining angle that this step may cover. At 180 degrees a second and a
        // step of 0.02 seconds that is 3.6 degrees, or 0.1 of an angle of 36. An angle of 0 would
        // divide by zero and counts as done.
        float turn = angle > 0 ? Math::Min(settings.RotationSpeed * DeltaTime() / angle, 1) : 1;
        place.SetWorldRotation(turn < 1 ? Math::SlerpUnclamped(place.WorldRotation(), ahead, turn) : ahead);
    }
};
REGISTER_SYSTEM(HomingMissileSystem);

// Holds what the ability itself needs. The flight values come from
// HomingMissileContainerAuthoring, which is therefore required beside it.
class HomingMissilesAbilityAuthoring : public AbilityAuthoring, public ITargetedAbility {
    float _abilityActivationRadius = 0;
    float _missileActivationDelay = 0;

    void AddComponents(Baker& baker) override {
        Require<HomingMissileContainerAuthoring>();
        baker.Add(HomingMissilesAbilityData{_abilityActivationRadius, _missileActivationDelay});
    }

    FIELDS(HomingMissilesAbilityAuthoring, _abilityActivationRadius, _missileActivationDelay);
};
REGISTER_CONTENT(HomingMissilesAbilityAuthoring);

/// The missiles of one ability fly through each other.
class HomingMissilesAbilityInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        for (auto [ability, network] :
             Entities().Each<const NetworkData, With<ConsumableEntitiesData, HomingMissilesAbilityTag>>()) {
            for (Entity missile : ConsumablesOf(Entities(), ability)) {
                // The missiles of an ability share one negative group, taken from its network id:
                // id 7 gives -7. Missiles of an ability with another id get another group. A
                // missile without a collider is passed over.
                if (auto* collider = Entities().Find<PhysicsCollider>(missile))
                    collider->Filter.GroupIndex = -network.Id;
            }
            HandOver<HomingMissileImmutableData>(Entities(), ability);
        }
    }
};
REGISTER_SYSTEM(HomingMissilesAbilityInitializationSystem);

// Launches volleys at the nearest target. The first loop starts a volley and locks its target, the
// second prepares the missiles that follow later with that same target.
class HomingMissilesAbilitySystem : public ScheduledVolleySystemBase {
    void OnUpdate() override {
        // Collected once per step and shared by the abilities, so FindTarget only has to filter by
        // owner and distance.
        _potentialTargets =
            Entities().Each<With<HpData, AimTargetData, AbilityTargetTag>, Without<AimIgnoreTag>>().ToList();
        for (auto [ability, settings, owner, restriction] :
             Entities()
                 .Each<const HomingMissilesAbilityData, const OwnerCharacterImmutableData,
                       AbilityUsageRestrictionData,
                       With<ActiveAbilityData, HomingMissilesAbilityTag, MissileLaunchImmutableData,
                            ConsumableEntitiesData>>()) {
            // Looked for even if nobody uses the ability, because NoValidTargets has to be up to
            // date. It must be written before IsRestricted reads the restriction below.
            Entity target = FindTarget(owner.Entity, settings.AbilityActivationRadius);
            restriction.NoValidTargets = !target;
            if (!Entities().Has<AbilityUseRequest>(ability) ||
                AbilityUsageRestrictionUtils::IsRestricted(restriction))
                continue;
            // The lock is added only if a volley has started. Without it the second loop would not
            // pick up the ability and its later missiles.
            if (StartVolley(ability, [&](Entity missile) { Prepare(missile, settings, target); }))
                CreateCommandBuffer().Add(ability, TargetLockData{target});
        }
        // The target is not chosen anew: a later missile goes after the locked one even if
        // somebody else is nearer by now.
        for (auto [ability, settings, lock] :
             Entities()
                 .Each<const HomingMissilesAbilityData, const TargetLockData,
                       With<MissileDelayedLaunchData, HomingMissilesAbilityTag>>())
            ContinueVolley(ability, [&](Entity missile) { Prepare(missile, settings, lock.Target); });
    }

    /// The nearest enemy within the radius, or what belongs to nobody, such as a lesson's target.
    Entity FindTarget(Entity owner, float radius) const {
        Team team = TeamUtils::GetTeam(Entities(), owner);
        glm::vec3 position = PositionOf(owner);
        Entity nearest;
        for (Entity target : _potentialTargets) {
            // Rejects allies instead of asking for enemies, which is what lets targets without a
            // side through.
            if (!IsEntityEnabled(target) || !HpDataUtils::IsAlive(Entities(), target) ||
                TeamHelper::IsAlly(team, TeamUtils::GetTeam(Entities(), target)))
                continue;
            float distance = glm::distance(position, PositionOf(target));
            // The radius shrinks to the best distance so far. From 30, targets at 25, 28 and 12
            // metres leave 25, then 25, then 12. One exactly at the radius is not found.
            if (distance >= radius) continue;
            nearest = target;
            radius = distance;
        }
        return nearest;
    }

    void Prepare(Entity missile, const HomingMissilesAbilityData& settings, Entity target) {
        // Switched off while it is made ready; the Launch trigger at the end follows once target,
        // timer and state are set.
        SetEntityEnabled(missile, false);
        CommandBuffer& commands = CreateCommandBuffer();
        commands.Add<HomingMissileActiveTimerData>(missile);
        HomingMissileTargetData targetData;
        HomingMissileUtils::SetTarget(Entities(), targetData, target);
        commands.Add(missile, targetData);
        // Without a delay neither the component nor the waiting state is set, and homing can begin
        // straight away. With one, HomingMissileSystem finds the waiting state after
        // DelayedActivationData is gone and activates the missile.
        if (settings.MissileActivationDelay > 0) {
            commands.Add(missile, DelayedActivationData{settings.MissileActivationDelay});
            ConsumableUtils::TrySetConsumableState(Entities(), missile,
                                                   EConsumableState::WaitingForActivation);
        }
        ConsumableUtils::TrySetConsumableTrigger(Entities(), missile, EConsumableTrigger::Launch);
    }

    std::vector<Entity> _potentialTargets; ///< of this step
};
REGISTER_SYSTEM(HomingMissilesAbilitySystem);

} // namespace Quarvel::Gameplay::Core::Logic
