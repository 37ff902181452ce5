/*
 * Lets a hero grab a loose object, carry it before him and throw it. Until the first use, the
 * selection systems keep the best object in TelekinesisDynamicData; the use grabs it, and
 * AbilityActivatedTag then switches the ability from choosing to carrying. While that tag is on,
 * one system pulls and turns the object each step and another drops it when the hold is broken;
 * the next use throws it. Each ending goes through StopAbilityUsage, which clears the object and
 * starts the cooldown. The target buffer is shared: it lists objects before a use and heroes
 * during one.
 */
#include "simulation/movement/telekinesis.h"

#include "simulation/abilities/ability_system_base.h"
#include "simulation/abilities/ability_utils.h"
#include "simulation/abilities/target_selection.h"
#include "simulation/basics/collider_utils.h"
#include "simulation/basics/gameplay_tags.h"
#include "simulation/basics/math_utils.h"
#include "simulation/basics/ownership.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/combat/affection.h"
#include "simulation/combat/body_state.h"
#include "simulation/framework/output_system.h"
#include "simulation/framework/perks.h"
#include "simulation/physics/sticky.h"
#include "simulation/shared/hero_data.h"
#include "simulation/shared/hero_tags.h"

namespace Quarvel::Gameplay::Core::Logic {

REGISTER_CONTENT(TelekinesisAbilityAuthoring);

void TelekinesisAbilityAuthoring::AddComponents(Baker& baker) {
    baker.Add(TelekinesisImmutableData{
        .TargetingRules = GrabConeSettings.TargetingRules,
        .GrabConeParameters = GrabConeSettings.ConeParameters,
        .GrabCollisionFilter = CollisionFilterUtils::ToCollisionFilterOrZero(GrabCollisionFilter),
        .GrabVisibilityFilter =
            CollisionFilterUtils::ToCollisionFilterOrDefault(GrabConeSettings.VisibilityFilterPreset),
        .GrabTargetsSortingMethod = GrabConeSettings.TargetsSortingMethod,
        .CaptureData = CaptureSettings,
        .CarryData = {.VerticalOffset = CarrySettings.VerticalOffset,
                      .SlowingFactorMassCurve = SampledAnimationCurve(CarrySettings.SlowingFactorMassCurve),
                      .GrabForce = CarrySettings.GrabForce,
                      .GrabForceMassMultCurve = SampledAnimationCurve(CarrySettings.GrabForceMassMultCurve),
                      .PullingVelocityLimit = CarrySettings.PullingVelocityLimit,
                      .AngularVelocityMultCurve =
                          SampledAnimationCurve(CarrySettings.AngularVelocityMultCurve),
                      .DisruptionDistance = CarrySettings.DisruptionDistance},
        .ThrowData = ThrowSettings});
    baker.Add<TelekinesisDynamicData>();
    baker.AddBuffer<TargetWithDistance>();
    AddJudgement(baker, {.IsWorthUsing = IsWorthUsing, .UseAgain = UseAgain, .Rank = 5});
}

/// With something in his hands, the hero needs somebody to throw it at.
bool TelekinesisAbilityAuthoring::IsWorthUsing(const AbilityOccasion& now) {
    // An activated ability already holds its object, so only the aim counts. Otherwise an object
    // must have been chosen and the target be in range; the data is there because AddComponents
    // adds it.
    if (now.IsActivated) return IsAimed(now);
    return now.Find<TelekinesisDynamicData>()->TargetEntity && IsInRange(now);
}

PriorityAbilityUseResult TelekinesisAbilityAuthoring::UseAgain(const AbilityOccasion& now) {
    using enum PriorityAbilityUseResult;
    // Health is a share of 1. At 0.15, with a target 12 m away and a range of 10, the answer is
    // Reset, even if a throw would be aimed; at exactly 0.2 it isn't.
    if (now.HealthPercent < 0.2f && now.Target.Distance > now.Range) return Reset;
    return IsWorthUsing(now) ? Use : Wait;
}

PERK_SCALES(TelekinesisGrabConeHeight, TelekinesisImmutableData, GrabConeParameters.Height);
PERK_SCALES(TelekinesisThrowVelocity, TelekinesisImmutableData, ThrowData.ThrowVelocity);

/// What its systems share. An ability that isn't activated only looks for an object; while it is, it holds
/// one.
class TelekinesisAbilitySystemBase : public AbilitySystemBase {
protected:
    /// Where the object's mass has its centre in the world.
    glm::vec3 GetGrabCenter(Entity object) const {
        QuarTransformAspect place(Entities(), object);
        return place.WorldPosition() +
               place.WorldRotation() * Entities().Get<PhysicsMass>(object).CenterOfMass;
    }

