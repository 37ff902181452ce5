// A lift that carries up whatever is above it.
#pragma once

#include "engine/physics/collision_filter.h"
#include "simulation/basics/sampled_animation_curve.h"

namespace Quarvel::Gameplay::Core::Logic {

/// On a lift. Curves go by the share of the height.
struct GravityLiftParametersData {
    float MaxHeight = 0;    ///< metres, above 0
    float AerialDragXZ = 0; ///< metres a second squared
    float LevitationForce = 0;
    float LevitationVelocityLimit = 0;
    SampledAnimationCurve LevitationForceHeightDependency;
    SampledAnimationCurve LevitationVelocityLimitToHeightDependency;
    float DeploymentTime = 0;
    float Duration = 0;
};

/// On the ability. Times in seconds.
struct GravityLiftAbilityImmutableData {
    GravityLiftParametersData ElevationParameters;
    Engine::CollisionFilter DeploymentSurfaceFilter;
    float DeploymentTime = 0;
    float Duration = 0;
};

} // namespace Quarvel::Gameplay::Core::Logic
