// The ability to be elsewhere at once.
#pragma once

#include <optional>

#include "engine/physics/collision_filter.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Metres and seconds.
struct BlinkAbilityImmutableData {
    float BlinkTime = 0; ///< above 0
    float BlinkDistance = 0;
    float BlinkMaxHeight = 0; ///< how much higher or lower the ground there may be
    float ControlsLossDuration = 0;
    CollisionFilter LayersFilter; ///< what counts as ground
};

struct BlinkAbilityDynamicData {
    Engine::CollisionFilter CollisionFilter; ///< the hero's own, which he gets back
    float Progress = 0;                      ///< 0 to 1
    float RemainBlinkTime = 0;
    bool IsActive = false;
    glm::vec3 StartPosition{0};
    glm::vec3 TargetPosition{0};
    std::optional<float> ThrowGemsProgress; ///< where on his way he loses his gems
};

} // namespace Quarvel::Gameplay::Core::Logic
