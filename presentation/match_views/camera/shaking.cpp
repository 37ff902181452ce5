/*
 * Swings a camera about its place by sine waves that fade out over the shake's time. Begin sets a
 * shake off, and Follow moves it on frame by frame and gives the offset.
 */
#include "presentation/match_views/camera/shaking.h"

#include "engine/math/numbers.h"
#include "engine/random/random.h"

namespace Quarvel {

using namespace Engine;

void Shaking::Begin(ShakePower level, float distance) {
    const float power = (Levels.contains(level) ? Levels[level] : 1) * Math::Clamp01(1 - distance / Reach);
    if (_shake && power < _shake->Power) return;
    auto side = [] { return Random::Range(0.0f, 1.0f) < 0.5f ? -1.0f : 1.0f; };
    _shake = {.Power = power,
              .Time = power * Random::Range(ShortestTime, LongestTime),
              .Sides = {side(), side(), side()}};
}

glm::vec3 Shaking::Follow(const glm::vec3& ahead, float deltaTime) {
    if (!_shake) return _offset = {};
    _shake->Timer += deltaTime;
    // Begun at Reach or further away, a shake has a Time of 0, so this test must come before the
    // division.
    if (_shake->Time <= _shake->Timer) {
        _shake.reset();
        return _offset;
    }
    const float progress = _shake->Timer / _shake->Time;
    const glm::vec3 swing =
        Amplitude * _shake->Sides * glm::sin(Period * progress) * (1 - progress) * _shake->Power;
    return _offset = swing + Push * _shake->Power * std::pow(1 - progress, 4.f) * ahead;
}

} // namespace Quarvel
