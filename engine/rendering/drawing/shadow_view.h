// Chooses the part of the world that the shadow map covers.
#pragma once

#include "engine/rendering/camera.h"

namespace Engine {

/// The sun's view of what `eye` sees within the distance. `casters` are the bounds of all that throws a
/// shadow.
View ShadowView(const View& eye, const glm::vec3& toSun, float distance, ShadowFit fit, const Bounds& casters,
                int pixels);

} // namespace Engine
