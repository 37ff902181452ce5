// How the first step of a match finds what its entities know of each other by network id only, and hands the
// settings of an ability on to its consumables.
#pragma once

#include "simulation/shared/consumable_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Of several with one id, the first counts.
inline std::unordered_map<int, Entity> MapNetworkIds(EntityManager& entities) {
    std::unordered_map<int, Entity> map;
    for (auto [entity, network] : entities.Each<const NetworkData, IncludeDisabled>())
        map.emplace(network.Id, entity);
    return map;
}

/// None for an ability without consumables.
inline std::span<const Entity> ConsumablesOf(const EntityManager& entities, Entity ability) {
    auto* pool = entities.Find<ConsumableEntitiesData>(ability);
    if (!pool) return {};
    return {pool->Entities.begin(), pool->Entities.end()};
}

/// Gives each consumable what lies in the ability's container for it. The container goes.
template<class T>
void HandOver(EntityManager& entities, Entity ability) {
    auto* container = entities.Find<ComponentDataContainer<T>>(ability);
    if (!container) return;
    for (Entity consumable : ConsumablesOf(entities, ability))
        entities.Add(consumable, container->Data);
    entities.Remove<ComponentDataContainer<T>>(ability);
}

} // namespace Quarvel::Gameplay::Core::Logic
