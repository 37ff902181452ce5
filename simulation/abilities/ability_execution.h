// Remembers that an ability acted upon somebody. The match log counts it once for as long as it goes on.
#pragma once

#include "engine/ecs/command_buffer.h"
#include "simulation/shared/ability_data.h"

namespace Quarvel::Gameplay::Core::Logic::AbilityExecutionDataUtils {

/// Call it in each step in which the ability acts.
void CheckExecution(const EntityManager& entities, CommandBuffer& commands, Entity target, Entity ability);

} // namespace Quarvel::Gameplay::Core::Logic::AbilityExecutionDataUtils
