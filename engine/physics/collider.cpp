/*
 * Answers questions about a collider's geometry by building temporary Bullet shapes for its parts
 * at scale 1: its bounding box, the nearest point to a place, and how a mass spreads over it.
 * Nothing is kept between calls, so a changed part counts at once, but each call pays for building
 * the shapes again. The mass calculation rests on the boxes and on a volume estimate per part,
 * which serves only as a weight between parts.
 */
#include "engine/physics/collider.h"

#include <algorithm>

#include "engine/physics/body.h"
#include "engine/physics/bullet_shapes.h"

namespace Engine {

using namespace Physics;

namespace {

struct Volume {
    float operator()(const SphereShape& sphere) const {
        return 4.0f / 3 * SIMD_PI * sphere.Radius * sphere.Radius * sphere.Radius;
    }
    // The two round ends make one whole sphere, and the line between them is a cylinder. With
    // radius 0.5 and ends 1 apart that is about 0.52 + 0.79 = 1.31.
    float operator()(const CapsuleShape& capsule) const {
        return (*this)(SphereShape{{}, capsule.Radius}) +
               (*this)(CylinderShape{.Height = glm::distance(capsule.Vertex0, capsule.Vertex1),
                                     .Radius = capsule.Radius});
    }
    float operator()(const BoxShape& box) const { return box.Size.x * box.Size.y * box.Size.z; }
    float operator()(const CylinderShape& cylinder) const {
        return SIMD_PI * cylinder.Radius * cylinder.Radius * cylinder.Height;
    }
    // The volume of the hull's box, so a hull weighs more against other parts than its true volume
    // would.
    float operator()(const ConvexShape& convex) const {
        BoundingBox box = PhysicsCollider(convex).Bounds();
        return (*this)(BoxShape{.Size = box.Max - box.Min});
    }
    // A mesh has no inside. PhysicsMass::Of replaces it with a box before it asks for a volume.
    float operator()(const MeshShape&) const { return 0; }
};

} // namespace

std::string_view PhysicsCollider::TypeName() const {
    // The order must follow the alternatives of ColliderShape, because the variant's index picks
    // the name.
    constexpr std::string_view names[] = {"Sphere", "Capsule", "Box", "Cylinder", "Convex", "Mesh"};
    return Parts.size() == 1 ? names[Parts[0].Shape.index()] : "Compound";
}

BoundingBox PhysicsCollider::Bounds() const {
    BoundingBox bounds;
    for (std::size_t i = 0; i < Parts.size(); i++) {
        BulletPart part = MakePart(Parts[i], 0, 1, btTransform::getIdentity());
        btVector3 min, max;
        part.Shape->getAabb(part.Pose, min, max);
        // The first part sets the box instead of widening it. Otherwise the origin of the default
        // box would count too, and a part from 4 to 6 would give 0 to 6.
        bounds.Min = i == 0 ? FromBullet(min) : glm::min(bounds.Min, FromBullet(min));
        bounds.Max = i == 0 ? FromBullet(max) : glm::max(bounds.Max, FromBullet(max));
    }
    return bounds;
}

std::optional<PhysicsCollider::Nearest> PhysicsCollider::NearestPoint(const glm::vec3& localPoint,
                                                                      float maximumDistance) const {
    std::optional<Nearest> nearest;
    for (const ColliderPart& part : Parts) {
        BulletPart made = MakePart(part, 0, 1, btTransform::getIdentity());
        auto found = Distance(*made.Shape, made.Pose, ToBullet(localPoint), maximumDistance);
        // Inside a part the distance is 0 or less, so -0.2 beats 0.1. On a tie the earlier part
        // stays.
        if (!found || (nearest && nearest->Distance <= found->Distance)) continue;
        nearest = {FromBullet(found->Point), found->Distance};
    }
    return nearest;
}

PhysicsMass PhysicsMass::Of(const PhysicsCollider& collider, float mass) {
    // The compound holds plain pointers to its children. The vector below owns them and must keep
    // them while the compound is in use.
    btCompoundShape whole(false);
    std::vector<BulletPart> parts;
    std::vector<float> volumes;
    for (const ColliderPart& part : collider.Parts) {
        // A hull's or a mesh's mass lies in the middle of its box.
        BoundingBox box = PhysicsCollider(part.Shape).Bounds();
        btTransform middle = part.As<ConvexShape>() || part.As<MeshShape>()
                                 ? ToBullet((box.Min + box.Max) * 0.5f, glm::quat(1, 0, 0, 0))
                                 : PoseOf(part.Shape, 1);
        ColliderPart solid = part;
        if (part.As<MeshShape>()) solid.Shape = BoxShape{.Size = box.Max - box.Min};
        parts.push_back(MakePart(solid, 0, 1, middle));
        whole.addChildShape(middle, parts.back().Shape.get());
        // The lower limit keeps the sum above 0 when a box is flat, so that the division by it
        // stays defined.
        volumes.push_back(std::max(std::visit(Volume{}, solid.Shape), 1e-9f));
    }
    PhysicsMass result;
    result.InverseMass = 1 / mass;
    if (parts.empty()) return result;

    float all = 0;
    for (float volume : volumes)
        all += volume;
    // Volumes become masses here: 1 and 3 with a mass of 8 turn into 2 and 6. The principal axes
    // below need masses.
    for (float& volume : volumes)
        volume *= mass / all;
    btTransform frame = whole.getChildTransform(0);
    btVector3 inertia;
    if (parts.size() == 1) {
        parts[0].Shape->calculateLocalInertia(mass, inertia);
    } else {
        // Finds the common center of mass and the axes along which the inertia is diagonal, and
        // overwrites the frame with them.
        whole.calculatePrincipalAxisTransform(volumes.data(), frame, inertia);
    }
    result.CenterOfMass = FromBullet(frame.getOrigin());
    result.InertiaOrientation = FromBullet(frame.getRotation());
    result.InverseInertia = 1.0f / FromBullet(inertia);
    return result;
}

} // namespace Engine
