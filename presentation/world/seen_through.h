// Lets one see through some blocks of a mesh, or what is under them.
#pragma once

#include "engine/rendering/renderer.h"

namespace Quarvel {

/// The blocks' texture or the renderer's overrides tell how clear each is.
class SeenThrough {
public:
    enum Extent {
        Whole,
        AroundHero, ///< for what is larger than he, and has others on it
        Under,      ///< it isn't seen through, but under what is so around him
    };

    SeenThrough(Engine::MeshRenderer& renderer, Extent extent);
    /// What is clear is left out, and then drawn once more, over all but him.
    void Show(bool isAnyClear);

private:
    Engine::MeshRenderer* _renderer;
    Engine::MeshRenderer::MaterialList _usual, _parted; ///< packaged, so that all are ready before a match
};

} // namespace Quarvel
