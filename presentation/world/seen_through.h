// Lets one see through some blocks of a mesh.
#pragma once

#include "engine/rendering/renderer.h"

namespace Quarvel {

/// The blocks' texture or the renderer's overrides tell how clear each is.
class SeenThrough {
public:
    explicit SeenThrough(Engine::MeshRenderer& renderer);
    /// What is clear is left out, and then drawn once more, over all but him.
    void Show(bool isAnyClear);

private:
    Engine::MeshRenderer* _renderer;
    Engine::MeshRenderer::MaterialList _usual, _parted; ///< packaged, so that all are ready before a match
};

} // namespace Quarvel
