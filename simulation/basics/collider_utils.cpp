/*
 * Reads and changes the shapes inside an entity's collider and describes colliders as text. The
 * sphere and capsule methods go through Find, which takes the first part of the wanted shape and
 * logs an error if there is none; setters then do nothing and getters return 0. Changes are made
 * in place, on the shape that the collider holds.
 */
#include "simulation/basics/collider_utils.h"

#include "engine/physics/body.h"
#include "simulation/basics/quar_transform_aspect.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

/// The first part of this shape, or null with an error.
template<class Shape, class Collider>
auto Find(Collider& collider, std::string_view what) {
    // Collider is deduced with its constness, so the getters can share this with the setters.
    auto* part = collider.template Find<Shape>();
    if (!part) Log::Error("{0} failed: collider pointer is NULL", what);
    return part ? part->template As<Shape>() : nullptr;
}

} // namespace

glm::quat ColliderUtils::GetColliderRotation(const PhysicsCollider& collider) {
    // The mass of 1 is arbitrary: it scales the inertia but doesn't turn its axes.
    return collider.IsValid() ? PhysicsMass::Of(collider, 1).InertiaOrientation : Math::Identity;
}

glm::vec3 ColliderUtils::GetClosestPointOnColliderAABB(const EntityManager& entities, Entity entity,
                                                       const glm::vec3& position) {
    QuarTransformAspect transform(entities, entity);
    auto* collider = entities.Find<PhysicsCollider>(entity);
    if (!collider) return transform.WorldPosition();
    BoundingBox box = collider->Bounds();
    // The box is aligned with the entity's own axes, so the clamping is done there. In a box from
    // -1 to 1, local (3, 0.5, 0) becomes (1, 0.5, 0), while a point already inside comes back
    // unchanged. The result lies on or in the box, not necessarily on the shape.
    glm::vec3 local = transform.InverseWorldMatrix() * glm::vec4(position, 1);
    return transform.WorldMatrix() * glm::vec4(glm::clamp(local, box.Min, box.Max), 1);
}

ColliderPart* ColliderUtils::GetChildCollider(const EntityManager& entities, Entity body, Entity child) {
    auto* collider = entities.Find<PhysicsCollider>(body);
    if (!collider) return nullptr;
    auto& parts = collider->Parts;
    // If the child brought several parts, the first is returned. It is the body's own part, so
    // changes to it change the body.
    auto found = std::find_if(parts.begin(), parts.end(), [&](auto& part) { return part.Source == child; });
    return found != parts.end() ? &*found : nullptr;
}

void ColliderUtils::SetSphereRadius(PhysicsCollider& collider, float radius) {
    if (auto* sphere = Find<SphereShape>(collider, "Sphere collider radius modification"))
        sphere->Radius = radius;
}

// Sets the radius itself, not a factor. The end points stay, so the whole height changes too: with
// ends 1 apart, going from 0.5 to 0.7 takes it from 2 to 2.4.
void ColliderUtils::SetCapsuleUniformScale(PhysicsCollider& collider, float radius) {
    if (auto* capsule = Find<CapsuleShape>(collider, "Capsule scale")) capsule->Radius = radius;
}

void ColliderUtils::SetCapsuleParams(PhysicsCollider& collider, float height, float radius,
                                     const glm::vec3& center) {
    auto* capsule = Find<CapsuleShape>(collider, "Capsule params midification");
    if (!capsule) return;
    // The distance between the centres of the two round ends. Height 2, radius 0.5 and center.y 1
    // give a length of 1 and ends at 0.5 and 1.5, so the capsule reaches from 0 to 2. The height
    // must be at least twice the radius, or the ends change places.
    float length = height - 2 * radius;
    capsule->Vertex0.y = center.y - length / 2;
    capsule->Vertex1.y = capsule->Vertex0.y + length;
    capsule->Radius = radius;
}

float ColliderUtils::GetCapsuleRadius(const PhysicsCollider& collider) {
    auto* capsule = Find<CapsuleShape>(collider, "Capsule radius retrieval");
    return capsule ? capsule->Radius : 0;
}

float ColliderUtils::GetCapsuleHeight(const PhysicsCollider& collider) {
    auto* capsule = Find<CapsuleShape>(collider, "Capsule height retrieval");
    return capsule ? 2 * capsule->Radius + glm::distance(capsule->Vertex0, capsule->Vertex1) : 0;
}

std::string ColliderUtils::ToString(const PhysicsCollider& collider) {
    if (!collider.IsValid()) return "invalid collider";
    return fmt::format("type: {0}\n {1}", collider.TypeName(), ToString(collider.Filter));
}

std::string ColliderUtils::ToString(const CollisionFilter& filter) {
    std::string text;
    for (auto [name, mask] :
         {std::pair("belongsTo", filter.BelongsTo), {"collidesWith", filter.CollidesWith}}) {
        text += fmt::format("{0}:\n", name);
        // One line for each bit, lowest first: a mask of 5 has True at 0 and 2.
        for (int bit = 0; bit < 32; bit++)
            text += fmt::format("[{0}]: {1}\n", bit, (mask >> bit & 1) != 0 ? "True" : "False");
    }
    return text;
}

} // namespace Quarvel::Gameplay::Core::Logic
