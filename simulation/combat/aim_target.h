// What marks an entity as something that weapons and abilities may aim at.
#pragma once

#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

struct AimTargetData {
    glm::vec3 Offset{0}; ///< from the entity to the point that is aimed at, in its own frame
};
struct WeaponTargetTag {};
struct AbilityTargetTag {};

} // namespace Quarvel::Gameplay::Core::Logic
