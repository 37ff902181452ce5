// Towards something: at once, or softly.
#pragma once

#include "engine/math/numbers.h"
#include "engine/math/rotation.h"

namespace Engine::Math {

/// Quick at first, and ever slower, at any rate of pictures alike: a rate of 10 leaves a third of the way
/// after a tenth of a second.
template<class Value>
Value Approach(const Value& current, const Value& goal, float rate, float seconds) {
    return glm::mix(goal, current, std::exp(-rate * seconds));
}

/// Pulled towards the goal as a weight on a spring, which swings past it: by so many radians a second, and
/// for longer, the less it is damped (1 doesn't swing). The speed is kept between the calls.
template<class Value>
void Swing(Value& current, Value& speed, const Value& goal, float frequency, float damping, float seconds) {
    speed += seconds * (frequency * frequency * (goal - current) - 2 * damping * frequency * speed);
    current += seconds * speed;
}

/// SmoothDamp for headings in degrees, on the shorter way. The result isn't wrapped.
inline float SmoothDampAngle(float current, float target, float& velocity, float smoothTime, float maxSpeed,
                             float deltaTime) {
    return SmoothDamp(current, current + DeltaAngle(current, target), velocity, smoothTime, maxSpeed,
                      deltaTime);
}

/// The shortest turn of one direction into another; the identity when either has no length.
glm::quat FromToRotation(const glm::vec3& from, const glm::vec3& to);

} // namespace Engine::Math
