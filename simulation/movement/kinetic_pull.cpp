/*
 * Pulls a hero through the air to an object and, when he arrives, throws that object away, with an
 * explosion if the ability has one. A use copies the aimed target from
 * KineticSaturationDynamicData into KineticPullDynamicData, so aiming elsewhere does not redirect
 * a pull under way. Each update measures what is left of the way and then throws and ends,
 * cancels, or sets the hero's velocity for one more step. Both ways of ending pass through
 * SetAbilityInactive, which takes back the forced ungrounding that Use switched on, so the two
 * must stay paired. The output system shows the same state, or the aimed object while no pull is
 * active.
 */
#include "simulation/movement/kinetic_pull.h"

#include "foundation/characters/weapon.h"
#include "simulation/abilities/bot_judgement.h"
#include "simulation/abilities/telekinesis_data.h"
#include "simulation/abilities/used_ability_system.h"
#include "simulation/basics/collider_utils.h"
#include "simulation/basics/controls.h"
#include "simulation/basics/math_utils.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/basics/teams.h"
#include "simulation/combat/affection.h"
#include "simulation/combat/aim_data.h"
#include "simulation/combat/body_state.h"
#include "simulation/combat/soaring.h"
#include "simulation/framework/baked_authoring.h"
#include "simulation/framework/output_system.h"
#include "simulation/framework/perks.h"
#include "simulation/hazards/explosions.h"
#include "simulation/heroes/character_movement.h"
#include "simulation/movement/kinetic_saturation.h"
#include "simulation/physics/forces.h"

namespace Quarvel::Gameplay::Core::Logic {

class KineticPullAbilityAuthoring : public AbilityAuthoring, public ITargetedAbility {
    KineticPullImmutableData _data;
    Curve _forceCurve;
    float _throwAngle = 30; ///< degrees, 0 to 89
    Curve _throwVelocityFromMassCurve;
    AnimationParameterSettings _endAbilitySettings;
    AnimationParameterSettings _cancelAbilitySettings;

    void AddComponents(Baker& baker) override {
        using AnimationParameterSettingsHelper::ToAnimationData;
        KineticPullImmutableData data = _data;
        // Use subtracts this from the pull duration to get MinimumTime. A longer minimum would
        // make that negative, and the check for a stalled hero could not fire while time remains.
        data.MinimumDuration = std::min(data.MinimumDuration, data.PullDuration);
        // Radians, because GetThrowDirection passes the angle to std::tan.
        data.TrowAngle = _throwAngle * Math::DegreesToRadians;
        data.ForceCurve = SampledAnimationCurve(_forceCurve);
        data.MassToVelocityCurve = SampledAnimationCurve(_throwVelocityFromMassCurve);
        data.EndAbilityAnimation = ToAnimationData(_endAbilitySettings);
        data.CancelAbilityAnimation = ToAnimationData(_cancelAbilitySettings);
        baker.Add(data);
        baker.Add<KineticPullDynamicData>();
        baker.Add<KineticSaturationDynamicData>();
        baker.AddBuffer<TargetWithDistance>();
        // The object may be flying itself, and who has let go of it flies on.
        constexpr float FlightAfterwards = 1; // seconds
        // The reach is the top speed times the whole time in the air: 20 m/s with a pull of 2 s
        // gives 20 * (2 + 1) = 60 m.
        AddJudgement(baker, {.IsWorthUsing = [](const AbilityOccasion&) { return true; },
                             .Reach = _data.MaxPullVelocity * (_data.PullDuration + FlightAfterwards),
                             .Rank = 0});
    }

