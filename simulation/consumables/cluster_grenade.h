// A grenade whose explosion throws fragments around it, which explode in turn.
#pragma once

#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// On each grenade; on the ability until the first step has told them.
struct ClusterGrenadeFragmentationData {
    glm::vec2 StartOffsetFromExplosion{0}; ///< metres outward and up
    glm::vec3 LaunchDirection{0};          ///< added to each fragment's own
    float LaunchVelocity = 0;
    float ExplosionDelay = 0; ///< seconds; 0 for none
};

} // namespace Quarvel::Gameplay::Core::Logic
