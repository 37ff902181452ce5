// Lets one see through some blocks of a mesh.
#pragma once

#include "engine/rendering/renderer.h"

namespace Quarvel {

/// The blocks' texture or the renderer's overrides tell how clear each is. What is clear is left out, and
/// then drawn once more, translucent.
class SeenThrough {
public:
    explicit SeenThrough(Engine::MeshRenderer& renderer);
    void Show(bool isSeenThrough);

private:
    Engine::MeshRenderer* _renderer;
    Engine::MeshRenderer::MaterialList _added; ///< packaged, so that all are ready before a match
    bool _isShown = false;
};

} // namespace Quarvel
