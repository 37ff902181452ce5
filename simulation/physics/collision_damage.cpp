/*
 * Links an entity's incoming collision reaction to the entity that holds its collision damage, and
 * does so only once: a second Init logs an error and leaves the link as it is.
 */
#include "simulation/physics/collision_damage.h"

namespace Quarvel::Gameplay::Core::Logic {

void CollisionDamageUtils::Init(EntityManager& entities, Entity entity) {
    DynamicBufferLink& link = entities.Get<IncomingCollisionReactionMaterialData>(entity).DamageBuffer;
    if (link.IsLinked())
        return Log::Error("DamageBuffer for IncomingCollisionReactionMaterialData already inited");
    link = DynamicBufferUtils::GetOrCreateDynamicBufferLink(entities, entity);
    entities.GetOrAdd<Buffer<CollisionDamageBuffer>>(link.LinkedEntity);
}

} // namespace Quarvel::Gameplay::Core::Logic
