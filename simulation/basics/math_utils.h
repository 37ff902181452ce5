// Vectors, boxes and rotations as the rules of the game need them; whatever is plain geometry stands in GLM
// and in engine/math.
#pragma once

#include <cfloat>
#include <span>

#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "engine/physics/collider.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace MathUtils {

template<glm::length_t N>
using Vector = glm::vec<N, float, glm::defaultp>;

/// The zero vector when there is no length.
template<glm::length_t N>
Vector<N> Normalize(const Vector<N>& vector) {
    float length = glm::length(vector);
    return length > FLT_TRUE_MIN ? vector / length : Vector<N>(0);
}

/// Seen from above: x and z.
inline glm::vec2 OnGround(const glm::vec3& vector) {
    return {vector.x, vector.z};
}
/// Without its height.
inline glm::vec3 Flat(const glm::vec3& vector) {
    return {vector.x, 0, vector.z};
}

/// 0 when a vector has no length.
template<glm::length_t N>
float AngleRad(const Vector<N>& a, const Vector<N>& b) {
    float lengths = glm::length(a) * glm::length(b);
    return lengths == 0 ? 0 : std::acos(Engine::Math::Clamp(glm::dot(a, b) / lengths, -1, 1));
}
template<glm::length_t N>
float Angle(const Vector<N>& a, const Vector<N>& b) {
    return AngleRad(a, b) * Engine::Math::RadiansToDegrees;
}

/// Who is near enough arrives exactly.
template<glm::length_t N>
Vector<N> MoveTowards(const Vector<N>& from, const Vector<N>& to, float maxDistance) {
    Vector<N> way = to - from;
    return glm::length(way) <= maxDistance ? to : from + Normalize(way) * maxDistance;
}

/// Makes 0 of what is nearly 0.
float CutByEpsilon(float value);
glm::vec3 CutByEpsilon(const glm::vec3& value);

/// Shortened until no component is beyond the limit.
glm::vec3 ClampNormalize(const glm::vec3& value, float normalizeLimit);
glm::vec3 ClampMagnitude(const glm::vec3& vector, float magnitude);

/// The default where forward and up don't make a rotation.
glm::quat LookRotationSafeOrDefault(const glm::vec3& forward, const glm::vec3& up,
                                    const glm::quat& defaultRotation);
glm::quat WeightedAverageQuaternions(std::span<const glm::quat> quaternions, std::span<const float> weights);

/// The box around a box that was scaled, turned and moved.
Engine::BoundingBox TransformAabb(const Engine::BoundingBox& box, const glm::vec3& position,
                                  const glm::quat& rotation, float uniformScale = 1);

} // namespace MathUtils

namespace VectorUtils {

/// The point on the way from the owner to the target at this share of it; above 1, beyond the target.
glm::vec3 GetTargetPosition(const glm::vec3& targetPosition, const glm::vec3& ownerPosition,
                            float distanceMult);

} // namespace VectorUtils

/// Between the world and the frame of something that is scaled, turned and moved.
namespace TransformUtils {

glm::vec3 TransformPoint(const glm::vec3& position, const glm::quat& rotation, const glm::vec3& point,
                         const glm::vec3& scale = glm::vec3(1));
glm::vec3 InverseTransformPoint(const glm::vec3& position, const glm::quat& rotation, const glm::vec3& point,
                                const glm::vec3& scale = glm::vec3(1));

} // namespace TransformUtils

} // namespace Quarvel::Gameplay::Core::Logic
