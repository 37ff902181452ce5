// What comes close to the eye makes way, and so does what hides whom the camera follows. All that belongs to
// a body goes with it.
#pragma once

#include <optional>

#include "engine/rendering/view.h"

namespace Engine {

class Renderer;

/// Where he is whom the main camera follows.
std::optional<glm::vec3> FollowedPlace();

/// To the nearest point of a body.
float DistanceFrom(const glm::vec3& eye, const Bounds& body);

/// How much of a body is left: all from half of `clearTo` metres on, and nothing at three eighths. Several
/// that are half transparent would be a muddle. Small ones stay longer.
float ShareLeft(const Bounds& body, const glm::vec3& eye, float clearTo);
/// It also makes way for whom the camera follows, and where the edge of the picture cuts it, as far as its
/// material says.
float ShareLeft(const Renderer& body, const View& view, float clearTo,
                const std::optional<glm::vec3>& followed);
/// How clearly one who stands there is seen in the picture of the main camera.
float VisibilityOfFigure(const glm::vec3& middle, bool yieldsAtEdge = false);

/// Of cover that makes way: it sinks into its foot. A tiny one would seem to be a broken piece.
glm::vec3 SunkenSize(float left);

/// Who holds a thing, or the thing itself.
const Renderer& BodyOf(const Renderer& thing);

} // namespace Engine
