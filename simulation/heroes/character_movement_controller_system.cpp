/*
 * Turns each controlled hero's input into velocity and facing, one step at a time. The system
 * wraps a hero's components in a short-lived Character whose methods write straight into the
 * physics body and the movement state. Falling comes first and also applies to the dead; walking
 * or steering in the air follows, and rotation is last. TickMovement reads the angle that
 * TickRotation stored one step earlier, so swapping them would change what the stick refers to.
 * Whether the hero is grounded, and on what slope, is decided by CharacterSoaringSystem.
 */
#include "simulation/basics/controls.h"
#include "simulation/basics/math_utils.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/combat/body_state.h"
#include "simulation/combat/health.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/heroes/character_movement.h"
#include "simulation/physics/forces.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

using MathUtils::Flat;

/// The cosine between two directions; 0 when one has no length.
float Alignment(const glm::vec3& a, const glm::vec3& b) {
    return glm::dot(MathUtils::Normalize(a), MathUtils::Normalize(b));
}

/// A character in one step.
struct Character {
    PhysicsVelocity& Body;
    const PhysicsMass& Mass;
    const InputCommandData& Input;
    CharacterMovementAspect Movement;
    QuarTransformAspect Transform;
    float DeltaTime;

    // Members are initialised in the order of their declaration, so Movement has to stay above
    // these two references.
    const CharacterMovementImmutableData& Settings = Movement.Settings;
    CharacterMovementDynamicData& State = Movement.State;

    void Fall() {
        glm::vec3 impulse(0, -Settings.GravityPower * DeltaTime, 0);
        PhysicsForceUtils::AddImpulse(Body, Mass, Transform.WorldTransform(), impulse,
                                      Transform.WorldPosition());
    }

    // canWalk counts only on the ground: in the air the hero can still steer without it. A
    // movement block empties the stick in both cases.
    void TickMovement(bool canWalk) {
        // The stick counts from where the character was told to face in the last step.
        glm::vec2 stick = Movement.IsMovementBlocked() ? glm::vec2(0) : Input.Movement;
        glm::vec3 direction = InputCommandUtils::GetInputDirection({stick, State.TargetRotationAngle});
        if (State.IsGrounded) {
            // Walk also runs with a zero direction, because it does the braking: the goal velocity
            // sinks to zero and the body follows.
            Walk(canWalk ? direction : glm::vec3(0));
            ApplyDrag(Settings.GroundedMovementData.Drag);
        } else {
            // This is a force, so a heavier body gains less: 300 with an inverse mass of 0.01 over
            // 0.02 s adds 0.06.
            Body.Linear += direction * (Settings.AirMovementForce * Mass.InverseMass * DeltaTime);
            ApplyDrag(Settings.AerialDrag);
        }
        LimitSpeed();
    }

    /// The goal velocity follows the wish, and the body follows the goal, both with limited acceleration.
    void Walk(const glm::vec3& direction) {
        const MovementData& ground = Settings.GroundedMovementData;
        // The factor blends between two speeds: 0 gives the forward one, 1 the backward one. With
        // speeds of 6 and 4 a factor of 0.5 gives 5.
        float backward = ground.BackwardSpeedReductionFactorFormDot.Evaluate(
            Alignment(direction, Flat(Transform.Forward())));
        float speed = State.CurrentMovementSpeed +
                      (State.CurrentBackwardMovementSpeed - State.CurrentMovementSpeed) * backward;
        glm::vec3 wish = direction * (speed * CalculateSlopeMovementParams());

        // The cosine between the present velocity and the last goal, 1 when they agree and -1 when
        // they are opposed, picks the point on both curves below. A body almost at rest has no
        // usable direction and takes 0.
        bool isMoving = glm::length(Body.Linear) > 0.00001f;
        float turn = isMoving ? Alignment(Body.Linear, State.GoalVelocity) : 0;
        // With an acceleration of 20, a factor of 1 and a step of 0.02 s the goal moves by 0.4 at
        // most, so it needs 15 steps from rest to 6.
        State.GoalVelocity = MathUtils::MoveTowards(
            State.GoalVelocity, wish,
            ground.Acceleration * ground.AccelerationFactorFromDot.Evaluate(turn) * DeltaTime);

        // What it would take to reach the goal within this one step, then cut to the limit. A gap
        // of 3 over 0.02 s asks for 150; a limit of 100 lets through 2. Flat leaves the vertical
        // speed to the soaring spring and to gravity.
        glm::vec3 acceleration = Flat(State.GoalVelocity - Body.Linear) / DeltaTime;
        float limit = ground.MaxAccelerationForce * ground.MaxAccelerationForceFactorFromDot.Evaluate(turn);
        Body.Linear += MathUtils::ClampMagnitude(acceleration, limit) * DeltaTime;
    }

