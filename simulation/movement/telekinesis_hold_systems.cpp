// Objects that float before a hero, for as long as he can hold them.
#include "simulation/abilities/ability_utils.h"
#include "simulation/basics/collider_utils.h"
#include "simulation/basics/math_utils.h"
#include "simulation/basics/ownership.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/combat/affection.h"
#include "simulation/combat/body_state.h"
#include "simulation/movement/telekinesis.h"
#include "simulation/physics/sticky.h"

namespace Quarvel::Gameplay::Core::Logic {

// Steers a held object through its velocity and never sets its position, so the physics step still
// does the moving.
class TelekinesisAbilityCarrySystem1 : public TelekinesisAbilitySystemBase {
    static constexpr float MinLength = 0.0001f; ///< what is shorter has no direction

    void OnUpdate() override {
        for (auto [ability, settings, data, owner, cooldown, state] :
             Entities()
                 .Each<const TelekinesisImmutableData, const AbilityImmutableData,
                       const OwnerCharacterImmutableData, AbilityCooldownData, TelekinesisDynamicData,
                       With<ActiveAbilityData, AbilityActivatedTag>>()) {
            Entity object = state.TargetEntity;
            // The object can be destroyed while it is held. The use then ends with the full
            // cooldown, and nothing below may read its components.
            if (!Entities().Exists(object)) {
                StopAbilityUsage(ability, state, cooldown, data.Cooldown);
                continue;
            }
            if (Entities().Has<AffectionData>(object))
                CreateCommandBuffer().Add(object, ControlledByTelekinesisTag{owner.Entity});
            AffectionUtils::TryRefreshAffectionData(Entities(), owner.Entity, ability, object,
                                                    World().Time.ElapsedTime);
            // Must come before the forces, because ApplyLinearForce measures the remaining way
            // from this point.
            state.GrabWorldPoint = GetGrabCenter(object);
            ApplyLinearForce(settings.CarryData, owner.Entity, state);
            ApplyAngularForce(settings.CarryData, owner.Entity, state);
        }
    }

    /// A spring pulls the object to its place, and the faster it is, the more it is slowed down.
    void ApplyLinearForce(const TelekinesisCarryData& settings, Entity hero,
                          const TelekinesisDynamicData& state) {
        // Must be above zero, since the mass is taken as its reciprocal: 0.1 gives a mass of 10.
        float inverseMass = Entities().Get<PhysicsMass>(state.TargetEntity).InverseMass;
        float mass = 1 / inverseMass;
        glm::vec3& velocity = Entities().Get<PhysicsVelocity>(state.TargetEntity).Linear;
        glm::vec3 force(0);
        float speed = glm::length(velocity);
        // Drag grows with the square of the speed, so an object that is twice as fast is slowed
        // four times as hard.
        if (speed > MinLength)
            force -= velocity * speed * mass * settings.SlowingFactorMassCurve.Evaluate(mass);

        QuarTransformAspect place(Entities(), hero);
        // The goal lies GrabStartDistance ahead of the hero and VerticalOffset above him. The pull
        // grows with the way that is left, so it fades as the object arrives.
        glm::vec3 way = place.WorldPosition() + place.Forward() * state.GrabStartDistance +
                        Math::Up * settings.VerticalOffset - state.GrabWorldPoint;
        if (glm::length(way) > MinLength)
            force += way * mass * settings.GrabForce * settings.GrabForceMassMultCurve.Evaluate(mass);
        // Both parts of the force contain the mass, which inverseMass cancels again unless the
        // clamp cuts the force. With a limit of 100, a force of 300, a mass of 10 and a step of
        // 0.02, the speed changes by 100 * 0.02 / 10 = 0.2.
        velocity +=
            MathUtils::ClampMagnitude(force, settings.PullingVelocityLimit) * DeltaTime() * inverseMass;
    }

    /// The object turns with the hero, as if it stood on the same plate.
    void ApplyAngularForce(const TelekinesisCarryData& settings, Entity hero,
                           const TelekinesisDynamicData& state) {
        // Only the turn about the vertical axis counts, so a hero who tilts doesn't tilt the
        // object.
        auto yaw = [](const glm::quat& rotation) {
            return Math::FromEuler({0, Math::ToEuler(rotation).y, 0});
        };
        // How far the hero has turned since the grab: from a yaw of 30 degrees to one of 120, it
        // is 90.
        glm::quat turn = yaw(QuarTransformAspect(Entities(), hero).WorldRotation()) *
                         glm::inverse(yaw(state.GrabStartOwnerRotation));
        glm::quat target = turn * state.GrabStarRotation;
        glm::quat current = QuarTransformAspect(Entities(), state.TargetEntity).WorldRotation();
        // A quarter turn still to go reads the curve at 0.5.
        float factor = settings.AngularVelocityMultCurve.Evaluate(Math::Angle(current, target) / 180);

        glm::vec3 rest = Math::ToEuler(target * glm::inverse(current));
        // An angle over 180 is taken the other way round, which is shorter: 270 becomes -90.
        for (int axis = 0; axis < 3; axis++) {
            if (rest[axis] > 180) rest[axis] -= 360;
        }
        // The turn is found in world axes and brought into those of the collider by the inverse
        // below; without a collider, the object's own axes serve. The result replaces the old spin
        // and isn't added to it.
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
            // StopAbilityUsage empties the target, and an ability without one has nothing to drop.
            if (!state.TargetEntity) continue;
            // CanBeHeld comes first, as it finds out whether the object exists before IsTooFar
            // asks for its position.
            if (!CanBeHeld(state.TargetEntity) || !CanHold(owner.Entity, ability) ||
                IsTooFar(owner.Entity, state.TargetEntity, settings.CarryData.DisruptionDistance))
                StopAbilityUsage(ability, state, cooldown, data.Cooldown);
        }
    }

    // The tag can be present but switched off, and then it doesn't count.
    bool IsTeleporting(Entity entity) const {
        return Entities().Has<TeleportationTag>(entity) && Entities().IsEnabled<TeleportationTag>(entity);
    }

    bool CanBeHeld(Entity object) const {
        bool isStuck = Entities().Has<StickyData>(object) && Entities().IsEnabled<StickyData>(object);
        return Entities().Exists(object) && !Entities().IsDisabled(object) && !IsTeleporting(object) &&
               !isStuck;
    }

    bool CanHold(Entity hero, Entity ability) const {
        // Using another ability makes the hero let go. A marker for this ability, or one whose
        // phase is None, does not.
        auto* used = Entities().Find<CharacterAbilityUsageMarker>(hero);
        bool usesAnother =
            used && used->AbilityEntity != ability && used->UseRequestData.Phase != EAbilityUsagePhase::None;
        return BodyStateUtils::CanAct(Entities(), hero) && !Entities().Has<IncapacitatedTag>(hero) &&
               !IsTeleporting(hero) && !usesAnother;
    }

    // Measured between the positions of the two entities, not from the centre of mass that the
    // carry system pulls at.
    bool IsTooFar(Entity hero, Entity object, float limit) const {
        return limit > 0 && glm::distance(PositionOf(hero), PositionOf(object)) > limit;
    }
};
REGISTER_SYSTEM(TelekinesisDisruptAbilitySystem1);

} // namespace Quarvel::Gameplay::Core::Logic
