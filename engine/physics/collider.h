// The shapes by which an entity touches others. With a PhysicsCollider and a LocalTransform, an entity is a
// body: a fixed one, unless body.h's components say more.
//
// Shapes are plain values in the body's own space (the entity's scale comes on top). Change them in place,
// for this entity only; the next simulation sees it.
#pragma once

#include <memory>
#include <optional>
#include <string_view>
#include <variant>
#include <vector>

#include <glm/gtc/quaternion.hpp>
#include <glm/vec3.hpp>

#include "engine/ecs/component_type.h"
#include "engine/physics/collision_filter.h"

namespace Engine {

struct SphereShape {
    glm::vec3 Center{0};
    float Radius = 0.5f;

    bool operator==(const SphereShape&) const = default;
};

/// All points within the radius of the line between two ends.
struct CapsuleShape {
    glm::vec3 Vertex0{0, -0.5f, 0};
    glm::vec3 Vertex1{0, 0.5f, 0};
    float Radius = 0.5f;

    bool operator==(const CapsuleShape&) const = default;
};

struct BoxShape {
    glm::vec3 Center{0};
    glm::quat Orientation{1, 0, 0, 0};
    glm::vec3 Size{1}; ///< a size may be 0

    bool operator==(const BoxShape&) const = default;
};

/// Stands along its own y axis.
struct CylinderShape {
    glm::vec3 Center{0};
    glm::quat Orientation{1, 0, 0, 0};
    float Height = 1;
    float Radius = 0.5f;

    bool operator==(const CylinderShape&) const = default;
};

/// The tightest hull around some points, shared by all colliders made of them.
struct ConvexShape {
    std::shared_ptr<const std::vector<glm::vec3>> Points;

    bool operator==(const ConvexShape&) const = default;
};

/// Triangles without an inside, for what doesn't move: the ground of a level.
struct TriangleMesh {
    std::vector<glm::vec3> Vertices;
    std::vector<int> Indices; ///< three a triangle

    mutable std::shared_ptr<void> Tree; ///< the physics' own, made at the first use
};
struct MeshShape {
    std::shared_ptr<const TriangleMesh> Mesh;

    bool operator==(const MeshShape&) const = default;
};

using ColliderShape =
    std::variant<SphereShape, CapsuleShape, BoxShape, CylinderShape, ConvexShape, MeshShape>;

/// What happens where a shape touches another one.
enum class CollisionResponse : std::uint8_t {
    Collide,
    RaiseTriggerEvents,          ///< a sensor: touches without pushing
    CollideRaiseCollisionEvents, ///< collides, and reports it
    None,                        ///< only queries see the shape
};
constexpr bool IsSolid(CollisionResponse response) {
    return response == CollisionResponse::Collide ||
           response == CollisionResponse::CollideRaiseCollisionEvents;
}

struct PhysicsMaterial {
    float Friction = 0.5f;
    float Restitution = 0;
    CollisionResponse Response = CollisionResponse::Collide;
    std::uint8_t CustomTags = 0; ///< flags that mean something to the game only; queries tell them

    bool operator==(const PhysicsMaterial&) const = default;
};

struct ColliderPart {
    ColliderShape Shape;
    PhysicsMaterial Material;
    Entity Source; ///< the entity that brought this part, where a body was built of several

    bool operator==(const ColliderPart&) const = default;

    template<class T>
    T* As() {
        return std::get_if<T>(&Shape);
    }
    template<class T>
    const T* As() const {
        return std::get_if<T>(&Shape);
    }
};

struct BoundingBox {
    glm::vec3 Min{0};
    glm::vec3 Max{0};
};

struct PhysicsCollider {
    std::vector<ColliderPart> Parts; ///< none: the collider is invalid and touches nothing
    CollisionFilter Filter;

    PhysicsCollider() = default;
    explicit PhysicsCollider(ColliderShape shape, CollisionFilter filter = {}, PhysicsMaterial material = {})
        : Parts{{std::move(shape), material, {}}}, Filter(filter) {}

    bool operator==(const PhysicsCollider&) const = default;

    bool IsValid() const { return !Parts.empty(); }

    /// The first part of this shape, or null: collider.Find<SphereShape>()->As<SphereShape>()->Radius = 2.
    template<class T>
    ColliderPart* Find() {
        for (ColliderPart& part : Parts) {
            if (part.As<T>()) return &part;
        }
        return nullptr;
    }
    template<class T>
    const ColliderPart* Find() const {
        return const_cast<PhysicsCollider*>(this)->Find<T>();
    }

    /// "Sphere", "Box" and so on, "Compound" for several parts.
    std::string_view TypeName() const;
    /// In the body's own space.
    BoundingBox Bounds() const;

    struct Nearest {
        glm::vec3 Position; ///< in the body's own space
        float Distance;     ///< 0 or less inside
    };
    /// The nearest point of the nearest part, if one lies within the distance.
    std::optional<Nearest> NearestPoint(const glm::vec3& localPoint, float maximumDistance) const;

    void RemapEntities(const EntityRemap& remap) {
        for (ColliderPart& part : Parts)
            remap.Apply(part.Source);
    }
};

} // namespace Engine
