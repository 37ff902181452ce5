/*
 * Does the vector, rotation and box arithmetic of the game rules, with the degenerate input that
 * plain formulas would turn into NaN handled in several places. The functions keep no state and
 * work on their arguments alone. Limits shorten a vector without turning it, and rotations are
 * built from a forward and an up direction.
 */
#include "simulation/basics/math_utils.h"

#include <algorithm>

namespace Quarvel::Gameplay::Core::Logic {

float MathUtils::CutByEpsilon(float value) {
    constexpr float epsilon = 0.0001f;
    // Both bounds are included, and NaN passes through because it fails both comparisons.
    return value >= -epsilon && value <= epsilon ? 0 : value;
}

glm::vec3 MathUtils::CutByEpsilon(const glm::vec3& value) {
    return {CutByEpsilon(value.x), CutByEpsilon(value.y), CutByEpsilon(value.z)};
}

glm::vec3 MathUtils::ClampNormalize(const glm::vec3& value, float normalizeLimit) {
    float limit = std::abs(normalizeLimit);
    float largest = std::max({std::abs(value.x), std::abs(value.y), std::abs(value.z)});
    // Scaling all components by one factor keeps the direction: (3, 4, 0) with limit 2 becomes
    // (1.5, 2, 0). A zero vector never gets to the division, even with limit 0.
    return largest > limit ? value * limit / largest : value;
}

glm::vec3 MathUtils::ClampMagnitude(const glm::vec3& vector, float magnitude) {
    float square = glm::dot(vector, vector);
    if (square < magnitude * magnitude) return vector;
    // (3, 4, 0) has length 5, so magnitude 2 gives (1.2, 1.6, 0). The test against FLT_MIN matters
    // for a zero vector with magnitude 0, which the line above lets through.
    return square > FLT_MIN ? vector / std::sqrt(square) * magnitude : glm::vec3(0);
}

glm::quat MathUtils::LookRotationSafeOrDefault(const glm::vec3& forward, const glm::vec3& up,
                                               const glm::quat& defaultRotation) {
    float forwardSquare = glm::dot(forward, forward);
    float upSquare = glm::dot(up, up);
    // The divisions come before the check: a zero vector gives NaN here, and the loop below
    // catches it.
    glm::vec3 ahead = forward / std::sqrt(forwardSquare);
    glm::vec3 right = glm::cross(up / std::sqrt(upSquare), ahead);
    float rightSquare = glm::dot(right, right);
    for (float square : {forwardSquare, upSquare, rightSquare}) {
        // Written as a negation so that NaN, which fails every comparison, also leads to the
        // default. Parallel forward and up end here too, as their cross product has almost no
        // length.
        if (!(square > 1e-35f && square < 1e35f)) return defaultRotation;
    }
    right /= std::sqrt(rightSquare);
    // Up is computed anew from the other two axes, so a slanted up still gives a proper rotation.
    return glm::quat_cast(glm::mat3(right, glm::cross(ahead, right), ahead));
}

glm::quat MathUtils::WeightedAverageQuaternions(std::span<const glm::quat> quaternions,
                                                std::span<const float> weights) {
    // Averages turned directions instead of components, because q and -q are the same rotation but
    // would cancel each other out. There must be a weight for each quaternion.
    glm::vec3 forward(0), up(0);
    for (std::size_t i = 0; i < quaternions.size(); i++) {
        forward += weights[i] * (quaternions[i] * Engine::Math::Forward);
        up += weights[i] * (quaternions[i] * Engine::Math::Up);
    }
    auto count = static_cast<float>(quaternions.size());
    return Engine::Math::LookRotation(forward / count, up / count);
}

Engine::BoundingBox MathUtils::TransformAabb(const Engine::BoundingBox& box, const glm::vec3& position,
                                             const glm::quat& rotation, float uniformScale) {
    // An inverted box is returned as it is; the absolute values below would make a real box of it.
    if (!glm::all(glm::lessThanEqual(box.Min, box.Max))) return box;
    glm::vec3 center = position + rotation * ((box.Min + box.Max) * 0.5f * uniformScale);
    glm::vec3 half = (box.Max - box.Min) * 0.5f * uniformScale;
    glm::mat3 axes(rotation);
    // Each turned half axis adds its absolute share: half sizes (1, 2, 3) turned by 90 degrees
    // about y give the extent (3, 2, 1).
    glm::vec3 extent = glm::abs(axes[0] * half.x) + glm::abs(axes[1] * half.y) + glm::abs(axes[2] * half.z);
    return {center - extent, center + extent};
}

glm::vec3 VectorUtils::GetTargetPosition(const glm::vec3& targetPosition, const glm::vec3& ownerPosition,
                                         float distanceMult) {
    glm::vec3 way = targetPosition - ownerPosition;
    // With the owner at x = 2, the target at x = 6 and a factor of 1.5, the result is x = 8.
    return glm::length(way) > 0.00001f ? ownerPosition + way * distanceMult : ownerPosition;
}

glm::vec3 TransformUtils::TransformPoint(const glm::vec3& position, const glm::quat& rotation,
                                         const glm::vec3& point, const glm::vec3& scale) {
    return position + rotation * (scale * point);
}

glm::vec3 TransformUtils::InverseTransformPoint(const glm::vec3& position, const glm::quat& rotation,
                                                const glm::vec3& point, const glm::vec3& scale) {
    // Undoes TransformPoint in reverse order: move, turn, then scale. No component of the scale
    // may be 0.
    return glm::inverse(rotation) * (point - position) / scale;
}

} // namespace Quarvel::Gameplay::Core::Logic
