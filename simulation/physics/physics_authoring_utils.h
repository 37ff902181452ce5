// What an authored shape says of its place, for whoever bakes or shows it.
#pragma once

#include <optional>

#include "engine/physics/physics_authoring.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// A box in the world.
struct PhysicsShapeDescription {
    glm::vec3 Center{0};
    glm::quat Quaternion = Math::Identity;
    glm::vec3 HalfExtents{0};
};

namespace PhysicsAuthoringUtils {

// Of a box, sphere, cylinder or plane; every other shape, and none, lies unturned at the origin.
glm::vec3 GetShapeCenter(const PhysicsShapeAuthoring* shape);
glm::quat GetShapeOrientation(const PhysicsShapeAuthoring* shape);

PhysicsShapeDescription GetShapeDescription(const SceneObject& object, const glm::vec3& size);
/// Known of spheres only, which count as solid.
std::optional<glm::vec3> GetDefaultInertiaTensor(const PhysicsShapeAuthoring* shape, float mass);

} // namespace PhysicsAuthoringUtils

} // namespace Quarvel::Gameplay::Core::Logic
