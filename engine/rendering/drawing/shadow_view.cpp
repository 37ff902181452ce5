#include "engine/rendering/drawing/shadow_view.h"

#include "engine/math/rotation.h"

namespace Engine {

View ShadowView(const View& eye, const glm::vec3& toSun, float distance, ShadowFit fit, const Bounds& casters,
                int pixels) {
    const glm::quat rotation = Math::LookRotation(-toSun);
    const glm::mat4 toLight = glm::mat4_cast(glm::inverse(rotation));
    const Bounds casting = casters.Moved(toLight);
    glm::vec2 center;
    float side;
    if (fit == ShadowFit::Stable) {
        // Less than the distance: the far corners of a view are wide, and small in the picture.
        side = 0.7f * distance;
        const float texel = side / float(pixels);
        center = toLight * glm::vec4(eye.Position + eye.Forward() * (0.32f * distance), 1);
        center = glm::round(center / texel) * texel;
    } else {
        Bounds seen;
        for (int corner = 0; corner < 8; corner++)
            seen.Add(toLight * glm::vec4(eye.ViewportToWorld(
                                             {corner & 1, corner >> 1 & 1, corner & 4 ? distance : eye.Near}),
                                         1));
        const glm::vec2 least = glm::max(seen.Min, casting.Min), most = glm::min(seen.Max, casting.Max);
        center = (least + most) / 2.f;
        side = 1.06f * std::max({most.x - least.x, most.y - least.y, 0.1f});
    }
    constexpr float coarseTexel = 0.024f; // metres; rounded edges and the like can't be told from there on
    return {.Position = rotation * glm::vec3(center, casting.Min.z - 1),
            .Rotation = rotation,
            .OrthographicSize = side / 2,
            .Near = 0,
            .Far = casting.Size().z + 2,
            .Pixels = glm::ivec2(pixels),
            .Closeness = side > coarseTexel * float(pixels) ? 0.f : 1.f};
}

} // namespace Engine
