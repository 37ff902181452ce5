// Angles brought into one turn, and points and directions seen from a pose.
#pragma once

#include <glm/gtc/quaternion.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>

namespace Quarvel::MathExtensions {

inline constexpr float EPSILON = 0.0001f;

/// Degrees in [0, 360]; whole turns forward end on 360 (720 gives 360), backward on 0. Not finite gives 0.
float Normalize360(float angle);
/// Degrees in (-180, 180].
float Normalize180(float angle);
/// The same in radians.
float Normalize2PI(float angle);
float NormalizePI(float angle);

/// Looks from one point at another, upright.
glm::quat LookAt(glm::vec3 position, glm::vec3 targetPosition);
glm::vec3 TransformDirection(glm::vec3 position, glm::quat rotation, glm::vec3 direction);
glm::vec3 TransformPoint(glm::vec3 position, glm::quat rotation, glm::vec3 point);

inline bool IsZero(glm::vec2 v) {
    return v.x == 0 && v.y == 0;
}
/// Where x lies between a (0) and b (1); not finite when they are equal.
inline float Unlerp(float a, float b, float x) {
    return (x - a) / (b - a);
}

} // namespace Quarvel::MathExtensions
