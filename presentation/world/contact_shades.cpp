#include "presentation/world/contact_shades.h"

#include "engine/time/frame_loop.h"

namespace Quarvel {

using namespace Engine;

void ContactShades::Add(const ContactShade& shade) {
    if (std::exchange(_frame, MainLoop().Clock.Frame) != MainLoop().Clock.Frame) _shades.clear();
    if (shade.Power > 0) _shades.push_back(shade);
}

Bounds ContactShades::WorldBounds() const {
    Bounds bounds;
    if (_frame != MainLoop().Clock.Frame) return bounds;
    for (const ContactShade& shade : _shades)
        bounds.Add(shade.Foot, glm::length(shade.Core + glm::max(shade.From, shade.To)));
    return bounds;
}

PlacedMesh ContactShades::Place(const View& /*view*/) {
    MeshData data;
    for (const ContactShade& shade : _shades) {
        // The shader lays each vertex on the floor, which may bend on the way there.
        const std::array<glm::vec2, 4> ways{-shade.Core - shade.From, -shade.Core, shade.Core,
                                            shade.Core + shade.To};
        const float sine = std::sin(glm::radians(shade.Yaw)), cosine = std::cos(glm::radians(shade.Yaw));
        for (int part = 0; part < 9; part++) {
            const glm::ivec2 corner(part % 3, part / 3);
            if (shade.Core == glm::vec2(0) && (corner.x == 1 || corner.y == 1)) continue;
            const std::size_t first = data.Vertices.size();
            data.AddQuad({.Color = Color(1, 1, 1, shade.Power).Packed()}, {});
            for (MeshVertex& vertex : std::span(data.Vertices).subspan(first)) {
                const glm::ivec2 at = corner + glm::ivec2(vertex.Uv);
                const glm::vec2 way(ways[at.x].x, ways[at.y].y);
                vertex.Position = shade.Foot;
                vertex.Uv = glm::vec2((at.x == 3) - (at.x == 0), (at.y == 3) - (at.y == 0));
                vertex.Normal = {way.x * cosine + way.y * sine, 0, way.y * cosine - way.x * sine};
            }
        }
    }
    _mesh.Set(data);
    return {&_mesh};
}

} // namespace Quarvel
