/*
 * Turns position, rotation and scale into matrices and multiplies them up the chain of parents.
 * TransformSystem does this for each entity that its query finds and reuses a parent's matrix if
 * this update has already computed it. Otherwise it climbs the chain with ComputeWorldMatrix,
 * which reads no stored world matrix.
 */
#include "engine/ecs/transform.h"

#include "engine/ecs/world.h"
#include "engine/math/matrix.h"

namespace Engine {

REGISTER_SYSTEM(TransformSystem);

glm::mat4 LocalTransform::ToMatrix() const {
    glm::mat4 matrix = glm::mat4_cast(Rotation);
    // Scaling the columns of the rotation applies the scale first, then the rotation, then the
    // position. With scale 2, position (5, 0, 0) and no rotation, the point (1, 0, 0) lands at (7,
    // 0, 0).
    matrix[0] *= Scale;
    matrix[1] *= Scale;
    matrix[2] *= Scale;
    matrix[3] = glm::vec4(Position, 1);
    return matrix;
}

namespace {

/// Within the parent.
glm::mat4 ComputeOwnMatrix(const EntityManager& entities, Entity entity) {
    const auto* transform = entities.Find<LocalTransform>(entity);
    glm::mat4 matrix = transform ? transform->ToMatrix() : glm::mat4(1);
    const auto* post = entities.Find<PostTransformMatrix>(entity);
    return post ? Math::Product(matrix, post->Value) : matrix;
}

} // namespace

glm::mat4 Transforms::ComputeWorldMatrix(const EntityManager& entities, Entity entity) {
    glm::mat4 matrix = ComputeOwnMatrix(entities, entity);
    const auto* parent = entities.Find<Parent>(entity);
    // The recursion ends at an entity without a Parent, so the links must never form a circle.
    return parent ? Math::Product(ComputeWorldMatrix(entities, parent->Value), matrix) : matrix;
}

std::vector<Entity> Transforms::Children(EntityManager& entities, Entity parent) {
    std::vector<Entity> children;
    for (auto [entity, link] : entities.Each<const Parent, IncludeDisabled, IncludeTemplates>()) {
        if (link.Value == parent) children.push_back(entity);
    }
    return children;
}

void TransformSystem::OnUpdate() {
    // Without this, matrices of the last update would pass for ready ones.
    _computed.clear();
    for (auto [entity, transform, world] : Entities().Each<const LocalTransform, LocalToWorld>()) {
        // Most parents are older than their children, so that a chain of bones needn't be climbed for each.
        const auto* parent = Entities().Find<Parent>(entity);
        // The size is tested first because the list reaches only as far as the highest index
        // computed so far. The whole entity is compared, not just its index. A parent that the
        // loop doesn't visit is never ready, and its chain is climbed.
        bool isParentReady = parent && parent->Value.Index < _computed.size() &&
                             _computed[parent->Value.Index] == parent->Value;
        world.Value = ComputeOwnMatrix(Entities(), entity);
        if (parent)
            world.Value =
                Math::Product(isParentReady ? Entities().Get<LocalToWorld>(parent->Value).Value
                                            : Transforms::ComputeWorldMatrix(Entities(), parent->Value),
                              world.Value);
        if (entity.Index >= _computed.size()) _computed.resize(entity.Index + 1);
        _computed[entity.Index] = entity;
    }
}

} // namespace Engine
