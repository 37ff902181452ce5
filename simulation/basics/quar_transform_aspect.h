// Where an entity is in the world, and how to move it there. Good until one of its components is removed.
//
// The place of an entity with a parent is the one that was last computed for it, at the end of the frame or
// by CustomLocalToWorldSystem. In the world such an entity can't be moved, only within its parent.
#pragma once

#include <optional>

#include "engine/ecs/transform.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

class QuarTransformAspect {
public:
    /// Throws when the entity has no transform.
    QuarTransformAspect(const EntityManager& entities, Entity entity)
        : HasParent(entities.Has<Parent>(entity)),
          LocalTransform(entities.Get<Engine::LocalTransform>(entity)),
          LocalToWorldMatrix(entities.Get<LocalToWorld>(entity).Value) {}
    static std::optional<QuarTransformAspect> Find(const EntityManager& entities, Entity entity);

    const bool HasParent;
    Engine::LocalTransform& LocalTransform;
    const glm::mat4& LocalToWorldMatrix;

    /// The scale of an entity with a parent counts as 1.
    Engine::LocalTransform WorldTransform() const;
    glm::vec3 WorldPosition() const;
    glm::quat WorldRotation() const;
    // These only log an error when the entity has a parent.
    void SetWorldTransform(const Engine::LocalTransform& transform);
    void SetWorldPosition(const glm::vec3& position);
    void SetWorldRotation(const glm::quat& rotation);

    glm::vec3 Forward() const { return WorldRotation() * Math::Forward; }
    glm::vec3 Up() const { return WorldRotation() * Math::Up; }
    glm::vec3 Right() const { return WorldRotation() * Math::Right; }

    glm::mat4 LocalMatrix() const { return LocalTransform.ToMatrix(); }
    glm::mat4 InverseLocalMatrix() const { return glm::inverse(LocalMatrix()); }
    glm::mat4 WorldMatrix() const { return WorldTransform().ToMatrix(); }
    glm::mat4 InverseWorldMatrix() const { return glm::inverse(WorldMatrix()); }

private:
    /// False, with an error, when the entity has a parent.
    bool MayMove(const char* what) const;
};

} // namespace Quarvel::Gameplay::Core::Logic
