/*
 * Converts between the world, the clip space and the viewport of a view. HalfSizeAt() is the
 * common ground: the projection, both viewport conversions and the rays take the size of the
 * picture from it. They look along +z, and agree for perspective and orthographic views alike.
 */
#include "engine/rendering/view.h"

#include <cmath>

#include <glm/gtc/matrix_transform.hpp>

namespace Engine {

glm::vec2 View::HalfSizeAt(float depth) const {
    const float height =
        OrthographicSize > 0 ? OrthographicSize : depth * std::tan(glm::radians(FieldOfView) / 2);
    return {height * Aspect(), height};
}

glm::mat4 View::WorldToClip() const {
    const glm::vec2 half = HalfSizeAt(Near);
    const glm::mat4 projection = OrthographicSize > 0
                                     ? glm::orthoLH_NO(-half.x, half.x, -half.y, half.y, Near, Far)
                                     : glm::perspectiveLH_NO(glm::radians(FieldOfView), Aspect(), Near, Far);
    return projection * glm::translate(glm::mat4_cast(glm::inverse(Rotation)), -Position);
}

glm::vec3 View::WorldToViewport(const glm::vec3& point) const {
    const glm::vec3 local = glm::inverse(Rotation) * (point - Position);
    const glm::vec2 half = HalfSizeAt(local.z);
    // At depth 0 a perspective view has no size to divide by, so the point counts as the middle.
    if (half.y == 0) return {0.5f, 0.5f, 0};
    return {glm::vec2(local) / half * 0.5f + 0.5f, local.z};
}

glm::vec3 View::ViewportToWorld(const glm::vec3& point) const {
    return Position + Rotation * glm::vec3((glm::vec2(point) * 2.f - 1.f) * HalfSizeAt(point.z), point.z);
}

Ray View::RayThrough(glm::vec2 viewportPoint) const {
    const glm::vec3 origin = ViewportToWorld({viewportPoint, Near});
    // An orthographic picture is equally large at both depths, which makes its rays parallel.
    return {origin, glm::normalize(ViewportToWorld({viewportPoint, Near + 10}) - origin)};
}

} // namespace Engine
