#include "presentation/match_views/camera/shaking.h"

#include <numbers>

#include "engine/math/numbers.h"
#include "engine/random/random.h"

namespace Quarvel {

using namespace Engine;

void Shaking::Begin(ShakePower level, float distance) {
    const float power = (Levels.contains(level) ? Levels[level] : 1) * Math::Clamp01(1 - distance / Reach);
    if (_shake && power < _shake->Power) return;
    auto phase = [] { return Random::Range(0.0f, 2 * std::numbers::pi_v<float>); };
    _shake = {.Power = power,
              .Time = power * Random::Range(ShortestTime, LongestTime),
              .Phases = {phase(), phase(), phase()}};
}

glm::vec3 Shaking::Follow(const glm::vec3& ahead, float deltaTime) {
    if (!_shake) return _offset = {};
    _shake->Timer += deltaTime;
    if (_shake->Time <= _shake->Timer) {
        _shake.reset();
        return _offset;
    }
    const float progress = _shake->Timer / _shake->Time;
    const glm::vec3 swing =
        Amplitude * glm::sin(_shake->Phases + Period * progress) * (1 - progress) * _shake->Power;
    return _offset = swing + Push * _shake->Power * std::pow(1 - progress, 4.f) * ahead;
}

} // namespace Quarvel
