/*
 * Turns one direction into another, testing both lengths first because a vector near zero can't be
 * normalised reliably.
 */
#include "engine/math/steering.h"

namespace Engine::Math {

glm::quat FromToRotation(const glm::vec3& from, const glm::vec3& to) {
    constexpr float shortest = 1e-6f;
    if (!(glm::length(from) > shortest && glm::length(to) > shortest)) return Identity;
    return glm::quat(glm::normalize(from), glm::normalize(to));
}

} // namespace Engine::Math
