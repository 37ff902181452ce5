// A look at the scene from one place: what a camera, a portrait or the sun sees.
#pragma once

#include <glm/gtc/quaternion.hpp>

#include "engine/rendering/bounds.h"

namespace Engine {

/// A bit for each layer of scene objects.
using LayerMask = std::uint32_t;
inline constexpr LayerMask AllLayers = ~LayerMask{0};
constexpr bool HasLayer(LayerMask mask, int layer) {
    return layer >= 0 && layer < 32 && (mask >> layer & 1);
}

struct View {
    glm::vec3 Position{0};
    glm::quat Rotation{1, 0, 0, 0};
    float FieldOfView = 60;     ///< degrees from bottom to top
    float OrthographicSize = 0; ///< half the height that is seen; 0 for perspective
    float Near = 0.3f, Far = 1000;
    glm::ivec2 Pixels{1};
    float Closeness = 1; ///< how many times as large models count, when they choose between their meshes

    float Aspect() const { return float(Pixels.x) / float(Pixels.y); }
    glm::vec3 Forward() const { return Rotation * glm::vec3(0, 0, 1); }
    glm::mat4 WorldToClip() const;
    /// Half the width and the height that are seen at this depth.
    glm::vec2 HalfSizeAt(float depth) const;

    /// The viewport runs from (0, 0) at the bottom left to (1, 1); z is the depth in metres. Behind the view
    /// the depth is negative, and the point comes out mirrored.
    glm::vec3 WorldToViewport(const glm::vec3& point) const;
    glm::vec3 ViewportToWorld(const glm::vec3& point) const;
    /// Starts on the near plane.
    Ray RayThrough(glm::vec2 viewportPoint) const;
};

} // namespace Engine
