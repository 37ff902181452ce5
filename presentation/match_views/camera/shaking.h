// How a camera shakes: it swings about its place, and ever less.
#pragma once

#include <map>
#include <optional>

#include <glm/glm.hpp>

#include "engine/core/fields.h"

namespace Quarvel {

enum class ShakePower { None, Low, Normal, Strong };
ENUM_NAMES(ShakePower, None, Low, Normal, Strong);

class Shaking {
public:
    std::map<ShakePower, float> Levels; ///< 1 for one that isn't listed
    float Reach = 10;                   ///< metres from its source
    glm::vec3 Amplitude{1}, Period{1};
    float Push = 0; ///< metres ahead with which it begins
    float ShortestTime = 0.2f, LongestTime = 1;

    /// Weaker with the distance. It never cuts a stronger one short.
    void Begin(ShakePower level, float distance);
    /// Each frame. Tells how far the camera is from its place.
    glm::vec3 Follow(const glm::vec3& ahead, float deltaTime);

private:
    struct Shake {
        float Power, Time, Timer = 0;
        glm::vec3 Sides; // to which it swings first, from where it is
    };
    std::optional<Shake> _shake;
    glm::vec3 _offset{0};
};

} // namespace Quarvel
