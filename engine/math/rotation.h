// Rotations in the game's frame: +x right, +y up, +z forward; a positive yaw turns +z to +x.
// Euler angles are degrees: first about z, then about x, then about y (Ry * Rx * Rz).
#pragma once

#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>

namespace Engine::Math {

inline constexpr glm::vec3 Right{1, 0, 0};
inline constexpr glm::vec3 Up{0, 1, 0};
inline constexpr glm::vec3 Forward{0, 0, 1};
inline constexpr glm::quat Identity{1, 0, 0, 0};

glm::quat FromEuler(glm::vec3 degrees);
/// Each angle lies in [0, 360). Looking straight up or down has no roll.
glm::vec3 ToEuler(const glm::quat& rotation);

/// Turns +z to `forward` and +y as near to `up` as it can be. Along `up` the shortest turn from +z decides;
/// a direction without length (or with an infinite one) gives the identity.
glm::quat LookRotation(const glm::vec3& forward, const glm::vec3& up = Up);

/// Normalised linear blend on the shorter way, not clamped.
glm::quat Nlerp(const glm::quat& from, const glm::quat& to, float t);
/// Spherical blend on the shorter way.
glm::quat SlerpUnclamped(const glm::quat& from, const glm::quat& to, float t);
glm::quat Slerp(const glm::quat& from, const glm::quat& to, float t);

/// Unsigned, in degrees; 0 when a vector has no length.
float Angle(const glm::vec3& a, const glm::vec3& b);
/// In degrees, 0 to 180. Rotations nearly alike (about a sixth of a degree) count as the same.
float Angle(const glm::quat& a, const glm::quat& b);

} // namespace Engine::Math
