/*
 * Builds, blends and measures rotations as quaternions and converts them to and from Euler
 * degrees. FromEuler and ToEuler rely on the same order, Ry * Rx * Rz, and have to change
 * together. The blends and the angle between rotations treat q and -q alike, since both stand for
 * one rotation.
 */
#include "engine/math/rotation.h"

#include <algorithm>

#include "engine/math/numbers.h"

namespace Engine::Math {

namespace {

float Positive(double radians) {
    auto degrees = static_cast<float>(glm::degrees(radians));
    // atan2 gives -180 to 180 degrees, so -30 becomes 330.
    if (degrees < 0) degrees += 360;
    return degrees < 360 ? degrees : 0; // a tiny negative angle rounds up to 360
}

} // namespace

glm::quat FromEuler(glm::vec3 degrees) {
    glm::vec3 half = degrees * (DegreesToRadians * 0.5f);
    glm::quat x(std::cos(half.x), std::sin(half.x), 0, 0);
    glm::quat y(std::cos(half.y), 0, std::sin(half.y), 0);
    glm::quat z(std::cos(half.z), 0, 0, std::sin(half.z));
    return y * x * z;
}

glm::vec3 ToEuler(const glm::quat& rotation) {
    // Double precision keeps the angles exact close to the poles. The matrix entries share the factor |q|^2.
    glm::dquat q(rotation);
    double xx = q.x * q.x, yy = q.y * q.y, zz = q.z * q.z, ww = q.w * q.w;
    double forwardX = 2 * (q.x * q.z + q.w * q.y), forwardZ = ww - xx - yy + zz;
    double level = std::hypot(forwardX, forwardZ);
    double pitch = std::atan2(2 * (q.w * q.x - q.y * q.z), level);
    // `level` is the cosine of the pitch times |q|^2. Near 0, yaw and roll turn about the same
    // axis, so yaw takes the whole turn.
    if (level <= 1e-6 * (xx + yy + zz + ww)) {
        double yaw = std::atan2(2 * (q.w * q.y - q.x * q.z), ww + xx - yy - zz);
        return {Positive(pitch), Positive(yaw), 0};
    }
    double yaw = std::atan2(forwardX, forwardZ);
    double roll = std::atan2(2 * (q.x * q.y + q.w * q.z), ww - xx + yy - zz);
    return {Positive(pitch), Positive(yaw), Positive(roll)};
}

glm::quat LookRotation(const glm::vec3& forward, const glm::vec3& up) {
    // Double precision holds the squares of every finite float.
    glm::dvec3 f(forward);
    double length = glm::length(f);
    if (!(length > 0) || !std::isfinite(length)) return Identity;
    f /= length;
    glm::dvec3 right = glm::cross(glm::dvec3(up), f);
    double side = glm::length(right);
    // `side` is |up| times the sine of the angle between `up` and f; near 0, or with an `up` of
    // length 0, there is no usable right axis.
    if (!(side > 1e-6 * glm::length(glm::dvec3(up))) || !std::isfinite(side)) {
        // The quaternion below is (1 + dot, cross) of +z and f. It shrinks to zero as f nears -z,
        // so a half turn about y is given there.
        if (f.z < -0.999999) return {0, 0, 1, 0};
        return glm::normalize(glm::dquat(1 + f.z, -f.y, f.x, 0));
    }
    right /= side;
    return glm::normalize(glm::quat_cast(glm::dmat3(right, glm::cross(f, right), f)));
}

glm::quat Nlerp(const glm::quat& from, const glm::quat& to, float t) {
    return glm::normalize(from + ((glm::dot(from, to) < 0 ? -to : to) - from) * t);
}

glm::quat SlerpUnclamped(const glm::quat& from, const glm::quat& to, float t) {
    return glm::normalize(glm::slerp(from, to, t));
}

glm::quat Slerp(const glm::quat& from, const glm::quat& to, float t) {
    return SlerpUnclamped(from, to, Clamp01(t));
}

float Angle(const glm::vec3& a, const glm::vec3& b) {
    float lengths = std::sqrt(glm::dot(a, a) * glm::dot(b, b));
    if (lengths < 1e-15f) return 0;
    // Rounding can push the quotient just past 1, where acos gives NaN.
    return std::acos(glm::clamp(glm::dot(a, b) / lengths, -1.0f, 1.0f)) * RadiansToDegrees;
}

float Angle(const glm::quat& a, const glm::quat& b) {
    // The dot is the cosine of half the angle: 0.7071 gives 45, doubled to 90.
    float cosine = std::min(std::abs(glm::dot(a, b)), 1.0f);
    return cosine > 0.999999f ? 0 : 2 * std::acos(cosine) * RadiansToDegrees;
}

} // namespace Engine::Math