    /// The ability lets go of its object, if that still exists, and cools down.
    void StopAbilityUsage(Entity ability, TelekinesisDynamicData& state, AbilityCooldownData& cooldown,
                          float cooldownTime) {
        CommandBuffer& commands = CreateCommandBuffer();
        // The exchange clears the object at once, while the tags go with the buffer. Until that is
        // played back, the ability still matches queries for activated ones, but with a null
        // object.
        commands.Remove<ControlledByTelekinesisTag>(std::exchange(state.TargetEntity, {}));
        StartCooldown(cooldown, cooldownTime);
        commands.Remove<AbilityActivatedTag>(ability);
        // The end is announced in the request: an existing one is rewritten, else a new one is
        // added. TelekinesisUseAbilitySystem skips this phase, so that it isn't taken for another
        // use.
        if (auto* request = Entities().Find<AbilityUseRequest>(ability))
            request->Phase = EAbilityUsagePhase::End;
        else
            commands.Add(ability, AbilityUseRequest{true, EAbilityUsagePhase::End});
    }
};

/// Loose objects, for abilities that hold none.
class TelekinesisSelectionGrabbableSystem : public QuarvelSystemBase {
    // Activated abilities are left out, as they need no new object, and so are those with a
    // request, whose buffer TelekinesisUseTargetSelectionSystem fills with heroes.
    void OnUpdate() override {
        TargetSelectionUtils::Select(
            Entities(),
            Entities()
                .Each<With<Buffer<TargetWithDistance>, OwnerCharacterImmutableData, ActiveAbilityData,
                           TelekinesisImmutableData>,
                      Without<AbilityActivatedTag, AbilityUseRequest>>(),
            TelekinesisUtils::LooseObjects(Entities()),
            {.Filter = FilterOptions::IgnoreDisabledEntities | FilterOptions::CheckLineOfSight |
                       FilterOptions::IgnoreFriendlyControllable | FilterOptions::OnlyMovable,
             .IsGrab = true});
    }
};
REGISTER_SYSTEM(TelekinesisSelectionGrabbableSystem);

/// Heroes, for abilities that are used in this step.
class TelekinesisUseTargetSelectionSystem : public QuarvelSystemBase {
    // Reuses the buffer that held the objects, also on the first use. Grab isn't affected, as it
    // takes its object from the state; Throw, however, reads the buffer and needs this to have run
    // before it.
    void OnUpdate() override {
        TargetSelectionUtils::Select(
            Entities(),
            Entities()
                .Each<With<Buffer<TargetWithDistance>, OwnerCharacterImmutableData, AbilityUseRequest,
                           ActiveAbilityData, TelekinesisImmutableData>>(),
            Entities().Each<With<PhysicsVelocity, HeroImmutableData>, Without<AimIgnoreTag, InvisibleTag>>(),
            {FilterOptions::CheckLineOfSight});
    }
};
REGISTER_SYSTEM(TelekinesisUseTargetSelectionSystem);

/// The best object that can be held is the one that the next use takes. An ability that holds one isn't
/// restricted: its next use throws.
class TelekinesisAbilityGrabbableSelectionSystem : public TelekinesisAbilitySystemBase {
    void OnUpdate() override {
        for (auto [ability, settings, cooldown, found, state, restriction] :
             Entities()
                 .Each<const TelekinesisImmutableData, const AbilityCooldownData,
                       const Buffer<TargetWithDistance>, TelekinesisDynamicData, AbilityUsageRestrictionData,
                       With<ActiveAbilityData>, Without<AbilityActivatedTag, AbilityUseRequest>>()) {
            // Chosen anew in each step, so that an object that has left the list isn't kept.
            // During a cooldown there is no choice, but no restriction for lack of targets either.
            state.TargetEntity = {};
            restriction.NoValidTargets = false;
            if (cooldown.IsActive) continue;
            // GrabCollisionFilter is applied here, to the filter of the object's collider. The
            // first object that passes is taken, so the order of the list decides; one without a
            // collider can't pass.
            auto best = std::find_if(found.begin(), found.end(), [&](const TargetWithDistance& target) {
                auto* collider = Entities().Find<PhysicsCollider>(target.Target);
                return collider && settings.GrabCollisionFilter.Accepts(collider->Filter);
            });
            restriction.NoValidTargets = best == found.end();
            if (restriction.NoValidTargets) continue;
            state.TargetEntity = best->Target;
            state.GrabWorldPoint = GetGrabCenter(best->Target);
        }
    }
};
REGISTER_SYSTEM(TelekinesisAbilityGrabbableSelectionSystem);

/// The first use takes hold of an object, the next one throws it.
class TelekinesisUseAbilitySystem : public TelekinesisAbilitySystemBase {
    void OnUpdate() override {
        for (auto [ability, settings, data, owner, targets, request, cooldown, state] :
             Entities()
                 .Each<const TelekinesisImmutableData, const AbilityImmutableData,
                       const OwnerCharacterImmutableData, const Buffer<TargetWithDistance>, AbilityUseRequest,
                       AbilityCooldownData, TelekinesisDynamicData, With<ActiveAbilityData>>()) {
            // It has let go of an object, which is no new use.
            if (request.Phase == EAbilityUsagePhase::End) continue;
            if (IsAbilityActive(ability)) {
                // The throw comes first, because StopAbilityUsage clears the object that Throw
                // needs.
                Throw(settings.ThrowData, owner.Entity, targets, state);
                Entities().Get<Buffer<AbilityUsageTrigger>>(ability).push_back(
                    {EAbilityUsageTrigger::Triggered});
                StopAbilityUsage(ability, state, cooldown, data.Cooldown);
            } else if (Entities().Exists(state.TargetEntity) &&
                       !Entities().Has<ControlledByTelekinesisTag>(state.TargetEntity)) {
                // The object was chosen earlier and may have been destroyed or taken by another
                // hero since. The checks above catch that, and the request is then left as it is.
                Grab(settings.CaptureData, ability, owner.Entity, state);
                request.Phase = EAbilityUsagePhase::Start;
            }
        }
    }

