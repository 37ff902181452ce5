// Whoever wants an ability to be used asks here whether it can be, and then requests it.
#pragma once

#include "engine/ecs/command_buffer.h"
#include "simulation/shared/ability_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// On a hero that has used an ability in the last step.
struct CharacterAbilityUsageMarker {
    int AbilityNetworkId = NetworkData::NO_NETWORK_ID;
    Entity AbilityEntity;
    AbilityUseRequest UseRequestData;
};

namespace AbilityUtils {

/// With isDebug the log says why not.
bool CanAbilityBeUsed(const EntityManager& entities, Entity ability, bool isDebug = false);

/// In this step.
void AddUseRequest(EntityManager& entities, Entity ability, bool isManual);
/// In the next one.
void AddUseRequest(CommandBuffer& commands, Entity ability, bool isManual);

/// Whether this use counts as an execution. An ability that is executed by its explosion has none that does.
bool CheckExecutionPhase(const AbilityImmutableData& ability, EAbilityUsagePhase phase);

} // namespace AbilityUtils

} // namespace Quarvel::Gameplay::Core::Logic
