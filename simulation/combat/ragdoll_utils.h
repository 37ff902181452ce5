// What happens to all parts of a ragdoll at once.
#pragma once

#include "engine/ecs/command_buffer.h"
#include "simulation/shared/ragdoll_data.h"

namespace Quarvel::Gameplay::Core::Logic::RagdollUtils {

/// The character whose ragdoll the body is a part of; any other body itself.
Entity GetCharacter(const EntityManager& entities, Entity body);
/// The same, or the hero for whom the body acts, as a ball does.
Entity GetPlayedCharacter(const EntityManager& entities, Entity body);

/// IncapacitatedTag comes and goes with the buffer.
void SetIncapacitated(const EntityManager& entities, CommandBuffer& commands,
                      const RagdollChildEntityData& parts, bool isIncapacitated);

/// Each part takes over its master's health. On request it also follows it from now on, as long as there is
/// any left.
void ActualizeHealth(EntityManager& entities, const RagdollChildEntityData& parts, bool actualizeActiveState);

} // namespace Quarvel::Gameplay::Core::Logic::RagdollUtils
