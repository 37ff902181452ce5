// Where an entity is: its own transform, relative to its parent when it has one, and the world matrix made of
// it.
#pragma once

#include <vector>

#include <glm/gtc/quaternion.hpp>
#include <glm/mat4x4.hpp>
#include <glm/vec3.hpp>

#include "engine/ecs/system.h"

namespace Engine {

struct LocalTransform {
    glm::vec3 Position{0};
    float Scale = 1;
    glm::quat Rotation{1, 0, 0, 0};

    glm::mat4 ToMatrix() const;
};

struct Parent {
    Entity Value;
};

/// A further matrix that the entity's own transform is followed by, for scales that aren't uniform.
struct PostTransformMatrix {
    glm::mat4 Value{1};
};

/// The world matrix as last computed: at the end of each frame's simulation, and where the game asks for it.
struct LocalToWorld {
    glm::mat4 Value{0};
};

namespace Transforms {

/// Computed anew from the entity's transform and those of its parents.
glm::mat4 ComputeWorldMatrix(const EntityManager& entities, Entity entity);
/// In creation order.
std::vector<Entity> Children(EntityManager& entities, Entity parent);

} // namespace Transforms

/// Recomputes every world matrix.
class TransformSystem : public System {
public:
    void OnUpdate() override;

private:
    std::vector<Entity> _computed; ///< in this update, by index
};

} // namespace Engine
