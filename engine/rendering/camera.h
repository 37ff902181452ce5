// A camera shows what lies along its object's +z, on the screen or in a texture of its own.
#pragma once

#include "engine/graphics/texture.h"
#include "engine/rendering/view.h"

namespace Engine {

enum class ShadowFit {
    Close,  ///< as tight around what is seen as can be: sharp, for cameras that stand still
    Stable, ///< always the same size: edges don't crawl while the camera moves
};
ENUM_NAMES(ShadowFit, Close, Stable);

class Camera : public SceneComponent {
public:
    float FieldOfView = 60;     ///< degrees from bottom to top
    float OrthographicSize = 0; ///< half the height that is seen; 0 for perspective
    float Near = 0.3f, Far = 1000;
    std::vector<int> Layers; ///< that it sees; none listed means all
    /// Where nothing is, not even a sky; what is below shines through a clear one.
    Color ClearColor = Color::Black;
    int Order = 0;             ///< higher ones are drawn later, and so on top
    glm::ivec2 TextureSize{0}; ///< with a size it draws into TargetTexture, not on the screen
    float ResolutionScale = 1; ///< draws fewer pixels, and stretches them
    float ShadowDistance = 60; ///< 0 for no shadows
    Engine::ShadowFit ShadowFit = ShadowFit::Close;
    bool HasDepthTexture = false; ///< for effects that ask how far away things are
    float Closeness = 1;          ///< above 1, models show their close-ups sooner
    bool ShowsEffects = true;     ///< particles, lines and trails, but for its own
    FIELDS(Camera, FieldOfView, OrthographicSize, Near, Far, Layers, ClearColor, Order, TextureSize,
           ResolutionScale, ShadowDistance, ShadowFit, HasDepthTexture, Closeness, ShowsEffects);

    /// The topmost of the running cameras that draw on the screen, or null.
    static Camera* Main();

    /// Null for a camera that draws on the screen.
    RenderTexture* TargetTexture();
    bool DrawsOnScreen() const { return TextureSize.x <= 0 || TextureSize.y <= 0; }
    LayerMask SeenLayers() const;
    Engine::View View() const;

    // See View. Screen points are the pixels of the camera's target.

    glm::vec3 WorldToViewportPoint(const glm::vec3& point) const { return View().WorldToViewport(point); }
    glm::vec3 WorldToScreenPoint(const glm::vec3& point) const;
    glm::vec2 ScreenToViewportPoint(glm::vec2 point) const { return point / glm::vec2(Pixels()); }
    Ray ViewportPointToRay(glm::vec2 point) const { return View().RayThrough(point); }
    Ray ScreenPointToRay(glm::vec2 point) const { return ViewportPointToRay(ScreenToViewportPoint(point)); }
    glm::ivec2 Pixels() const;

private:
    void OnEnable() override;

    RenderTexture _texture{{1, 1}, RenderTexture::Holds::Color};
};

/// Darkens corners in the picture of the camera on its object, while that has a depth texture.
class AmbientOcclusion : public SceneComponent {
public:
    float Reach = 1; ///< in metres
    float Strength = 1;
    FIELDS(AmbientOcclusion, Reach, Strength);
};

} // namespace Engine
