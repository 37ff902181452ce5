// What comes close to the eye makes way, and all that belongs to it with it.
#pragma once

#include "engine/rendering/bounds.h"

namespace Engine {

/// How much of a body is left: all from half of `clearTo` metres on, and nothing at three eighths. Several
/// that are half transparent would be a muddle. Small ones stay longer.
float ShareLeft(const Bounds& body, const glm::vec3& eye, float clearTo);
/// How clearly it is seen in the picture of the main camera.
float Visibility(const Bounds& body);

} // namespace Engine