    FIELDS(KineticPullAbilityAuthoring, FIELD_AS(_data.ControlsForce, "_controlsForce"),
           FIELD_AS(_data.PullForce, "_pullForce"), FIELD_AS(_data.StopDistance, "_stopDistance"),
           FIELD_AS(_data.PullDuration, "_pullDuration"),
           FIELD_AS(_data.MinimumDuration, "_minimumPullDuration"),
           FIELD_AS(_data.MaxPullVelocity, "_maxPullVelocity"),
           FIELD_AS(_data.BlockMovement, "_blockMovement"), FIELD_AS(_data.IgnoreGravity, "_ignoreGravity"),
           _forceCurve, FIELD_AS(_data.ApplyForceCurveToVelocity, "_applyForceCurveToVelocity"),
           FIELD_AS(_data.RatioMode, "_ratioMode"), FIELD_AS(_data.ThrowMode, "_throwMode"),
           FIELD_AS(_data.ThrowVelocity, "_throwVelocity"),
           FIELD_AS(_data.AngularVelocityLimit, "_angularVelocityLimit"),
           FIELD_AS(_data.ThrowPointRatio, "_throwPointPositionRatio"),
           FIELD_AS(_data.ThrowForce, "_throwForce"), _throwAngle, _throwVelocityFromMassCurve,
           _endAbilitySettings, _cancelAbilitySettings);
};
REGISTER_CONTENT(KineticPullAbilityAuthoring);

PERK_SCALES(KineticPullDuration, KineticPullImmutableData, PullDuration);
// Scales a separate multiplier, not the throw velocity. In ThrowMode::Force it raises only the
// speed limit, while the impulse stays the same.
PERK_SCALES(KineticPullThrowPower, KineticPullImmutableData, ThrowVelocityPerkMultiplier);
PERK_SCALES(KineticPullMaxVelocity, KineticPullImmutableData, MaxPullVelocity);
PERK_SCALES(KineticPullForce, KineticPullImmutableData, PullForce);

/// Pulls a hero to the object that was selected in the last step, and throws it away when he is there.
class KineticPullAbilitySystem : public UsedAbilitySystem<KineticPullImmutableData, KineticPullDynamicData,
                                                          KineticSaturationDynamicData> {
    // Use reads the target's position and collider without looking again, so a target that is not
    // enabled has to be turned down here.
    bool CanUse(Entity ability, Entity, EAbilityUsagePhase phase) override {
        Entity target = Entities().Get<KineticSaturationDynamicData>(ability).TargetEntity;
        return phase == EAbilityUsagePhase::None && IsEntityEnabled(target);
    }

    void Use(Entity ability, Entity hero) override {
        auto& settings = Entities().Get<KineticPullImmutableData>(ability);
        // IsActive must be tested before the state is overwritten below, which sets it to true;
        // tested afterwards, even a first use would not force the hero off the ground.
        auto& state = Entities().Get<KineticPullDynamicData>(ability);
        // Used again on the way, it begins anew, but still ends only once.
        if (!state.IsActive) SoaringUtils::SetForceUngrounded(Entities().Get<SoaringDynamicData>(hero), true);

        Entity target = Entities().Get<KineticSaturationDynamicData>(ability).TargetEntity;
        glm::vec3 way = PositionOf(target) - PositionOf(hero);
        // Half the diagonal of the box plus 1 is the distance from which Pull measures to the
        // surface. A box of 2 x 2 x 1 has a diagonal of 3, so StopLogicDistance becomes 2.5.
        BoundingBox box = Entities().Get<PhysicsCollider>(target).Bounds();
        // MinimumTime is counted like TimeRemain, downwards: with a duration of 2 s and a minimum
        // of 0.5 s it is 1.5, and a stall counts only once less than that remains.
        state = {.TargetEntity = target,
                 .IsActive = true,
                 .TimeRemain = settings.PullDuration,
                 .StartDistance = glm::length(way),
                 .StopLogicDistance = glm::distance(box.Min, box.Max) / 2 + 1,
                 .PrevDistance = glm::length(way),
                 .MinimumTime = settings.PullDuration - settings.MinimumDuration};
        CharacterMovementAspect(Entities(), hero).BlockMovement(DeltaTime());
        // A first push, added to the speed the hero already has, whereas Move replaces it later
        // on. A force curve that starts at 0 gives no push.
        if (auto* velocity = Entities().Find<PhysicsVelocity>(hero)) {
            velocity->Linear +=
                MathUtils::Normalize(way) * settings.MaxPullVelocity * settings.ForceCurve.Evaluate(0);
        }
        CreateCommandBuffer().Add<AbilityActivatedTag>(ability);
    }

    void OnUpdate() override {
        UsedAbilitySystem::OnUpdate();
        // Also those that have left play meanwhile: their heroes must come down.
        for (auto [ability, settings, state, owner] :
             Entities()
                 .Each<const KineticPullImmutableData, KineticPullDynamicData,
                       const OwnerCharacterImmutableData>()) {
            // A use may have ended in an earlier step, and its state stays on the ability, so
            // IsActive alone decides whether there is a hero to move.
            if (state.IsActive) Pull(ability, settings, state, owner.Entity);
        }
    }

    void Pull(Entity ability, const KineticPullImmutableData& settings, KineticPullDynamicData& state,
              Entity hero) {
        // Comes first because the target's position is read right below. Target and hero are
        // checked anew in each step, as either may drop out on the way.
        if (!IsEntityEnabled(state.TargetEntity) || !BodyStateUtils::CanAct(Entities(), hero))
            return Cancel(ability, settings, state, hero);

        glm::vec3 way = PositionOf(state.TargetEntity) - PositionOf(hero);
        // Measured between the two positions while the hero is far off. With a StopLogicDistance
        // of 2.5, a distance of 2.4 is replaced by the gap between the boxes, and that is what
        // StopDistance is held against.
        float distance = glm::length(way);
        // Large objects are reached at their surface.
        if (distance < state.StopLogicDistance) distance = GetGap(hero, state.TargetEntity);
        // Arriving ends the use even if the object can't be thrown; only the end animation and the
        // explosion are left out then.
        if (distance < settings.StopDistance) {
            if (TryThrowObject(ability, settings, state.TargetEntity, hero)) {
                AnimationDataUtils::Apply(Entities(), settings.EndAbilityAnimation, hero);
                TriggerExplosion(ability, hero, PositionOf(state.TargetEntity));
            }
            return SetAbilityInactive(ability, state, hero);
        }
        // No nearer than in the last step counts as stalled, even at the same distance. Right
        // after a use the distance may still equal PrevDistance; the strict comparison with
        // TimeRemain spares that first step even with a minimum duration of 0.
        bool isStalled = distance >= state.PrevDistance && state.MinimumTime > state.TimeRemain;
        if (isStalled) return Cancel(ability, settings, state, hero);

        // Has to be stored before GetProgress, which reads it, and after the check for a stall,
        // which needs the old value.
        state.PrevDistance = distance;
        // Asked for three steps at a time and renewed in each, so that control does not flicker
        // back between two updates.
        if (settings.BlockMovement) CharacterMovementAspect(Entities(), hero).BlockMovement(3 * DeltaTime());
        Move(settings, GetProgress(settings, state), MathUtils::Normalize(way), hero);
        state.TimeRemain -= DeltaTime();
        // The last step still moves the hero before the pull is cancelled. The negated test also
        // ends a pull whose time is not a number, which would otherwise go on without end.
        if (!(state.TimeRemain > 0)) Cancel(ability, settings, state, hero);
    }

    /// Between the boxes around the two.
    float GetGap(Entity hero, Entity target) const {
        // First the point of the target's box nearest to the hero, then the point of the hero's
        // box nearest to that one.
        glm::vec3 there = ColliderUtils::GetClosestPointOnColliderAABB(Entities(), target, PositionOf(hero));
        return glm::distance(there, ColliderUtils::GetClosestPointOnColliderAABB(Entities(), hero, there));
    }

    /// Not a number counts as the beginning.
    static float GetProgress(const KineticPullImmutableData& settings, const KineticPullDynamicData& state) {
        // With 0.5 s of 2 s left the time gives 0.75, and with 6 m of 10 m left the distance gives
        // 0.4; MaxTimeOrDistance takes 0.75, so the curve moves on even when the hero is held up.
        // A hero farther away than at the start counts as 0.
        float time = 1 - Math::Clamp01(state.TimeRemain / settings.PullDuration);
        float distance = 1 - Math::Clamp01(state.PrevDistance / state.StartDistance);
        switch (settings.RatioMode) {
        case RatioMode::Time:
            return time;
        case RatioMode::Distance:
            return distance;
        case RatioMode::MaxTimeOrDistance:
            return std::max(time, distance);
        }
        // Reached only with a value outside the enumeration, which then reads the end of the
        // curve.
        return 1;
    }

    /// Nothing changes for a hero who is fast enough.
    void Move(const KineticPullImmutableData& settings, float progress, const glm::vec3& direction,
              Entity hero) {
        glm::vec3& velocity = Entities().Get<PhysicsVelocity>(hero).Linear;
        float inverseMass = Entities().Get<PhysicsMass>(hero).InverseMass;
        // Only the speed along the pull is compared with the limit; a hero flying fast sideways is
        // still pulled.
        float speed = glm::dot(velocity, direction);
        auto* movement = Entities().Find<CharacterMovementImmutableData>(hero);
        // Shifts the comparison with the limit and nothing else; the velocity set below is not
        // corrected for gravity. For a level pull direction.y is 0 and so is this share.
        if (settings.IgnoreGravity && movement)
            speed += movement->GravityPower * DeltaTime() * inverseMass * direction.y;
        // Also leaves when the speed is not a number, so that it is not carried any further here.
        if (!(speed < settings.MaxPullVelocity) || inverseMass == 0) return;

        // The sum is held to PullForce, so steering bends the way without adding strength. A pull
        // of 400 with 300 sideways sums to 500 and is cut to 320 ahead and 240 sideways.
        glm::vec3 force = MathUtils::ClampMagnitude(
            GetSteering(hero) * settings.ControlsForce + direction * settings.PullForce, settings.PullForce);
        // The speed this force gives in one step from rest. It is set below, not added, so the
        // hero's former velocity, sideways and falling included, is dropped in each step.
        glm::vec3 goal = force * DeltaTime() * inverseMass;
        float share = settings.ForceCurve.Evaluate(progress);
        // The curve scales either the limit or the velocity itself. For a goal of 30, a maximum of
        // 20 and a share of 0.5, the first way gives 10 and the second 15.
        velocity = settings.ApplyForceCurveToVelocity
                       ? MathUtils::ClampMagnitude(goal, settings.MaxPullVelocity * share)
                       : MathUtils::ClampMagnitude(goal * share, settings.MaxPullVelocity);
    }

    /// The player can only steer sideways.
    glm::vec3 GetSteering(Entity hero) const {
        auto* controls = Entities().Find<ControlledHeroData>(hero);
        if (!controls) return glm::vec3(0);
        // A copy, so that clearing one axis does not touch the input that the hero's other code
        // reads.
        InputCommandData input = controls->InputData;
        input.Movement.y = 0;
        return InputCommandUtils::GetInputDirection(input);
    }

    /// False for what can't be thrown.
    bool TryThrowObject(Entity ability, const KineticPullImmutableData& settings, Entity target,
                        Entity hero) {
        auto* velocity = Entities().Find<PhysicsVelocity>(target);
        auto* mass = Entities().Find<PhysicsMass>(target);
        // A ThrowVelocity of 0 or less turns throwing off in all modes, even where the speed comes
        // from elsewhere. The inverse mass is divided by further down and must not be 0.
        if (settings.ThrowVelocity <= 0 || !velocity || !mass || mass->InverseMass == 0) return false;
        AffectionUtils::TryRefreshAffectionData(Entities(), hero, ability, target, World().Time.ElapsedTime);

        LocalTransform place = QuarTransformAspect(Entities(), target).WorldTransform();
        glm::vec3 center = place.Position + place.Rotation * mass->CenterOfMass;
        glm::vec3 side = ColliderUtils::GetClosestPointOnColliderAABB(Entities(), target, PositionOf(hero));
        glm::vec3 impulse =
            GetThrowDirection(settings, place.Position - PositionOf(hero)) *
            GetThrowImpulse(settings, 1 / mass->InverseMass) *
            PhysicsForceUtils::CollectForceMultipliers(Entities(), target, ImpactSource::None);
        // Collected apart from the object's own velocity, so that the limits below apply to what
        // this throw adds and not to the speed it already had.
        PhysicsVelocity change;
        // A ratio of 0 pushes at the center of mass and gives no spin; 1 pushes at the point of
        // the box nearest to the hero, which can turn the object.
        PhysicsForceUtils::AddImpulse(change, *mass, place, impulse,
                                      glm::mix(center, side, settings.ThrowPointRatio));
        // A fixed impulse makes light objects very fast: 500 on a mass of 2 would give 250 m/s.
        // The other modes start from a speed and need no such limit.
        if (settings.ThrowMode == ThrowMode::Force) {
            change.Linear = MathUtils::ClampMagnitude(
                change.Linear, settings.ThrowVelocity * settings.ThrowVelocityPerkMultiplier);
        }
        velocity->Linear += change.Linear;
        velocity->Angular += MathUtils::ClampMagnitude(change.Angular, settings.AngularVelocityLimit);
        return true;
    }

    static glm::vec3 GetThrowDirection(const KineticPullImmutableData& settings, const glm::vec3& way) {
        // The difference in height is dropped, so an object below the hero is not thrown into the
        // ground. At 45 degrees the rise is 1, which gives equal parts ahead and up; a rise that
        // is not finite leaves the throw level.
        glm::vec3 ahead = MathUtils::Normalize(MathUtils::Flat(way));
        float rise = std::tan(settings.TrowAngle);
        return MathUtils::Normalize(ahead + Math::Up * (std::isfinite(rise) ? rise : 0));
    }

    static float GetThrowImpulse(const KineticPullImmutableData& settings, float mass) {
        switch (settings.ThrowMode) {
        case ThrowMode::Velocity:
            // Multiplied by the mass because the impulse is divided by it again: a velocity of 10
            // and a mass of 5 give an impulse of 50, and so 10 m/s for an object of whatever mass.
            return settings.ThrowVelocity * settings.ThrowVelocityPerkMultiplier * mass;
        case ThrowMode::Force:
            return settings.ThrowForce;
        case ThrowMode::VelocityFromMass:
            return settings.MassToVelocityCurve.Evaluate(mass) * mass * settings.ThrowVelocityPerkMultiplier;
        }
        // A mode outside the enumeration is an error here, unlike in GetProgress, which falls back
        // to a value.
        throw std::out_of_range("there is no such way to throw");
    }

    void TriggerExplosion(Entity ability, Entity hero, const glm::vec3& position) {
        auto* explosion = Entities().Find<ExplosionEntityData>(ability);
        auto* strength = Entities().Find<ExplosionFromCharacterData>(ability);
        // The explosion is optional and needs both components. Team and strength are set before it
        // is activated, so that it goes off as the hero's own.
        if (!explosion || !strength) return;
        TeamUtils::SetTeam(Entities(), explosion->Entity, TeamUtils::GetTeam(Entities(), hero));
        ExplosionUtils::SetupExplosion(Entities(), hero, explosion->Entity, *strength);
        ExplosionUtils::TryActivate(Entities(), explosion->Entity, position);
    }

    void Cancel(Entity ability, const KineticPullImmutableData& settings, KineticPullDynamicData& state,
                Entity hero) {
        AnimationDataUtils::Apply(Entities(), settings.CancelAbilityAnimation, hero);
        SetAbilityInactive(ability, state, hero);
    }

    void SetAbilityInactive(Entity ability, KineticPullDynamicData& state, Entity hero) {
        // Clears the state by which OnUpdate picks the pulls to go on with, so ending happens once
        // per pull. Callers must not move the hero afterwards in the same step.
        state.IsActive = false;
        state.TargetEntity = {};
        SoaringUtils::SetForceUngrounded(Entities().Get<SoaringDynamicData>(hero), false);
        EndUse(ability);
    }
};
REGISTER_SYSTEM(KineticPullAbilitySystem);

/// The object that the hero is pulled to, or could be.
class KineticSaturationTargetOutputSystem : public OutputSystem {
    void OnUpdate() override {
        for (auto [ability, aim, pull, owner] :
             Entities()
                 .Each<const KineticSaturationDynamicData, const KineticPullDynamicData,
                       const OwnerCharacterImmutableData, With<NetworkData, ActiveAbilityData>>()) {
            if (!pull.IsActive && IsLifting(owner.Entity)) continue; // which shows in the same output
            Entity target = pull.IsActive ? pull.TargetEntity : aim.TargetEntity;
            // A hero who can't act is shown without a target, while IsActivated goes on telling
            // the state of the pull.
            if (!BodyStateUtils::CanAct(Entities(), owner.Entity)) target = {};
            auto& output = Output<ITelekinesisOutputComponent>(owner.Entity);
            output.Set<"IsActivated">(pull.IsActive);
            output.Set<"TargetNetworkId">(NetworkDataUtils::TryGetNetworkId(Entities(), target));
        }
    }

    bool IsLifting(Entity hero) {
        // Only abilities that are activated count, so merely having telekinesis does not hold back
        // this output.
        for (auto [ability, owner] : Entities()
                                         .Each<const OwnerCharacterImmutableData,
                                               With<TelekinesisDynamicData, AbilityActivatedTag>>()) {
            if (owner.Entity == hero) return true;
        }
        return false;
    }
};
REGISTER_SYSTEM(KineticSaturationTargetOutputSystem);

} // namespace Quarvel::Gameplay::Core::Logic
