/*
 * Reads place, size and inertia from authored shapes, with a fallback for shapes that are missing
 * or of another kind.
 */
#include "simulation/physics/physics_authoring_utils.h"

#include "engine/scenes/scene_object.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

// Covers the null pointer as well, so the callers may read the shape's fields once this is true.
bool HasPlace(const PhysicsShapeAuthoring* shape) {
    using enum PhysicsShapeType;
    return shape && (shape->Shape == Box || shape->Shape == Sphere || shape->Shape == Cylinder ||
                     shape->Shape == Plane);
}

} // namespace

glm::vec3 PhysicsAuthoringUtils::GetShapeCenter(const PhysicsShapeAuthoring* shape) {
    return HasPlace(shape) ? shape->Center : glm::vec3(0);
}

glm::quat PhysicsAuthoringUtils::GetShapeOrientation(const PhysicsShapeAuthoring* shape) {
    return HasPlace(shape) ? Math::FromEuler(shape->Rotation) : Math::Identity;
}

PhysicsShapeDescription PhysicsAuthoringUtils::GetShapeDescription(const SceneObject& object,
                                                                   const glm::vec3& size) {
    // The size is the full length of each edge, hence the half: (2, 4, 6) becomes (1, 2, 3).
    return {object.Position(), object.Rotation(), size * 0.5f};
}

std::optional<glm::vec3> PhysicsAuthoringUtils::GetDefaultInertiaTensor(const PhysicsShapeAuthoring* shape,
                                                                        float mass) {
    if (!shape || shape->Shape != PhysicsShapeType::Sphere) return {};
    // A solid sphere has 2/5 of mass times radius squared about every axis: mass 10 and radius 0.5
    // give 1.
    return glm::vec3(0.4f * mass * shape->Radius * shape->Radius);
}

} // namespace Quarvel::Gameplay::Core::Logic
