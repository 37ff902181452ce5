#include "presentation/world/footprints.h"

namespace Quarvel {

using namespace Engine;

void Footprints::Show(const std::vector<std::pair<LevelBlock, float>>& cover) {
    if (cover.empty() && _bounds.IsEmpty()) return;
    constexpr float around = 0.15f, corner = 0.25f; // metres
    MeshData data;
    _bounds = {};
    for (const auto& [block, strength] : cover) {
        const glm::vec2 half = glm::vec2(block.Size.x, block.Size.z) / 2.f, reach = half + around;
        const float narrow = std::min(half.x, half.y),
                    radius = block.IsRound ? narrow : std::min(narrow, corner);
        data.AddQuad({.Normal = {half, radius}, .Color = Color(1, 1, 1, strength).Packed()},
                     {block.ToWorld({-reach.x, 0, -reach.y}), block.ToWorld({-reach.x, 0, reach.y}),
                      block.ToWorld({reach.x, 0, reach.y}), block.ToWorld({reach.x, 0, -reach.y})});
        for (MeshVertex& vertex : std::span(data.Vertices).last(4)) {
            vertex.Uv = (2.f * vertex.Uv - 1.f) * reach;
            _bounds.Add(vertex.Position);
        }
    }
    _mesh.Set(data);
}

} // namespace Quarvel
