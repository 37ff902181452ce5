// How a character moves over the ground and through the air.
#pragma once

#include "simulation/basics/entities.h"
#include "simulation/basics/sampled_animation_curve.h"

namespace Quarvel::Gameplay::Core::Logic {

/// On the ground. Curves "from dot" go by the cosine between two directions.
struct MovementData {
    float Acceleration = 0; ///< of the goal velocity, metres per second squared
    SampledAnimationCurve AccelerationFactorFromDot;
    float MaxAccelerationForce = 0; ///< of the character itself
    SampledAnimationCurve MaxAccelerationForceFactorFromDot;
    SampledAnimationCurve BackwardSpeedReductionFactorFormDot; ///< from the forward to the backward speed
    float Drag = 0;                                            ///< per second
};

/// Curves go by the slope in degrees.
struct SlopeMovementData {
    bool IsEnabled = false;
    SampledAnimationCurve SlopeMovementSpeedMultiplier; ///< uphill
    float SlopeSlideSpeed = 0;
    SampledAnimationCurve SlopeAngleSlideSpeedMultiplier;
};

struct CharacterMovementImmutableData {
    MovementData GroundedMovementData;
    Logic::SlopeMovementData SlopeMovementData;
    float AirMovementForce = 0;
    float AerialDrag = 0;         ///< per second
    float MaxXZVelocity = 0;      ///< soft
    float MaxYVelocity = 0;       ///< soft, upward
    float RotationSpeed = 0;      ///< degrees per second
    float RotationSmoothTime = 0; ///< seconds
    float GravityPower = 0;       ///< a force, in the air
};

struct CharacterMovementDynamicData {
    bool DebugMe = false;
    float CurrentMovementSpeed = 0;
    float CurrentBackwardMovementSpeed = 0;
    bool IsGrounded = false;
    float UnderlyingGroundY = 0;
    glm::vec3 UnderlyingSurfaceNormal{0};
    float UngroundedByForceTimer = 0; ///< seconds in which the character can't stand on the ground
    float TargetRotationAngle = 0;
    float TargetRotationSpeed = 0;
    glm::vec3 GoalVelocity{0};
};

/// Input doesn't move the character for so many seconds. Characters without it can't be blocked.
struct MovementBlockData {
    float Timer = 0;
};

namespace MovementBlockDataUtils {

/// Never shortens a block.
inline void BlockMovement(MovementBlockData& block, float duration) {
    if (duration > 0 && duration > block.Timer) block.Timer = duration;
}

} // namespace MovementBlockDataUtils

/// All of it for one character. Good until one of its components is removed.
struct CharacterMovementAspect {
    CharacterMovementAspect(const EntityManager& entities, Entity entity)
        : Settings(entities.Get<CharacterMovementImmutableData>(entity)),
          State(entities.Get<CharacterMovementDynamicData>(entity)),
          Block(entities.Find<MovementBlockData>(entity)) {}

    const CharacterMovementImmutableData& Settings;
    CharacterMovementDynamicData& State;
    MovementBlockData* const Block; ///< null when the character can't be blocked

    bool IsMovementBlocked() const { return Block && Block->Timer > 0; }
    void BlockMovement(float duration) {
        if (Block) MovementBlockDataUtils::BlockMovement(*Block, duration);
    }

    bool IsUngroundedByForce() const { return State.UngroundedByForceTimer > 0; }
    /// Never shortens the time.
    void UngroundByForce(float duration) {
        if (duration > 0) State.UngroundedByForceTimer = std::max(State.UngroundedByForceTimer, duration);
    }
};

} // namespace Quarvel::Gameplay::Core::Logic
