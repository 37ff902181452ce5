// What the level as a whole knows, and how its objects find each other.
#pragma once

#include "simulation/framework/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Marks the level's own entity.
struct EnvironmentData {};
struct WorldBoundsData {
    glm::vec3 WorldBounds{0}; ///< the size of the world, whose middle is the origin
    float VelocityDampHeight = 0;
};
/// Marks the entity with the level's debug settings.
struct GameplayDebugData {};

/// An object that others refer to by this id.
struct SceneObjectLinkedData {
    int LinkedId = 0;
};

} // namespace Quarvel::Gameplay::Core::Logic
