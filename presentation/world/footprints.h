// What is left on the floor of cover that has made way, which still stops shots: a light shade.
#pragma once

#include "engine/rendering/renderer.h"
#include "presentation/world/level_blocks.h"

namespace Quarvel {

class Footprints final : public Engine::Renderer {
public:
    /// From now on, each as clearly as a share of the usual.
    void Show(const std::vector<std::pair<LevelBlock, float>>& cover);

    Engine::Bounds WorldBounds() const override { return _bounds; }
    Engine::PlacedMesh Place(const Engine::View& /*view*/) override { return {&_mesh}; }

private:
    std::string_view UsualMaterial() const override { return "Materials/Footprint"; }

    Engine::Bounds _bounds;
    Engine::Mesh _mesh;
};

} // namespace Quarvel
