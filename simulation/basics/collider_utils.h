// Changes the shapes of single bodies. An error says when a collider has no such shape; it stays as it is.
#pragma once

#include "engine/physics/collider.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic::ColliderUtils {

/// How the axes of the inertia lie in the body.
glm::quat GetColliderRotation(const PhysicsCollider& collider);
/// The entity's own position when it has no collider.
glm::vec3 GetClosestPointOnColliderAABB(const EntityManager& entities, Entity entity,
                                        const glm::vec3& position);
/// The part that another entity brought to a body of several, or null.
ColliderPart* GetChildCollider(const EntityManager& entities, Entity body, Entity child);

void SetSphereRadius(PhysicsCollider& collider, float radius);

// Upright capsules. The height is that of the whole.
void SetCapsuleUniformScale(PhysicsCollider& collider, float radius);
void SetCapsuleParams(PhysicsCollider& collider, float height, float radius, const glm::vec3& center);
float GetCapsuleRadius(const PhysicsCollider& collider);
float GetCapsuleHeight(const PhysicsCollider& collider);

std::string ToString(const PhysicsCollider& collider);
std::string ToString(const CollisionFilter& filter);

} // namespace Quarvel::Gameplay::Core::Logic::ColliderUtils
