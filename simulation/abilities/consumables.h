// Takes consumables from their pool, and tells what becomes of them.
#pragma once

#include "simulation/shared/consumable_data.h"

namespace Quarvel::Gameplay::Core::Logic::ConsumableUtils {

// Consumables that have no such component take no part in it.

/// The players hear of every event, in this order.
void TrySetConsumableTrigger(const EntityManager& entities, Entity consumable, EConsumableTrigger trigger);
void TrySetConsumableState(const EntityManager& entities, Entity consumable, EConsumableState state);

/// Whose turn it is, wherever it may be now. The null entity when the pool is empty.
Entity PeekNextFreeConsumable(const ConsumableEntitiesData& pool);
/// The same, and it is the next one's turn.
Entity GetNextFreeConsumable(ConsumableEntitiesData& pool);
void AdvanceFreeConsumableIndex(ConsumableEntitiesData& pool);

} // namespace Quarvel::Gameplay::Core::Logic::ConsumableUtils
