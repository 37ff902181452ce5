/*
 * Answers for a camera from its object and fields: what it sees, and where points land on its
 * target. OnEnable enters it in the stage's list, which Main searches for the topmost.
 */
#include "engine/rendering/camera.h"

#include "engine/graphics/screen.h"
#include "engine/rendering/stage.h"

namespace Engine {

REGISTER_CONTENT(Camera);
REGISTER_CONTENT(AmbientOcclusion);

void Camera::OnEnable() {
    MainStage().Cameras.Enter(*this);
}

Camera* Camera::Main() {
    Camera* topmost = nullptr;
    for (Camera* camera : MainStage().Cameras.All()) {
        // With equal orders, the later one in the list wins.
        if (camera->DrawsOnScreen() && (!topmost || camera->Order >= topmost->Order)) topmost = camera;
    }
    return topmost;
}

RenderTexture* Camera::TargetTexture() {
    if (DrawsOnScreen()) return nullptr;
    _texture.Resize(TextureSize);
    return &_texture;
}

LayerMask Camera::SeenLayers() const {
    // Starts from nothing when layers are listed; one that AllLayers lacks is skipped before the
    // shift.
    LayerMask mask = Layers.empty() ? AllLayers : 0;
    for (int layer : Layers)
        mask |= HasLayer(AllLayers, layer) ? 1u << layer : 0;
    return mask;
}

glm::ivec2 Camera::Pixels() const {
    return DrawsOnScreen() ? MainScreen().Size() : TextureSize;
}

View Camera::View() const {
    return {Object().Position(),
            Object().Rotation(),
            FieldOfView,
            OrthographicSize,
            Near,
            Far,
            Pixels(),
            Closeness};
}

glm::vec3 Camera::WorldToScreenPoint(const glm::vec3& point) const {
    // The factor 1 leaves z as the viewport point had it.
    return WorldToViewportPoint(point) * glm::vec3(Pixels(), 1);
}

} // namespace Engine
