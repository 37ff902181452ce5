// Draws renderers as one view sees them: first what the sun sees, for the shadows, then the solid things from
// near to far, the sky, and the translucent ones from far to near.
#pragma once

#include "engine/graphics/gpu.h"
#include "engine/rendering/camera.h"
#include "engine/rendering/effects/sprite_mask.h"
#include "engine/rendering/light.h"
#include "engine/rendering/projector.h"
#include "engine/rendering/renderer.h"

namespace Engine {

/// All that goes into one picture.
struct Shot {
    Engine::View View;
    std::vector<Renderer*> Renderers;
    std::vector<const Room*> Rooms;
    std::vector<const Projector*> Projectors;
    std::vector<SpriteMask*> SpriteMasks;
    const Engine::Atmosphere* Atmosphere = nullptr;
    bool ShowsSky = false;
    bool IsSunMirrored = false; ///< across x
    Color ClearColor = Color::Clear;
    const RenderTexture* ShadowMap = nullptr; ///< none: no shadows
    float ShadowDistance = 60;
    Engine::ShadowFit ShadowFit = ShadowFit::Close;
    float ClearTo = 0; ///< metres from the eye within which bodies dissolve, where their shader can; a
                       ///< material may know better
};

/// Into the current target, which needs depth. Tells whether anything solid dissolves, in a pattern that is
/// to be blurred.
bool Paint(Gpu& gpu, const Shot& shot);

} // namespace Engine
