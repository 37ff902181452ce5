/*
 * Grows, transforms and tests boxes. An empty box has Min above Max, so the first Add replaces
 * both ends, while Moved and Sees turn empty ones away first.
 */
#include "engine/rendering/bounds.h"

#include <algorithm>

namespace Engine {

void Bounds::Add(const glm::vec3& point, float radius) {
    Add({point - radius, point + radius});
}

void Bounds::Add(const Bounds& other) {
    Min = glm::min(Min, other.Min);
    Max = glm::max(Max, other.Max);
}

Bounds Bounds::Moved(const glm::mat4& matrix) const {
    if (IsEmpty()) return {};
    glm::vec3 size{0};
    // Each turned axis adds its absolute share: a 2 by 4 box turned by 90 degrees about z becomes
    // 4 by 2.
    for (int axis = 0; axis < 3; axis++)
        size += glm::abs(glm::vec3(matrix[axis])) * Size()[axis];
    return Around(matrix * glm::vec4(Center(), 1), size);
}

std::optional<float> Bounds::Entry(const Ray& ray) const {
    // Entry stays negative when the ray starts inside. For z from 2 to 4 and a ray from 0 along
    // +z, entry ends at 2 and exit at 4.
    float entry = -1, exit = std::numeric_limits<float>::max();
    for (int axis = 0; axis < 3; axis++) {
        const float toMin = Min[axis] - ray.Origin[axis], toMax = Max[axis] - ray.Origin[axis];
        const float step = ray.Direction[axis];
        if (step == 0) {
            if (toMin > 0 || toMax < 0) return {};
            continue;
        }
        entry = std::max(entry, std::min(toMin / step, toMax / step));
        exit = std::min(exit, std::max(toMin / step, toMax / step));
    }
    if (entry >= 0 && entry <= exit) return entry;
    return {};
}

Frustum::Frustum(const glm::mat4& worldToClip) {
    const glm::mat4 rows = glm::transpose(worldToClip);
    for (int axis = 0; axis < 3; axis++) {
        _planes[2 * axis] = rows[3] + rows[axis];
        _planes[2 * axis + 1] = rows[3] - rows[axis];
    }
}

bool Frustum::Sees(const Bounds& bounds) const {
    if (bounds.IsEmpty()) return false;
    const glm::vec4 center(bounds.Center(), 1);
    const glm::vec3 half = bounds.Size() * 0.5f;
    return std::ranges::all_of(_planes, [&](const glm::vec4& plane) {
        // The corner farthest along the plane's normal decides; if even that is behind, the box is
        // outside.
        return glm::dot(plane, center) + glm::dot(glm::abs(glm::vec3(plane)), half) >= 0;
    });
}

} // namespace Engine
