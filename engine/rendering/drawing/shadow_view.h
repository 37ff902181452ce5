// Chooses the part of the world that the shadow map covers.
#pragma once

#include "engine/rendering/camera.h"

namespace Engine {

struct ShadowView {
    View Sun; ///< by which casters choose their meshes
    glm::mat4 WorldToClip;
    float Texel; ///< metres from one to the next
};

/// Of what `eye` sees within the distance. `casters` are the bounds of all that throws a shadow.
ShadowView ShadowViewOf(const View& eye, const glm::vec3& toSun, float distance, ShadowFit fit,
                        const Bounds& casters, int pixels);

} // namespace Engine
