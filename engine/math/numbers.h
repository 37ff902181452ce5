// Scalar maths with every edge stated: rounding, conversion to integers, clamps and angles in degrees.
#pragma once

#include <cmath>
#include <cstdint>

namespace Engine::Math {

inline constexpr float DegreesToRadians = 0.017453292f;
inline constexpr float RadiansToDegrees = 57.29578f;

/// Towards zero. Finite values beyond the range saturate; infinities and NaN give the lowest integer.
int32_t ToInt(double value);

/// To the nearest integer, halves to even; beyond the range as ToInt.
inline int32_t RoundToInt(double value) {
    return ToInt(std::nearbyint(value));
}

/// The smaller and the larger of two; where one is NaN, the other.
inline float Min(float a, float b) {
    return std::fmin(a, b);
}
inline float Max(float a, float b) {
    return std::fmax(a, b);
}

/// NaN gives `high`. Where it has to give `low`, write Min(Max(value, low), high).
inline float Clamp(float value, float low, float high) {
    return Max(low, Min(value, high));
}
inline float Clamp01(float value) {
    return Clamp(value, 0, 1);
}

/// The target, or as near to it as one step comes.
inline float MoveTowards(float current, float target, float maxStep) {
    float way = target - current;
    return std::abs(way) > maxStep ? current + std::copysign(maxStep, way) : target;
}

/// The shortest turn from one heading to another, above -180 up to 180 degrees.
float DeltaAngle(float from, float to);

/// The heading after a turn of at most `maxStep` degrees on the shorter way. It isn't wrapped.
float MoveTowardsAngle(float current, float target, float maxStep);

/// Follows the target like a critically damped spring, never past it; `velocity` is kept between the calls.
float SmoothDamp(float current, float target, float& velocity, float smoothTime, float maxSpeed,
                 float deltaTime);

} // namespace Engine::Math
