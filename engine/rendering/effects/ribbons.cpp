#include "engine/rendering/effects/ribbons.h"

#include <glm/gtx/spline.hpp>

#include "engine/math/curve.h"
#include "engine/time/frame_loop.h"

namespace Engine {

REGISTER_CONTENT(LineRenderer);
REGISTER_CONTENT(TrailRenderer);

Bounds RibbonRenderer::WorldBounds() const {
    const std::vector<Point> points = Points();
    Bounds bounds;
    if (points.size() < 2) return bounds;
    const float width = WidthInWorld();
    for (const Point& point : points)
        bounds.Add(point.Position, width);
    return bounds;
}

PlacedMesh RibbonRenderer::Place(const View& view) {
    const std::vector<Point> points = Points();
    const float width = WidthInWorld();
    MeshData data;
    for (std::size_t i = 0; i < points.size(); i++) {
        const Point& point = points[i];
        const glm::vec3 way =
            points[std::min(i + 1, points.size() - 1)].Position - points[i > 0 ? i - 1 : 0].Position;
        glm::vec3 across =
            point.Across == glm::vec3(0) ? glm::cross(way, view.Position - point.Position) : point.Across;
        // A place along it below 0 stands for a gap.
        const bool hasWidth = point.Along >= 0 && glm::dot(across, across) > 1e-12f;
        across = hasWidth ? glm::normalize(across) * (width * EvaluateSteps(WidthAlong, point.Along) / 2)
                          : glm::vec3(0);
        const std::uint32_t color = ColorGradient.Evaluate(point.Along).Packed();
        // With a vertex in the middle, the core stays straight where the width changes.
        for (float side : {-1.f, 0.f, 1.f})
            data.Vertices.push_back({.Position = point.Position + side * across,
                                     .Color = color,
                                     .Uv = {point.Along, (side + 1) / 2}});
        for (auto corner = std::uint32_t(3 * i); i > 0 && corner < 3 * i + 2; corner++)
            data.Indices.insert(data.Indices.end(),
                                {corner - 3, corner - 2, corner + 1, corner - 3, corner + 1, corner});
    }
    if (!_mesh) _mesh = std::make_unique<Mesh>();
    _mesh->Set(data);
    return {_mesh.get()};
}

// ---- lines

std::vector<RibbonRenderer::Point> LineRenderer::Points() const {
    if (Positions.size() < 2) return {};
    const glm::mat4 space = IsWorldSpace ? glm::mat4(1) : Object().WorldMatrix();
    // Few positions get points between them, so that width and colour can change on the way.
    const std::size_t stretches = Positions.size() - 1, steps = std::max<std::size_t>(8 / stretches, 1);
    std::vector<Point> points;
    for (std::size_t i = 0; i <= stretches * steps; i++) {
        const std::size_t before = std::min(i / steps, stretches - 1);
        const glm::vec3 position =
            glm::mix(Positions[before], Positions[before + 1], float(i - before * steps) / float(steps));
        points.push_back({space * glm::vec4(position, 1), float(i) / float(stretches * steps)});
    }
    return points;
}

// ---- trails

std::vector<glm::vec3> TrailRenderer::Positions() const {
    std::vector<glm::vec3> positions;
    for (const Mark& mark : _marks)
        positions.push_back(mark.Position);
    return positions;
}

void TrailRenderer::MoveAllPoints(const glm::vec3& position) {
    for (Mark& mark : _marks)
        mark.Position = position;
}

void TrailRenderer::OnLateUpdate() {
    for (Mark& mark : _marks)
        mark.Age += FrameTime();
    std::erase_if(_marks, [&](const Mark& mark) { return mark.Age > Time; });
    const bool isAfterGap = !std::exchange(_wasEmitting, IsEmitting);
    if (!IsEmitting) return;
    Mark mark = Newest();
    mark.IsAfterGap = isAfterGap;
    if (_marks.empty() || isAfterGap || glm::distance(mark.Position, _marks.back().Position) >= MinDistance)
        _marks.push_back(mark);
}

std::vector<RibbonRenderer::Point> TrailRenderer::Points() const {
    std::vector<Mark> marks = _marks;
    if (IsEmitting && _wasEmitting && !marks.empty()) marks.push_back(Newest());
    std::vector<Point> points;
    for (std::size_t i = 0; i < marks.size(); i++) {
        if (i > 0 && marks[i].IsAfterGap)
            points.insert(points.end(), {{marks[i - 1].Position, -1}, {marks[i].Position, -1}});
        else if (i > 0)
            AddBend(marks, i, points);
        points.push_back({marks[i].Position, Along(marks[i].Age), marks[i].Across});
    }
    float length = 0;
    for (std::size_t i = 0; i < points.size() && Tip > 0; i++) {
        const bool isGap = points[i].Along < 0;
        length = isGap || i == 0 ? 0 : length + glm::distance(points[i - 1].Position, points[i].Position);
        if (!isGap) points[i].Along = std::max(points[i].Along, 1 - length / Tip);
    }
    return points;
}

void TrailRenderer::AddBend(const std::vector<Mark>& marks, std::size_t to,
                            std::vector<Point>& points) const {
    constexpr float longest = 0.15f; // metres that may be straight
    constexpr int most = 8;
    const Mark &a = marks[to - 1], &b = marks[to];
    const glm::vec3 way = b.Position - a.Position;
    const float length = glm::length(way);
    const int pieces = std::min(static_cast<int>(length / longest) + 1, most);
    if (pieces < 2) return;
    /// The way at a mark between this stretch and its neighbour, as long as this stretch.
    auto between = [&](const glm::vec3& other) {
        const float share = length / std::max(length + glm::length(other), 1e-4f);
        return glm::mix(way, other * (length / std::max(glm::length(other), 1e-4f)), share);
    };
    const bool hasBefore = to > 1 && !a.IsAfterGap,
               hasAfter = to + 1 < marks.size() && !marks[to + 1].IsAfterGap;
    glm::vec3 start = hasBefore ? between(a.Position - marks[to - 2].Position) : way;
    const glm::vec3 end = hasAfter    ? between(marks[to + 1].Position - b.Position)
                          : hasBefore ? 2.f * way - start
                                      : way;
    if (!hasBefore) start = 2.f * way - end;
    for (int i = 1; i < pieces; i++) {
        const float share = static_cast<float>(i) / static_cast<float>(pieces);
        points.push_back({glm::hermite(a.Position, start, b.Position, end, share),
                          Along(glm::mix(a.Age, b.Age, share)), glm::mix(a.Across, b.Across, share)});
    }
}

} // namespace Engine
