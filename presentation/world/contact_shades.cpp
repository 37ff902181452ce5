#include "presentation/world/contact_shades.h"

#include "engine/time/frame_loop.h"

namespace Quarvel {

using namespace Engine;

namespace {

/// As a net, of which the shader lays each knot on the floor. What is round may hang over an edge or a bend:
/// there wide meshes would be cut off by the floor, or stand out from it.
void Weave(const ContactShade& shade, MeshData& data) {
    const bool hasCore = shade.Core != glm::vec2(0); // it is between the middle two lines
    const int steps = hasCore ? 1 : 4, lines = 2 * steps + 1 + hasCore;
    const float sine = std::sin(glm::radians(shade.Yaw)), cosine = std::cos(glm::radians(shade.Yaw));
    const auto first = static_cast<std::uint32_t>(data.Vertices.size());
    auto shareAt = [&](int line) { return float(line - steps - (hasCore && line > steps)) / float(steps); };
    auto wayAt = [&](int line, int axis) {
        const bool isAhead = line > steps;
        return (isAhead ? shade.Core : -shade.Core)[axis] +
               shareAt(line) * (isAhead ? shade.To : shade.From)[axis];
    };
    for (int z = 0; z < lines; z++) {
        for (int x = 0; x < lines; x++) {
            const glm::vec2 way(wayAt(x, 0), wayAt(z, 1));
            data.Vertices.push_back(
                {.Position = shade.Foot,
                 .Normal = {way.x * cosine + way.y * sine, 0, way.y * cosine - way.x * sine},
                 .Color = Color(1, 1, 1, shade.Power).Packed(),
                 .Uv = {shareAt(x), shareAt(z)}});
            if (x == 0 || z == 0) continue;
            const std::uint32_t knot = first + z * lines + x, below = knot - lines;
            data.Indices.insert(data.Indices.end(), {below - 1, knot - 1, knot, below - 1, knot, below});
        }
    }
}

Bounds BoundsOf(const ContactShade& shade) {
    Bounds bounds;
    bounds.Add(shade.Foot, glm::length(shade.Core + glm::max(shade.From, shade.To)));
    return bounds;
}

} // namespace

void ContactShades::Add(const ContactShade& shade) {
    if (std::exchange(_frame, MainLoop().Clock.Frame) != MainLoop().Clock.Frame) _shades.clear();
    if (shade.Power > 0) _shades.push_back(shade);
}

Bounds ContactShades::WorldBounds() const {
    Bounds bounds;
    if (_frame != MainLoop().Clock.Frame) return bounds;
    for (const ContactShade& shade : _shades)
        bounds.Add(BoundsOf(shade));
    return bounds;
}

PlacedMesh ContactShades::Place(const View& view) {
    const Frustum seen(view.WorldToClip());
    MeshData data;
    for (const ContactShade& shade : _shades)
        if (seen.Sees(BoundsOf(shade))) Weave(shade, data);
    _mesh.Set(data);
    return {&_mesh};
}

} // namespace Quarvel
