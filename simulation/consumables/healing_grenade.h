// A hero throws a healing grenade at whoever needs it most, which may be himself.
#pragma once

#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// On the ability: how a hero throws it at himself.
struct HealingGrenadeImmutableData {
    float SelfTargetExplodeTime = 0; ///< seconds
    glm::vec3 LinearVelocity{0};     ///< in the hero's frame
};

} // namespace Quarvel::Gameplay::Core::Logic
