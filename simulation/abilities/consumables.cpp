/*
 * Hands out the consumables of a pool in turn, as a ring, and sets the state and triggers of
 * single ones. FreeConsumableIndex alone remembers whose turn it is.
 */
#include "simulation/abilities/consumables.h"

namespace Quarvel::Gameplay::Core::Logic {

void ConsumableUtils::TrySetConsumableTrigger(const EntityManager& entities, Entity consumable,
                                              EConsumableTrigger trigger) {
    if (auto* triggers = entities.Find<Buffer<ConsumableStateTrigger>>(consumable))
        triggers->push_back({trigger});
}

void ConsumableUtils::TrySetConsumableState(const EntityManager& entities, Entity consumable,
                                            EConsumableState state) {
    if (auto* data = entities.Find<ConsumableDynamicData>(consumable)) data->CurrentState = state;
}

Entity ConsumableUtils::PeekNextFreeConsumable(const ConsumableEntitiesData& pool) {
    // A negative index becomes a huge one here, so it too gives the null entity.
    auto index = static_cast<std::size_t>(pool.FreeConsumableIndex);
    return index < pool.Entities.size() ? pool.Entities[index] : Entity();
}

Entity ConsumableUtils::GetNextFreeConsumable(ConsumableEntitiesData& pool) {
    Entity consumable = PeekNextFreeConsumable(pool);
    AdvanceFreeConsumableIndex(pool);
    return consumable;
}

void ConsumableUtils::AdvanceFreeConsumableIndex(ConsumableEntitiesData& pool) {
    // In a pool of 3, index 2 is followed by 0. An empty pool stays at 0.
    int next = pool.FreeConsumableIndex + 1;
    pool.FreeConsumableIndex = next < static_cast<int>(pool.Entities.size()) ? next : 0;
}

} // namespace Quarvel::Gameplay::Core::Logic
