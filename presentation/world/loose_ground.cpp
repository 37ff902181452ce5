/*
 * Throws up dust, and blades on green floors, tinted by the floor below: Burst spreads places
 * around a circle and hands each to Raise, whose running count turns the bits and shifts the
 * angles of a burst.
 */
#include "presentation/world/loose_ground.h"

#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "presentation/world/level_dressing.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(LooseGround);

void LooseGround::Raise(const glm::vec3& place, const glm::vec3& speed, int count) {
    constexpr float goldenAngle = 2.4f, scatter = 1.1f, pale = 0.55f;
    if (!_level) _level = Object().FindInParents<LevelDressing>();
    const Color floor = _level->ColorBelow(place + 0.3f * Math::Up).value_or(Color::White);
    // Green must lead both others by 15 %: with 0.5 as the higher of them it takes more than
    // 0.575. White, which stands in where no colour is found, is no lawn.
    const bool isLawn = floor.G > 1.15f * std::max(floor.R, floor.B);
    for (int i = 0; i < count; i++) {
        const float angle = goldenAngle * float(_raised++), hardness = 0.8f + 0.4f * std::sin(5 * angle);
        const glm::vec3 aside(std::cos(angle), 0, std::sin(angle));
        const EmitParams bit{.Position = place + 0.12f * aside,
                             .Velocity = hardness * speed + scatter * aside};
        _dust->Emit(1, {bit.Position, Color::Lerp(floor, Color::White, pale), {}, bit.Velocity});
        if (!isLawn) continue;
        const glm::vec3 up = 3 * hardness * Math::Up;
        _blades->Emit(2, {bit.Position, floor, {}, *bit.Velocity + up});
    }
}

void LooseGround::Burst(const glm::vec3& place, float power) {
    constexpr int most = 6;
    // A power of 1 gives 6 places, 0.5 or less gives 3, and 2 gives 12.
    const int count = std::max(int(most * power), 3);
    for (int i = 0; i < count; i++) {
        const float angle =
            2 * std::numbers::pi_v<float> * (float(i) + 0.3f * std::sin(float(_raised))) / float(count);
        const glm::vec3 out(std::cos(angle), 0, std::sin(angle));
        Raise(place + 0.45f * out, (2 + 3.5f * power) * out + 0.6f * Math::Up);
    }
}

} // namespace Quarvel
