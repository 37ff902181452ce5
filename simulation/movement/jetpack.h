// Jetpacks push a hero into the air, or along the ground.
#pragma once

#include "simulation/basics/entities.h"
#include "simulation/basics/sampled_animation_curve.h"

namespace Quarvel::Gameplay::Core::Logic {

// Times in seconds; curves go by the progress from 0 to 1.

struct JetpackFlyImmutableData {
    glm::vec3 JumpDirection{0}; ///< y: how much of the push goes up; z: along the player's input
    float JumpForce = 0;
    float JumpTime = 0;
    bool HorizontalForceDependsOnMovementVelocity = true; ///< else only the direction of the input counts
    SampledAnimationCurve JumpCurve;
    float ControlsLossDuration = 0;
};

struct JetpackSlideImmutableData {
    float SlideForce = 0;
    float SlideDuration = 0;
    SampledAnimationCurve SlideCurve;
    glm::vec3 StartSlideJump{0, 100, 0};
    float ControlsLossDuration = 0;
};

struct JetpackDynamicData {
    bool IsActive = false;
    glm::vec3 Direction{0}; ///< of a slide
    float TimeRemain = 0;
};

} // namespace Quarvel::Gameplay::Core::Logic
