// Bodies as authored on scene objects: shapes say what can be touched, a body makes them move.
//
// A body takes in the shapes of its own object and of those below it, up to the next body. Where there is no
// body, the topmost shape does the same and stands still.
#pragma once

#include "engine/physics/body.h"
#include "engine/physics/physics_categories.h"
#include "engine/scenes/assets.h"
#include "engine/scenes/mirrored.h"

namespace Engine {

ENUM_NAMES(CollisionResponse, Collide, RaiseTriggerEvents, CollideRaiseCollisionEvents, None);

/// What a shape is made of and whom it meets.
struct PhysicsSurface {
    PhysicsCategories BelongsTo = PhysicsCategories::Everything;
    PhysicsCategories CollidesWith = PhysicsCategories::Everything;
    CollisionResponse Response = CollisionResponse::Collide;
    float Friction = 0.5f;
    float Restitution = 0;
    std::uint8_t CustomTags = 0;
    FIELDS(PhysicsSurface, BelongsTo, CollidesWith, Response, Friction, Restitution, CustomTags);

    CollisionFilter Filter() const {
        return {static_cast<std::uint32_t>(BelongsTo), static_cast<std::uint32_t>(CollidesWith), 0};
    }
    PhysicsMaterial Material() const { return {Friction, Restitution, Response, CustomTags}; }
};

/// A surface that many shapes share.
class PhysicsMaterialTemplate : public Asset, public PhysicsSurface {
    FIELDS_OF(PhysicsMaterialTemplate, PhysicsSurface);
};

enum class PhysicsShapeType { Box, Capsule, Sphere, Cylinder, Plane, ConvexHull, Mesh };
ENUM_NAMES(PhysicsShapeType, Box, Capsule, Sphere, Cylinder, Plane, ConvexHull, Mesh);

class PhysicsShapeAuthoring : public SceneComponent, public PhysicsSurface, public IMirrored {
public:
    PhysicsShapeType Shape = PhysicsShapeType::Box;
    glm::vec3 Center{0};
    glm::vec3 Rotation{0}; ///< Euler angles in degrees; capsules and cylinders stand upright without
    glm::vec3 Size{1};     ///< of boxes and planes, which have no height
    float Radius = 0.5f;
    float Height = 1; ///< of a capsule with its round ends
    std::vector<glm::vec3> Vertices;
    std::vector<int> Indices; ///< of meshes, three a triangle
    Ref<PhysicsMaterialTemplate> Template;

    /// The template's when there is one, else the shape's own.
    const PhysicsSurface& Surface() const {
        return Template ? static_cast<const PhysicsSurface&>(*Template) : *this;
    }
    void Bake(Baker& baker) override;
    void Mirror() override;

    FIELDS_OF(PhysicsShapeAuthoring, PhysicsSurface, Shape, Center, Rotation, Size, Radius, Height, Vertices,
              Indices, Template);
};

enum class PhysicsMotion {
    Dynamic,
    Kinematic, ///< moves as its velocity says, whatever it hits
    Static
};
ENUM_NAMES(PhysicsMotion, Dynamic, Kinematic, Static);

class PhysicsBodyAuthoring : public SceneComponent {
public:
    PhysicsMotion Motion = PhysicsMotion::Dynamic;
    float Mass = 1;
    float GravityFactor = 1;
    float LinearDamping = 0;
    float AngularDamping = 0;

    void Bake(Baker& baker) override;

    FIELDS(PhysicsBodyAuthoring, Motion, Mass, GravityFactor, LinearDamping, AngularDamping);
};

} // namespace Engine
