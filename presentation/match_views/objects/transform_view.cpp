#include "presentation/match_views/objects/transform_view.h"

namespace Quarvel {

REGISTER_CONTENT(TransformViewOutputComponent);

TransformViewOutputComponent::TransformViewOutputComponent() {
    _place.On<"Position">([this](const glm::vec3& position) { Object().SetPosition(position); });
    _place.On<"Rotation">([this](const glm::quat& rotation) { Object().SetRotation(rotation); });
}

} // namespace Quarvel
