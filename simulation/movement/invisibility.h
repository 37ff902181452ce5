// Abilities make their hero invisible, each for its own reasons.
#pragma once

#include "engine/ecs/command_buffer.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic::InvisibilityUtils {

/// The ability no longer hides its hero; he is seen unless another one goes on.
void Reveal(const EntityManager& entities, CommandBuffer& commands, Entity hero, Entity ability);

} // namespace Quarvel::Gameplay::Core::Logic::InvisibilityUtils