    /// At the first target; ahead when there is none.
    void Throw(const TelekinesisThrowData& settings, Entity hero, const Buffer<TargetWithDistance>& targets,
               const TelekinesisDynamicData& state) {
        glm::vec3 direction = QuarTransformAspect(Entities(), hero).Forward();
        if (!targets.empty())
            direction = MathUtils::Normalize(PositionOf(targets[0].Target) - state.GrabWorldPoint);
        auto& velocity = Entities().Get<PhysicsVelocity>(state.TargetEntity);
        // The change needed to have the full throw velocity after this step, with the motion so
        // far taken out. From rest to 20 m/s in 0.02 s takes an acceleration of 1000; with a
        // MaxAcceleration of 500, the object leaves at 10 m/s.
        glm::vec3 acceleration = (direction * settings.ThrowVelocity - velocity.Linear) / DeltaTime();
        velocity.Linear += MathUtils::ClampMagnitude(acceleration, settings.MaxAcceleration) * DeltaTime();
        velocity.Angular = glm::vec3(0);
    }

    void Grab(const TelekinesisCaptureData& settings, Entity ability, Entity hero,
              TelekinesisDynamicData& state) {
        Entity object = state.TargetEntity;
        QuarTransformAspect place(Entities(), hero), objectPlace(Entities(), object);
        // ApplyAngularForce measures the hero's turn against this rotation and applies it to that
        // of the object, so both must be from the same moment.
        state.GrabStartOwnerRotation = place.WorldRotation();
        state.GrabStarRotation = objectPlace.WorldRotation();
        state.GrabWorldPoint = GetGrabCenter(object);

        // The hero keeps his distance from the near side of the object.
        glm::vec3 surface =
            GetClosestPointOnBounds(object, place.WorldPosition(), objectPlace.WorldPosition());
        float distance = glm::distance(surface, place.WorldPosition());
        if (distance < settings.MinDesiredDistance)
            distance = settings.MinDesiredDistance;
        else if (distance > settings.MaxDesiredDistance)
            distance = settings.MaxDesiredDistance;
        // Measured to the centre of mass, which is the point that the spring moves. If the near
        // side is 0.5 m before the centre and the hero 6 m from that side, a MaxDesiredDistance of
        // 4 gives 4.5, and the object is drawn closer.
        state.GrabStartDistance = glm::distance(surface, state.GrabWorldPoint) + distance;

        if (settings.TryChangeGrabbedOwnership && TeamUtils::GetTeam(Entities(), object) != Team::Unknown)
            DynamicOwnershipUtils::ChangeDynamicOwner(Entities(), object, hero,
                                                      TeamUtils::GetTeam(Entities(), ability));
        // At once: another hero may reach for it in this very step.
        Entities().Add(object, ControlledByTelekinesisTag{hero});
        // Through the buffer, since the loop over the abilities is still running. When it is
        // played back, carrying and the checks for a drop begin, and the choice of new objects
        // stops.
        CreateCommandBuffer().Add<AbilityActivatedTag>(ability);
    }

