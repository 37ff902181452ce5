#include "engine/ecs/transform.h"

#include "engine/ecs/world.h"

namespace Engine {

REGISTER_SYSTEM(TransformSystem);

glm::mat4 LocalTransform::ToMatrix() const {
    glm::mat4 matrix = glm::mat4_cast(Rotation);
    matrix[0] *= Scale;
    matrix[1] *= Scale;
    matrix[2] *= Scale;
    matrix[3] = glm::vec4(Position, 1);
    return matrix;
}

glm::mat4 Transforms::ComputeWorldMatrix(const EntityManager& entities, Entity entity) {
    const auto* transform = entities.Find<LocalTransform>(entity);
    glm::mat4 matrix = transform ? transform->ToMatrix() : glm::mat4(1);
    if (const auto* post = entities.Find<PostTransformMatrix>(entity)) matrix = matrix * post->Value;
    const auto* parent = entities.Find<Parent>(entity);
    return parent ? ComputeWorldMatrix(entities, parent->Value) * matrix : matrix;
}

std::vector<Entity> Transforms::Children(EntityManager& entities, Entity parent) {
    std::vector<Entity> children;
    for (auto [entity, link] : entities.Each<const Parent, IncludeDisabled, IncludeTemplates>()) {
        if (link.Value == parent) children.push_back(entity);
    }
    return children;
}

void TransformSystem::OnUpdate() {
    for (auto [entity, transform, world] : Entities().Each<const LocalTransform, LocalToWorld>()) {
        world.Value = Transforms::ComputeWorldMatrix(Entities(), entity);
    }
}

} // namespace Engine
