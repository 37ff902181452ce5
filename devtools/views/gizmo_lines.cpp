/*
 * Collects lines for cones and grids, and turns them into flat strips that face the viewer.
 * AddCone and AddGrid append to Lines, which nothing here empties, so a caller that draws anew
 * each frame has to clear it first. Place then builds the mesh for one view from whatever is in
 * Lines.
 */
#include "devtools/views/gizmo_lines.h"

namespace Quarvel {

using namespace Gameplay::Core::Logic;

REGISTER_CONTENT(GizmoLines);
REGISTER_CONTENT(GridPresentation);

namespace {

// Place multiplies this by the distance: at 10 metres a line is 2 * 0.0007 * 10 = 0.014 wide, and
// so looks as thin as at 1.
constexpr float HalfWidthAtOneMetre = 0.0007f;

/// Where the cone's edge ends, towards the side that lies `side` degrees from straight up; and where it
/// begins.
std::pair<glm::vec3, glm::vec3> EdgeOf(const AimConeParameters& cone, float side) {
    const float edge = glm::radians(EllipticConeUtils::GetBaseAngle(cone, side));
    const glm::vec2 out =
        glm::vec2(std::sin(glm::radians(side)), std::cos(glm::radians(side))) * cone.Height * std::sin(edge);
    // With a height of 2, an edge angle of 30 degrees and a truncation of 0.5, the edge runs from
    // 0.5 off the axis at depth 0 to 1 off the axis at depth 1.73.
    return {{out * cone.TruncationRate, 0}, {out, cone.Height * std::cos(edge)}};
}

} // namespace

void GizmoLines::AddCone(const IEllipticConeDebugView& view) {
    const AimConeParameters cone = view.Cone();
    if (!view.DrawGizmos() || cone.Height <= 0) return;
    auto add = [&, position = view.ConePosition(), rotation = view.ConeRotation()](glm::vec3 from,
                                                                                   glm::vec3 to) {
        Lines.push_back({position + rotation * from, position + rotation * to, view.GizmosColor()});
    };
    // 30 steps around: a ray at every third one makes 10, and 10 rings of 30 pieces make 300, so a
    // cone takes 310 lines.
    constexpr int StepsARay = 3, Steps = view.GizmosRays * StepsARay;
    for (int step = 0; step < Steps; step++) {
        const auto [near, far] = EdgeOf(cone, 360.f * step / Steps);
        const auto [nextNear, nextFar] = EdgeOf(cone, 360.f * (step + 1) / Steps);
        if (step % StepsARay == 0) add(near, far);
        // Starts at 1, so there is no ring at the near end; the last share is 1 and lies on the
        // far rim.
        for (int layer = 1; layer <= view.GizmosLayers; layer++) {
            const float share = float(layer) / view.GizmosLayers;
            add(glm::mix(near, far, share), glm::mix(nextNear, nextFar, share));
        }
    }
}

void GizmoLines::AddGrid(std::span<const Grid::Node> nodes) {
    constexpr glm::vec3 Lift{0, 0.08f, 0};
    for (int index = 0; const Grid::Node& node : nodes) {
        if (node.edges.empty())
            Lines.push_back({node.position, node.position + 6.f * Lift, {1, 0.1f, 0.2f, 1}});
        for (const Grid::Edge& edge : node.edges) {
            if (edge.nodeIndex < 0 || edge.nodeIndex >= std::ssize(nodes)) continue;
            const Grid::Node& other = nodes[edge.nodeIndex];
            const bool isTwoWay = std::ranges::count(other.edges, index, &Grid::Edge::nodeIndex);
            // A two-way edge is listed by both nodes and drawn from the lower index alone: 3 to 7
            // is drawn at 3 and passed over at 7.
            if (!isTwoWay || index < edge.nodeIndex)
                Lines.push_back({node.position + Lift, other.position + Lift,
                                 isTwoWay ? Color{0, 0.25f, 1, 1} : Color{1, 0.5f, 0, 1}});
        }
        index++;
    }
}

Bounds GizmoLines::WorldBounds() const {
    Bounds bounds;
    for (const Line& line : Lines) {
        bounds.Add(line.From, 0.1f);
        bounds.Add(line.To, 0.1f);
    }
    return bounds;
}

PlacedMesh GizmoLines::Place(const View& view) {
    MeshData data;
    for (const Line& line : Lines) {
        const glm::vec3 across = glm::cross(line.To - line.From, view.Position - line.From);
        // A line without length, or one seen end on, has no direction across it, and normalizing
        // would divide by zero.
        if (glm::dot(across, across) < 1e-12f) continue;
        const auto first = static_cast<std::uint32_t>(data.Vertices.size());
        for (const glm::vec3& end : {line.From, line.To})
            for (float side : {-HalfWidthAtOneMetre, HalfWidthAtOneMetre})
                data.Vertices.push_back(
                    {.Position = end + glm::normalize(across) * side * glm::distance(end, view.Position),
                     .Color = line.Color.Packed()});
        data.Indices.insert(data.Indices.end(),
                            {first, first + 1, first + 2, first + 1, first + 3, first + 2});
    }
    if (!_mesh) _mesh = std::make_unique<Mesh>();
    _mesh->Set(data);
    return {_mesh.get()};
}

std::span<const Grid::Node> GridPresentation::Nodes() const {
    return Config ? std::span<const Grid::Node>(Config->Nodes) : std::span<const Grid::Node>();
}

} // namespace Quarvel
