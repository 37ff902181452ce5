/*
 * Copies the entity's position and rotation onto the object whenever the match reports them, on
 * request keeping only the heading.
 */
#include "presentation/match_views/objects/transform_view.h"

#include "engine/math/rotation.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(TransformViewOutputComponent);

TransformViewOutputComponent::TransformViewOutputComponent() {
    _place.On<"Position">([this](const glm::vec3& position) { Object().SetPosition(position); });
    _place.On<"Rotation">([this](const glm::quat& rotation) {
        const glm::vec3 ahead = rotation * Math::Forward;
        // Dropping the height of the forward direction leaves the heading alone, without pitch or
        // roll.
        Object().SetRotation(_staysUpright ? Math::LookRotation({ahead.x, 0, ahead.z}) : rotation);
    });
}

} // namespace Quarvel
