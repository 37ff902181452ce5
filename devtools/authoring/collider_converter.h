// For level objects that come with plain colliders: makes shapes of the match's physics of them.
#pragma once

#include "engine/physics/physics_authoring.h"

namespace Quarvel {

/// One that is none of the four kinds below can't be converted.
class ImportedCollider : public Engine::SceneComponent {
public:
    bool IsTrigger = false;
    glm::vec3 Center{0};
    FIELDS(ImportedCollider, IsTrigger, Center);
};

struct ImportedSphereCollider final : ImportedCollider {
    float Radius = 0.5f;
    FIELDS_OF(ImportedSphereCollider, ImportedCollider, Radius);
};

struct ImportedBoxCollider final : ImportedCollider {
    glm::vec3 Size{1};
    FIELDS_OF(ImportedBoxCollider, ImportedCollider, Size);
};

struct ImportedCapsuleCollider final : ImportedCollider {
    float Radius = 0.5f;
    float Height = 1;  ///< with its round ends
    int Direction = 1; ///< the axis that it lies along: x, y or z
    FIELDS_OF(ImportedCapsuleCollider, ImportedCollider, Radius, Height, Direction);
};

struct ImportedMeshCollider final : ImportedCollider {
    std::vector<glm::vec3> Vertices;
    std::vector<int> Indices; ///< three a triangle
    FIELDS_OF(ImportedMeshCollider, ImportedCollider, Vertices, Indices);
};

/// It works by itself, and then is gone: in a scene when it comes to life, in a template when that is baked.
class ColliderToPhysicsShapeConverter final : public Engine::SceneComponent {
public:
    /// Only objects on this layer are converted. Triggers, and colliders that are switched off, stay.
    static constexpr int StaticLayer = 8;

    void Convert();
    void Bake(Engine::Baker&) override { Convert(); }

private:
    void OnCreate() override { Convert(); }
    void ConvertTree(Engine::SceneObject& object) const;

    bool _includeChildren = true;
    FIELDS(ColliderToPhysicsShapeConverter, _includeChildren);
};

} // namespace Quarvel
