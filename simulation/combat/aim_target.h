// What marks an entity as something that weapons and abilities may aim at.
#pragma once

#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

struct AimTargetData {
    glm::vec3 Offset{0}; ///< from the entity to the point that is aimed at, in its own frame
};
struct WeaponTargetTag {};
struct AbilityTargetTag {};

namespace AimTargetUtils {

/// The point in the world at which others aim. The entity must have a transform.
glm::vec3 GetPoint(const EntityManager& entities, Entity target);

/// Traps wait for the living: neither for the dead nor for what nobody aims at.
bool MaySpringTrap(const EntityManager& entities, Entity body);

} // namespace AimTargetUtils

} // namespace Quarvel::Gameplay::Core::Logic
