/*
 * Reads and sets the world place of an entity through references to its components. Without a
 * parent, local and world are the same, so the local transform is used and a change is seen at
 * once by the next read. With a parent, reads come from the computed matrix and the setters change
 * nothing.
 */
#include "simulation/basics/quar_transform_aspect.h"

namespace Quarvel::Gameplay::Core::Logic {

std::optional<QuarTransformAspect> QuarTransformAspect::Find(const EntityManager& entities, Entity entity) {
    // Both components are checked because the constructor fetches both and throws if one is
    // missing.
    if (!entities.Has<Engine::LocalTransform>(entity) || !entities.Has<LocalToWorld>(entity)) return {};
    return QuarTransformAspect(entities, entity);
}

Engine::LocalTransform QuarTransformAspect::WorldTransform() const {
    if (!HasParent) return LocalTransform;
    return {WorldPosition(), 1, WorldRotation()};
}

glm::vec3 QuarTransformAspect::WorldPosition() const {
    // The fourth column of the matrix holds the translation.
    return HasParent ? glm::vec3(LocalToWorldMatrix[3]) : LocalTransform.Position;
}

glm::quat QuarTransformAspect::WorldRotation() const {
    if (!HasParent) return LocalTransform.Rotation;
    // Columns 2 and 1 are the directions of the local z and y axes, taken as forward and up.
    return Math::LookRotation(LocalToWorldMatrix[2], LocalToWorldMatrix[1]);
}

bool QuarTransformAspect::MayMove(const char* what) const {
    if (HasParent) Log::Error("Setting world {0} for parented entity failed: not implemented", what);
    return !HasParent;
}

void QuarTransformAspect::SetWorldTransform(const Engine::LocalTransform& transform) {
    if (MayMove("transform")) LocalTransform = transform;
}

void QuarTransformAspect::SetWorldPosition(const glm::vec3& position) {
    if (MayMove("position")) LocalTransform.Position = position;
}

void QuarTransformAspect::SetWorldRotation(const glm::quat& rotation) {
    if (MayMove("rotation")) LocalTransform.Rotation = rotation;
}

} // namespace Quarvel::Gameplay::Core::Logic