    /// On the way from one point to the other. The other one when the way doesn't meet the object.
    glm::vec3 GetClosestPointOnBounds(Entity object, const glm::vec3& from, const glm::vec3& to) const {
        for (const CastHit& hit : Physics().CastAll({.From = from, .To = to})) {
            if (hit.Entity == object) return hit.Position;
        }
        return to;
    }
};
REGISTER_SYSTEM(TelekinesisUseAbilitySystem);

class TelekinesisAbilityCarrySystem1 : public TelekinesisAbilitySystemBase {
    static constexpr float MinLength = 0.0001f; ///< what is shorter has no direction

    void OnUpdate() override {
        for (auto [ability, settings, data, owner, cooldown, state] :
             Entities()
                 .Each<const TelekinesisImmutableData, const AbilityImmutableData,
                       const OwnerCharacterImmutableData, AbilityCooldownData, TelekinesisDynamicData,
                       With<ActiveAbilityData, AbilityActivatedTag>>()) {
            Entity object = state.TargetEntity;
            if (!Entities().Exists(object)) {
                StopAbilityUsage(ability, state, cooldown, data.Cooldown);
                continue;
            }
            if (Entities().Has<AffectionData>(object))
                CreateCommandBuffer().Add(object, ControlledByTelekinesisTag{owner.Entity});
            AffectionUtils::TryRefreshAffectionData(Entities(), owner.Entity, ability, object,
                                                    World().Time.ElapsedTime);
            // Refreshed before the forces, as the spring starts from this point; Throw aims from
            // it later, too.
            state.GrabWorldPoint = GetGrabCenter(object);
            ApplyLinearForce(settings.CarryData, owner.Entity, state);
            ApplyAngularForce(settings.CarryData, owner.Entity, state);
        }
    }

    /// A spring pulls the object to its place, and the faster it is, the more it is slowed down.
    void ApplyLinearForce(const TelekinesisCarryData& settings, Entity hero,
                          const TelekinesisDynamicData& state) {
        float inverseMass = Entities().Get<PhysicsMass>(state.TargetEntity).InverseMass;
        float mass = 1 / inverseMass;
        glm::vec3& velocity = Entities().Get<PhysicsVelocity>(state.TargetEntity).Linear;
        glm::vec3 force(0);
        float speed = glm::length(velocity);
        if (speed > MinLength)
            force -= velocity * speed * mass * settings.SlowingFactorMassCurve.Evaluate(mass);

        QuarTransformAspect place(Entities(), hero);
        glm::vec3 way = place.WorldPosition() + place.Forward() * state.GrabStartDistance +
                        Math::Up * settings.VerticalOffset - state.GrabWorldPoint;
        if (glm::length(way) > MinLength)
            force += way * mass * settings.GrabForce * settings.GrabForceMassMultCurve.Evaluate(mass);
        // PullingVelocityLimit bounds the force here, not the speed: a force of 200 with a limit
        // of 100, a step of 0.02 s and a mass of 2 changes the speed by 1 m/s. Below the limit the
        // mass cancels out, and only the two curves make heavy objects behave differently.
        velocity +=
            MathUtils::ClampMagnitude(force, settings.PullingVelocityLimit) * DeltaTime() * inverseMass;
    }

