/*
 * Converts doubles to integers, and turns headings and eases values towards a target;
 * MoveTowardsAngle builds on DeltaAngle, and SmoothDamp hands its state back through `velocity`.
 */
#include "engine/math/numbers.h"

#include <limits>

namespace Engine::Math {

int32_t ToInt(double value) {
    using Limits = std::numeric_limits<int32_t>;
    // Tested as a double before the cast, which is undefined for values out of range.
    if (!std::isfinite(value) || value <= Limits::min()) return Limits::min();
    if (value >= Limits::max()) return Limits::max();
    return static_cast<int32_t>(value);
}

float DeltaAngle(float from, float to) {
    float turn = to - from;
    // From 10 to 350 the turn of 340 is returned as -20; the clamp catches rounding just past the
    // ends.
    turn = Clamp(turn - std::floor(turn / 360) * 360, 0, 360);
    return turn > 180 ? turn - 360 : turn;
}

float MoveTowardsAngle(float current, float target, float maxStep) {
    float turn = DeltaAngle(current, target);
    if (-maxStep < turn && turn < maxStep) return target;
    float goal = current + turn;
    if (std::abs(goal - current) <= maxStep) return goal;
    return goal >= current ? current + maxStep : current - maxStep;
}

float SmoothDamp(float current, float target, float& velocity, float smoothTime, float maxSpeed,
                 float deltaTime) {
    smoothTime = Max(0.0001f, smoothTime);
    float omega = 2 / smoothTime;
    float x = omega * deltaTime;
    float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
    float maxChange = maxSpeed * smoothTime;
    float change = Clamp(current - target, -maxChange, maxChange);
    float step = (velocity + omega * change) * deltaTime;
    velocity = (velocity - omega * step) * decay;
    float result = current - change + (change + step) * decay;
    // True when the result has passed the target from either side: on the way from 0 to 10, a
    // result of 10.5 snaps to 10 and stops.
    if ((target > current) == (result > target)) {
        velocity = 0;
        return target;
    }
    return result;
}

} // namespace Engine::Math
