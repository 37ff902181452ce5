// Puts gems into play.
#pragma once

#include "engine/ecs/command_buffer.h"
#include "simulation/shared/gem_data.h"

namespace Quarvel::Gameplay::Core::Logic::GemUtils {

/// The gem belongs to nobody from now on. It flies off as soon as the buffer is played.
void Throw(EntityManager& entities, CommandBuffer& commands, Entity gem, const glm::vec3& position,
           const glm::vec3& velocity);

} // namespace Quarvel::Gameplay::Core::Logic::GemUtils
