// The collision filter that an entity comes back to after it has collided with nothing for a while.
#pragma once

#include "engine/physics/collider.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

struct DefaultCollisionFilterData {
    CollisionFilter Value;
};

namespace ColliderUtils {

/// Nothing happens to an entity without a collider or a default.
inline void TryApplyDefaultCollisionFilter(EntityManager& entities, Entity entity) {
    auto* filter = entities.Find<DefaultCollisionFilterData>(entity);
    auto* collider = entities.Find<PhysicsCollider>(entity);
    if (filter && collider) collider->Filter = filter->Value;
}

} // namespace ColliderUtils

} // namespace Quarvel::Gameplay::Core::Logic
