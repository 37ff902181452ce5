/*
 * Looks up entities of a match by network id, by marker component or by link id. The network
 * lookup reads a map held in a singleton, which CacheNetworkEntities must build before
 * TryGetNetworkEntity can find anything and which WipeCache removes. The other lookups keep no
 * state and search the entities anew on each call.
 */
#include "simulation/shared/match_entities.h"

#include "simulation/basics/entity_names.h"
#include "simulation/shared/level_data.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

/// A singleton from the beginning of a match to its end.
struct NetworkEntities {
    std::unordered_map<int, Entity> ById;
};

} // namespace

int NetworkDataUtils::TryGetNetworkId(const EntityManager& entities, Entity entity) {
    auto* data = entities.Find<NetworkData>(entity);
    return data ? data->Id : NetworkData::NO_NETWORK_ID;
}

void NetworkDataUtils::CacheNetworkEntities(EntityManager& entities,
                                            const std::vector<Entity>& networkEntities) {
    // The old map goes first, so that there is one singleton of this type after the new one is
    // created.
    WipeCache(entities);
    NetworkEntities cache;
    for (Entity entity : networkEntities) {
        if (auto* data = entities.Find<NetworkData>(entity)) {
            cache.ById[data->Id] = entity;
        } else {
            Log::Error("Network entities caching error: entity {0} has no {1}",
                       EntityUtils::GetDebugName(entities, entity), TypeName<NetworkData>());
        }
    }
    entities.Create(std::move(cache));
}

// Two cases end in the null entity: a missing cache, which is logged as an error, and an unknown
// id, which stays silent.
Entity NetworkDataUtils::TryGetNetworkEntity(EntityManager& entities, int networkId) {
    auto* cache = entities.FindSingleton<NetworkEntities>();
    if (!cache) {
        Log::Error("Failed to get cached network entity: cache doesn't exist");
        return {};
    }
    auto found = cache->ById.find(networkId);
    return found != cache->ById.end() ? found->second : Entity{};
}

void NetworkDataUtils::WipeCache(EntityManager& entities) {
    entities.Destroy(entities.SingletonEntity<NetworkEntities>());
}

Entity EnvironmentUtils::GetEnvironmentEntity(EntityManager& entities) {
    return entities.Each<With<EnvironmentData>, IncludeDisabled>().First();
}

Entity GameplayDebugUtils::GetDebugSettingsEntity(EntityManager& entities) {
    return entities.Each<With<GameplayDebugData>, IncludeDisabled>().First();
}

Entity SceneObjectUtils::GetLinkEntity(EntityManager& entities, int linkId) {
    // Disabled objects count too. If two share an id, the first in the order of iteration wins.
    for (auto [entity, link] : entities.Each<const SceneObjectLinkedData, IncludeDisabled>()) {
        if (link.LinkedId == linkId) return entity;
    }
    return {};
}

} // namespace Quarvel::Gameplay::Core::Logic
