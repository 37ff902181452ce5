// Finds the entities of a match that everybody needs, by what they are called there.
#pragma once

#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace NetworkDataUtils {

/// NO_NETWORK_ID for an entity without one.
int TryGetNetworkId(const EntityManager& entities, Entity entity);

/// From now on these entities can be found; of two with the same id, the later.
void CacheNetworkEntities(EntityManager& entities, const std::vector<Entity>& networkEntities);
/// The null entity when there was none of this id as the match began.
Entity TryGetNetworkEntity(EntityManager& entities, int networkId);
void WipeCache(EntityManager& entities);

} // namespace NetworkDataUtils

// These give the null entity when the level has none.

namespace EnvironmentUtils {
/// The level's own entity.
Entity GetEnvironmentEntity(EntityManager& entities);
} // namespace EnvironmentUtils

namespace GameplayDebugUtils {
Entity GetDebugSettingsEntity(EntityManager& entities);
} // namespace GameplayDebugUtils

namespace SceneObjectUtils {
/// The object of the level that content refers to by this id.
Entity GetLinkEntity(EntityManager& entities, int linkId);
} // namespace SceneObjectUtils

} // namespace Quarvel::Gameplay::Core::Logic
