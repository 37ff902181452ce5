/*
 * Brings angles into one turn and applies a pose to points and directions. The degree and radian
 * versions share the same two helpers and differ only in the turn they pass.
 */
#include "foundation/extensions/math_extensions.h"

#include <cmath>

#include "engine/math/rotation.h"

namespace Quarvel::MathExtensions {

namespace {

constexpr float Turn = 360, HalfTurn = 180;
constexpr float TurnRadians = 6.2831855f, HalfTurnRadians = 3.1415927f;

// std::fmod keeps the sign of the angle: -90 leaves -90 and becomes 270, while 720 leaves 0 and
// becomes 360.
float FromZero(float angle, float turn) {
    if (!std::isfinite(angle)) return 0;
    if (angle >= 0 && angle <= turn) return angle;
    float rest = std::fmod(angle, turn);
    if (angle > 0) return rest == 0 ? turn : rest;
    return rest == 0 ? 0 : rest + turn;
}

// 190 becomes -170. Exactly half a turn stays positive, and -180 comes back from FromZero as 180,
// so it ends there too.
float AroundZero(float angle, float turn, float half) {
    float normalized = FromZero(angle, turn);
    return normalized > half ? normalized - turn : normalized;
}

} // namespace

float Normalize360(float angle) {
    return FromZero(angle, Turn);
}
float Normalize180(float angle) {
    return AroundZero(angle, Turn, HalfTurn);
}
float Normalize2PI(float angle) {
    return FromZero(angle, TurnRadians);
}
float NormalizePI(float angle) {
    return AroundZero(angle, TurnRadians, HalfTurnRadians);
}

glm::quat LookAt(glm::vec3 position, glm::vec3 targetPosition) {
    // By way of its Euler angles, so that equal looks have equal numbers.
    return Engine::Math::FromEuler(
        Engine::Math::ToEuler(Engine::Math::LookRotation(targetPosition - position)));
}

// The position has no influence, since a direction is turned but not moved.
glm::vec3 TransformDirection(glm::vec3, glm::quat rotation, glm::vec3 direction) {
    return rotation * direction;
}

glm::vec3 TransformPoint(glm::vec3 position, glm::quat rotation, glm::vec3 point) {
    return rotation * point + position;
}

} // namespace Quarvel::MathExtensions
