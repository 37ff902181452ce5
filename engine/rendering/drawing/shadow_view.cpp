#include "engine/rendering/drawing/shadow_view.h"

#include <glm/gtc/matrix_transform.hpp>

#include "engine/math/rotation.h"

namespace Engine {

namespace {

/// Moves everything along the sun's rays to the height 0, whose x and z are those of the map. Most walls of
/// levels stand along them, and so the edges of their shadows run along its texels, and have no steps.
glm::mat4 ToFloor(const glm::vec3& toSun) {
    const glm::vec3 lean = toSun / std::max(toSun.y, 0.1f);
    return glm::mat4(glm::vec4(1, 0, 0, 0), glm::vec4(-lean.x, -lean.z, -1, 0), glm::vec4(0, 1, 0, 0),
                     glm::vec4(0, 0, 0, 1));
}

} // namespace

ShadowView ShadowViewOf(const View& eye, const glm::vec3& toSun, float distance, ShadowFit fit,
                        const Bounds& casters, int pixels) {
    const bool isStable = fit == ShadowFit::Stable;
    const glm::quat rotation = Math::LookRotation(-toSun);
    const glm::mat4 toMap = isStable ? ToFloor(toSun) : glm::mat4_cast(glm::inverse(rotation));
    const Bounds casting = casters.Moved(toMap);
    glm::vec2 center;
    float side;
    if (isStable) {
        // Less than the distance: the far corners of a view are wide, and small in the picture. Nor does one
        // see the floor right below the eye.
        side = 0.57f * distance;
        const float texel = side / float(pixels);
        const glm::vec3 middle = eye.Position + eye.Forward() * (0.6f * side);
        center = glm::round(glm::vec2(middle.x, middle.z) / texel) * texel;
    } else {
        Bounds seen;
        for (int corner = 0; corner < 8; corner++)
            seen.Add(toMap * glm::vec4(eye.ViewportToWorld(
                                           {corner & 1, corner >> 1 & 1, corner & 4 ? distance : eye.Near}),
                                       1));
        const glm::vec2 least = glm::max(seen.Min, casting.Min), most = glm::min(seen.Max, casting.Max);
        center = (least + most) / 2.f;
        side = 1.06f * std::max({most.x - least.x, most.y - least.y, 0.1f});
    }
    constexpr float coarseTexel = 0.02f; // metres; rounded edges and the like can't be told from there on
    const bool isCoarse = isStable || side > coarseTexel * float(pixels);
    const glm::vec2 from = center - side / 2, to = center + side / 2;
    return {.Sun = {.Rotation = rotation,
                    .OrthographicSize = side / 2,
                    .Pixels = glm::ivec2(pixels),
                    .Closeness = isCoarse ? 0.f : 1.f},
            .WorldToClip =
                glm::orthoLH_NO(from.x, to.x, from.y, to.y, casting.Min.z - 1, casting.Max.z + 1) * toMap,
            .Texel = side / float(pixels)};
}

} // namespace Engine