    /// The object turns with the hero, as if it stood on the same plate.
    void ApplyAngularForce(const TelekinesisCarryData& settings, Entity hero,
                           const TelekinesisDynamicData& state) {
        // Only the turn about the vertical counts, so that a hero who tilts doesn't tilt the
        // object.
        auto yaw = [](const glm::quat& rotation) {
            return Math::FromEuler({0, Math::ToEuler(rotation).y, 0});
        };
        // How far the hero has turned since the grab: from 30 to 90 degrees it is 60, and the
        // object is to be turned by 60 from its own starting rotation.
        glm::quat turn = yaw(QuarTransformAspect(Entities(), hero).WorldRotation()) *
                         glm::inverse(yaw(state.GrabStartOwnerRotation));
        glm::quat target = turn * state.GrabStarRotation;
        glm::quat current = QuarTransformAspect(Entities(), state.TargetEntity).WorldRotation();
        // The curve is read by the share of a half turn that is still missing: 45 degrees give
        // 0.25.
        float factor = settings.AngularVelocityMultCurve.Evaluate(Math::Angle(current, target) / 180);

        glm::vec3 rest = Math::ToEuler(target * glm::inverse(current));
        for (int axis = 0; axis < 3; axis++) {
            // Takes the short way round: 350 degrees become -10.
            if (rest[axis] > 180) rest[axis] -= 360;
        }
        // The spin is turned from world axes into those of the object and its collider; without a
        // collider, the object's own serve. It replaces the old spin, so nothing builds up from
        // step to step.
        auto* collider = Entities().Find<PhysicsCollider>(state.TargetEntity);
        glm::quat axes = collider ? ColliderUtils::GetColliderRotation(*collider) : Math::Identity;
        // The curve is authored for degrees in a step, taken as radians in a second.
        Entities().Get<PhysicsVelocity>(state.TargetEntity).Angular =
            glm::inverse(current * axes) * (rest * factor * DeltaTime());
    }
};
REGISTER_SYSTEM(TelekinesisAbilityCarrySystem1);

/// A hero drops his object as soon as something comes between them.
class TelekinesisDisruptAbilitySystem1 : public TelekinesisAbilitySystemBase {
    void OnUpdate() override {
        for (auto [ability, settings, data, owner, cooldown, state] :
             Entities()
                 .Each<const TelekinesisImmutableData, const AbilityImmutableData,
                       const OwnerCharacterImmutableData, AbilityCooldownData, TelekinesisDynamicData,
                       With<ActiveAbilityData, AbilityActivatedTag>>()) {
            // The ability may have been stopped in this step already, as StopAbilityUsage clears
            // the object before the tag is gone. Going on would start the cooldown again.
            if (!state.TargetEntity) continue;
            if (!CanBeHeld(state.TargetEntity) || !CanHold(owner.Entity, ability) ||
                IsTooFar(owner.Entity, state.TargetEntity, settings.CarryData.DisruptionDistance))
                StopAbilityUsage(ability, state, cooldown, data.Cooldown);
        }
    }

    bool IsTeleporting(Entity entity) const {
        return Entities().Has<TeleportationTag>(entity) && Entities().IsEnabled<TeleportationTag>(entity);
    }

    bool CanBeHeld(Entity object) const {
        bool isStuck = Entities().Has<StickyData>(object) && Entities().IsEnabled<StickyData>(object);
        return Entities().Exists(object) && !Entities().IsDisabled(object) && !IsTeleporting(object) &&
               !isStuck;
    }

    bool CanHold(Entity hero, Entity ability) const {
        // The marker on the hero names the ability in use. This one's own request doesn't break
        // its hold; another one's does, in every phase but None.
        auto* used = Entities().Find<CharacterAbilityUsageMarker>(hero);
        bool usesAnother =
            used && used->AbilityEntity != ability && used->UseRequestData.Phase != EAbilityUsagePhase::None;
        return BodyStateUtils::CanAct(Entities(), hero) && !Entities().Has<IncapacitatedTag>(hero) &&
               !IsTeleporting(hero) && !usesAnother;
    }

    bool IsTooFar(Entity hero, Entity object, float limit) const {
        // A limit of 0 switches this check off; with 15, the object is dropped beyond 15 m between
        // the two positions.
        return limit > 0 && glm::distance(PositionOf(hero), PositionOf(object)) > limit;
    }
};
REGISTER_SYSTEM(TelekinesisDisruptAbilitySystem1);

class TelekinesisAbilityOutputSystem : public OutputSystem {
    void OnUpdate() override {
        for (auto [ability, data, owner] :
             Entities()
                 .Each<const TelekinesisDynamicData, const OwnerCharacterImmutableData,
                       With<TelekinesisImmutableData, NetworkData>>()) {
            auto& output = Output<ITelekinesisOutputComponent>(owner.Entity);
            output.Set<"IsActivated">(Entities().Has<AbilityActivatedTag>(ability));
            // Before a grab, this is the object that would be taken, so IsActivated is needed to
            // tell it from one that is held.
            output.Set<"TargetNetworkId">(TargetNetworkId(data.TargetEntity));
        }
    }
};
REGISTER_SYSTEM(TelekinesisAbilityOutputSystem);

} // namespace Quarvel::Gameplay::Core::Logic
