/*
 * Gives an owner a second entity for its buffers, made at the first request and found again
 * through the link on the owner, and names it after the owner.
 */
#include "simulation/basics/dynamic_buffer_utils.h"

#include "simulation/basics/entity_creation.h"
#include "simulation/basics/entity_names.h"

namespace Quarvel::Gameplay::Core::Logic {

DynamicBufferLink DynamicBufferUtils::GetOrCreateDynamicBufferLink(EntityManager& entities, Entity owner) {
    if (auto* link = entities.Find<DynamicBufferLink>(owner)) return *link;
    DynamicBufferLink link{EntityCreationUtils::CreateEntity(entities.Get<SceneTag>(owner).Scene, entities)};
    entities.Add<DynamicBufferObjectTag>(link.LinkedEntity);
    // The link must be on the owner before the naming, which looks it up there and does nothing
    // without it.
    entities.Add(owner, link);
    ActualizeDynamicBufferName(entities, owner);
    return link;
}

void DynamicBufferUtils::ActualizeDynamicBufferName(EntityManager& entities, Entity owner) {
    auto* link = entities.Find<DynamicBufferLink>(owner);
    if (link)
        entities.SetName(link->LinkedEntity, NameUtils::GetNameForEntity(entities, owner) + "_dynamicBuffer");
}

} // namespace Quarvel::Gameplay::Core::Logic
