// Lets one see through some blocks of a mesh, or through all to the player's hero.
#pragma once

#include "engine/rendering/renderer.h"

namespace Quarvel {

/// The blocks' texture or the renderer's overrides tell how clear each is. What is clear is left out, and
/// then drawn once more in other ways.
class SeenThrough {
public:
    /// Each way is the end of a material's name. The depth of what is clear comes first, or its inner parts
    /// would show.
    SeenThrough(Engine::MeshRenderer& renderer, std::initializer_list<const char*> ways);
    void Show(bool isSeenThrough);

private:
    Engine::MeshRenderer* _renderer;
    Engine::MeshRenderer::MaterialList _added; ///< packaged, so that all are ready before a match
    bool _isShown = false;
};

} // namespace Quarvel
