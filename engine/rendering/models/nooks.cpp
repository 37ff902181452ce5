/*
 * Estimates how open a place on a figure's surface is, from rough distances to the solids around
 * it. Solids are added first, each with the matrix that places it, and a query then looks at those
 * added so far. The test of whether a solid holds a place rests on the same distances.
 */
#include "engine/rendering/models/nooks.h"

namespace Engine {

REGISTER_CONTENT(Stance);

namespace {

constexpr std::array Steps = {0.06f, 0.16f, 0.34f}; // metres before the surface
constexpr std::array Weights = {0.3f, 0.35f, 0.35f};
constexpr float Thinnest = 0.1f;

/// Metres from the solid, about; less than 0 within.
float DistanceTo(const Solid& solid, glm::vec3 place) {
    const glm::vec3 half = solid.Size / 2.f;
    const float height = glm::clamp(place.y / solid.Size.y + 0.5f, 0.f, 1.f);
    const glm::vec2 width = glm::mix(glm::vec2(1), solid.Taper.Scale, height);
    // Undoes the taper, so distances from slanted sides are only about right. The least width of
    // 0.1 avoids a division by 0 where a solid ends in a point.
    place.x /= std::max(width.x, 0.1f);
    place.z /= std::max(width.y, 0.1f);
    if (solid.Shape == Form::Box || solid.Shape == Form::Wedge) {
        const glm::vec3 beyond = glm::abs(place) - half + solid.Round;
        return glm::length(glm::max(beyond, 0.f)) + std::min(std::max({beyond.x, beyond.y, beyond.z}), 0.f) -
               solid.Round;
    }
    if (solid.Shape == Form::Cylinder) {
        const glm::vec2 flat(place.x / half.x, place.z / half.z);
        const glm::vec2 beyond((glm::length(flat) - 1) * std::min(half.x, half.z),
                               std::abs(place.y) - half.y);
        return glm::length(glm::max(beyond, 0.f)) + std::min(std::max(beyond.x, beyond.y), 0.f);
    }
    // Exact for a ball: 3 from the middle of one with radius 2, share is 1.5 and slope 0.75, which
    // gives 1.5 * 0.5 / 0.75 = 1. In the very middle slope is 0, so the smallest half is taken.
    const float share = glm::length(place / half), slope = glm::length(place / (half * half));
    return slope > 0 ? share * (share - 1) / slope : -std::min({half.x, half.y, half.z});
}

} // namespace

bool Holds(const Solid& solid, const glm::vec3& place, float depth) {
    constexpr std::array closed{Form::Box, Form::Cylinder, Form::Capsule, Form::Sphere};
    if (std::ranges::find(closed, solid.Shape) == closed.end() || solid.Ends != Ends::Both ||
        solid.Sides >= 3)
        return false;
    Solid inner = solid;
    // This moves each side in by 0.3 of the radius, as the middle of a rounded edge lies 1 - cos
    // 45° = 0.29 of it inwards.
    if (solid.Shape == Form::Cylinder) inner.Size -= 0.6f * solid.Round; // or its edges would hold too much
    return DistanceTo(inner, place) < -depth;
}

std::size_t Nooks::Add(const Solid& solid, const glm::mat4& matrix) {
    const float scale = glm::length(matrix[0]);
    const bool isHollow = solid.Shape >= Form::Torus,
               isThin = std::min({solid.Size.x, solid.Size.y, solid.Size.z}) * scale < Thinnest;
    const glm::vec2 taper = glm::max(solid.Taper.Scale, 1.f);
    Bounds reach;
    if (!isHollow && !isThin)
        reach = Bounds::Around({}, solid.Size * glm::vec3(taper.x, 1, taper.y) + 2 * Steps.back() / scale)
                    .Moved(matrix);
    // Hollow and thin solids are kept too, with an empty reach, so that indices follow the order
    // of adding.
    _parts.push_back({solid, glm::inverse(matrix), scale, reach});
    return _parts.size() - 1;
}

float Nooks::OpenAt(const glm::vec3& place, const glm::vec3& normal, std::size_t itself) const {
    // Each starts at its own step, so nothing can count as more than open. A part 0.08 m from the
    // second place takes 0.35 * (1 - 0.08 / 0.16) = 0.175 away.
    std::array nearest = Steps;
    for (std::size_t i = 0; i < _parts.size(); i++) {
        const Part& part = _parts[i];
        if (i == itself || !part.Reach.Contains(place)) continue;
        for (std::size_t step = 0; step < Steps.size(); step++) {
            const glm::vec3 before = place + Steps[step] * normal;
            nearest[step] = std::min(
                nearest[step], part.Scale * DistanceTo(part.Shape, part.ToSolid * glm::vec4(before, 1)));
        }
    }
    float open = 0;
    for (std::size_t step = 0; step < Steps.size(); step++)
        open += Weights[step] * std::max(nearest[step] / Steps[step], 0.f);
    return open;
}

} // namespace Engine
