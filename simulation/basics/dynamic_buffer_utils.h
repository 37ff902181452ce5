// An entity may keep its buffers on a second one, which other entities can then write to as well: the parts
// of a ragdoll, say, collect the damage of their hero. An owner has one such entity at most.
#pragma once

#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// On the owner; other components may hold a copy.
struct DynamicBufferLink {
    Entity LinkedEntity;
    bool IsLinked() const { return static_cast<bool>(LinkedEntity); }
};

/// On the entity with the buffers.
struct DynamicBufferObjectTag {};

namespace DynamicBufferUtils {

/// The owner must belong to a scene: the new entity goes with it.
DynamicBufferLink GetOrCreateDynamicBufferLink(EntityManager& entities, Entity owner);
/// Call it when the owner has got another name.
void ActualizeDynamicBufferName(EntityManager& entities, Entity owner);

} // namespace DynamicBufferUtils

} // namespace Quarvel::Gameplay::Core::Logic
