// Lets the cameras of all scenes draw into a display, for as long as it is kept:
//
//     Display display({.Title = "Game"});
//     SceneDrawing drawing(display);
#pragma once

#include "engine/window/display.h"

namespace Engine {

class Camera;

struct DrawingQuality {
    int Samples = 1; ///< a pixel; with one, edges are smoothed by a filter, if at all
    bool HasEdgeFilter = false;
    int ShadowMapSize = 0; ///< 0 for no shadows

    /// Several samples on a graphics card; they would double the time of a software rasteriser.
    static DrawingQuality For(const Gpu& gpu);
};

class SceneDrawing {
public:
    /// The display must outlive it.
    explicit SceneDrawing(Display& display);

    DrawingQuality Quality;

    /// Has the driver compile all packaged materials now, rather than in the frame that first shows one.
    void WarmUp();

private:
    void DrawCameras(Gpu& gpu);
    void Draw(Gpu& gpu, Camera& camera);
    /// Into the current target, through these filters.
    void Copy(Gpu& gpu, const Camera& camera, const RenderTexture& source, const std::string& filters,
              Blend blend);
    /// Kept while it is used in every frame.
    RenderTexture& Canvas(glm::ivec2 size);
    /// Null for no shadows.
    const RenderTexture* ShadowMap();

    struct KeptCanvas {
        RenderTexture Texture;
        bool IsUsed = true;
    };
    Display& _display;
    std::map<std::pair<int, int>, KeptCanvas> _canvases;
    RenderTexture _shadowMap{{1, 1}, RenderTexture::Holds::Shadow};
    RenderTexture _depth{{1, 1}, RenderTexture::Holds::Depth};
    RenderTexture _smoothed{{1, 1}}; ///< a canvas that is then stretched
    Subscription _drawing;
};

} // namespace Engine
