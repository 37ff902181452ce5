// Pulls the hero to an object, which he then throws.
#pragma once

#include "engine/core/fields.h"
#include "simulation/basics/animation_requests.h"
#include "simulation/basics/sampled_animation_curve.h"

namespace Quarvel::Gameplay::Core::Logic {

enum class ThrowMode { Velocity, Force, VelocityFromMass };
ENUM_NAMES(ThrowMode, Velocity, Force, VelocityFromMass);
enum class RatioMode { Time, Distance, MaxTimeOrDistance };
ENUM_NAMES(RatioMode, Time, Distance, MaxTimeOrDistance);

/// Metres and seconds.
struct KineticPullImmutableData {
    float PullDuration = 0;
    float MinimumDuration = 1; ///< before a pull that gets no nearer ends
    float ControlsForce = 0;   ///< how much the hero can steer
    float PullForce = 0;
    float StopDistance = 0.5f;
    float MaxPullVelocity = 25;
    float ThrowVelocity = 20;
    float ThrowVelocityPerkMultiplier = 1;
    float ThrowForce = 0;
    float TrowAngle = 0; ///< radians above the horizon
    bool BlockMovement = false;
    bool IgnoreGravity = true;
    SampledAnimationCurve ForceCurve;       ///< by the progress from 0 to 1
    bool ApplyForceCurveToVelocity = false; ///< the curve limits the speed instead
    Logic::ThrowMode ThrowMode = Logic::ThrowMode::Velocity;
    SampledAnimationCurve MassToVelocityCurve;
    float AngularVelocityLimit = 20;
    float ThrowPointRatio = 0.1f; ///< 0: the throw acts on the centre of mass; 1: on the side of the hero
    Logic::RatioMode RatioMode = Logic::RatioMode::Time;
    AnimationData EndAbilityAnimation;
    AnimationData CancelAbilityAnimation;
};

struct KineticPullDynamicData {
    Entity TargetEntity;
    bool IsActive = false;
    float TimeRemain = 0;
    float StartDistance = 0;
    float StopLogicDistance = 0;
    float PrevDistance = 0;
    double MinimumTime = 0;
};

} // namespace Quarvel::Gameplay::Core::Logic