    float CalculateSlopeMovementParams() const {
        // A slope's normal leans downhill, so moving against it means climbing: velocity (2, 0, 0)
        // and normal (-0.5, 0.87, 0) give -1. Standing still gives 0 and keeps the full speed.
        bool isUphill = glm::dot(Flat(Body.Linear), State.UnderlyingSurfaceNormal) < 0;
        if (!Settings.SlopeMovementData.IsEnabled || !isUphill) return 1;
        return Settings.SlopeMovementData.SlopeMovementSpeedMultiplier.Evaluate(
            Math::Angle(Math::Up, State.UnderlyingSurfaceNormal));
    }

    void ApplyDrag(float share) {
        // Without the clamp a strong drag would reverse the motion: 60 * 0.02 = 1.2 would keep
        // -0.2 of the speed. The vertical speed is left out, so drag doesn't slow a fall.
        float kept = Math::Clamp01(1 - share * DeltaTime);
        Body.Linear.x *= kept;
        Body.Linear.z *= kept;
    }

    /// Too high a speed isn't cut: it loses a tenth of the excess each step.
    void LimitSpeed() {
        constexpr float share = 0.1f;
        glm::vec3& velocity = Body.Linear;
        // Only rising is limited, not falling. With a maximum of 5 a speed of 7 becomes 6.8.
        if (velocity.y > Settings.MaxYVelocity) velocity.y += (Settings.MaxYVelocity - velocity.y) * share;
        glm::vec3 flat = Flat(velocity);
        if (glm::length(flat) > Settings.MaxXZVelocity)
            velocity += (MathUtils::Normalize(flat) * Settings.MaxXZVelocity - flat) * share;
    }

    /// Only about the vertical axis; whatever else tilts the body is left to the stabilisation.
    void TickRotation() {
        State.TargetRotationAngle = Input.Rotation;
        glm::vec3 angles = Math::ToEuler(Transform.WorldRotation());
        // The target is written as the present angle plus the shortest turn, so that smoothing
        // doesn't go the long way round: from 350 to an input of 10 it becomes 370.
        float target = angles.y + Math::DeltaAngle(angles.y, Input.Rotation);
        // TargetRotationSpeed is the smoothing's own memory and must last from step to step; the
        // animation system reads it as the turning speed.
        angles.y = Math::SmoothDamp(angles.y, target, State.TargetRotationSpeed, Settings.RotationSmoothTime,
                                    Settings.RotationSpeed, DeltaTime);
        Transform.SetWorldRotation(Math::FromEuler(angles));
    }
};

} // namespace

/// Drives the heroes by what their players want: their velocity, and the way they face.
class CharacterMovementControllerSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [entity, velocity, mass, controlled, body, hp] :
             Entities()
                 .Each<PhysicsVelocity, const PhysicsMass, const ControlledHeroData, const BodyStateData,
                       const HpData, With<CharacterMovementImmutableData, CharacterMovementDynamicData>>()) {
            Character character{
                velocity,   mass, controlled.InputData, {Entities(), entity}, {Entities(), entity},
                DeltaTime()};
            if (!character.State.IsGrounded) character.Fall();
            if (!HpDataUtils::IsAlive(hp)) continue;
            // These conditions stop walking only. A living hero that fails them still turns
            // towards its input.
            character.TickMovement(body.CurrentState == EBodyState::Default && body.IsCapsuleEnabled &&
                                   !Entities().Has<IncapacitatedTag>(entity));
            character.TickRotation();
        }
    }
};
REGISTER_SYSTEM(CharacterMovementControllerSystem);

} // namespace Quarvel::Gameplay::Core::Logic
