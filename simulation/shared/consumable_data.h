// Consumables are what abilities launch or put down. Each ability has a fixed number of them from the start;
// they are used in turn and never destroyed.
#pragma once

#include "foundation/contracts/match_states.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

struct ConsumableImmutableData {
    /// The ability's, or of the consumable that it is a part of.
    int ParentNetworkId = NetworkData::NO_NETWORK_ID;
};
struct ConsumableDynamicData {
    EConsumableState CurrentState = EConsumableState::None;
};
/// An element of a buffer: what happened to it in this step, for the players.
struct ConsumableStateTrigger {
    EConsumableTrigger Value = EConsumableTrigger::None;
};

/// On the parent.
struct ConsumableEntitiesData {
    int FreeConsumableIndex = 0; ///< whose turn it is
    FixedList<Entity, 63> Entities;
};

/// On an ability: its explosions leave its own consumables alone.
struct IgnoreOtherAbilityExplosives {};

} // namespace Quarvel::Gameplay::Core::Logic
