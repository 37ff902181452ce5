#include "presentation/world/contact_shades.h"

#include "engine/time/frame_loop.h"

namespace Quarvel {

using namespace Engine;

void ContactShades::Add(const glm::vec3& foot, float reach, float power) {
    if (std::exchange(_frame, MainLoop().Clock.Frame) != MainLoop().Clock.Frame) _shades.clear();
    if (power > 0) _shades.push_back({foot, reach, power});
}

Bounds ContactShades::WorldBounds() const {
    Bounds bounds;
    if (_frame != MainLoop().Clock.Frame) return bounds;
    for (const Shade& shade : _shades)
        bounds.Add(shade.Foot, shade.Reach);
    return bounds;
}

PlacedMesh ContactShades::Place(const View& /*view*/) {
    MeshData data;
    for (const Shade& shade : _shades) {
        // The shader lays each vertex on the floor, which may bend below the middle.
        for (const glm::vec2& corner : {glm::vec2(0), {0, 1}, {1, 0}, {1, 1}}) {
            const std::size_t first = data.Vertices.size();
            data.AddQuad({.Color = Color(1, 1, 1, shade.Power).Packed()}, {});
            for (MeshVertex& vertex : std::span(data.Vertices).subspan(first)) {
                vertex.Position = shade.Foot;
                vertex.Uv += corner - 1.f;
                vertex.Normal = shade.Reach * glm::vec3(vertex.Uv.x, 0, vertex.Uv.y);
            }
        }
    }
    _mesh.Set(data);
    return {&_mesh};
}

} // namespace Quarvel
