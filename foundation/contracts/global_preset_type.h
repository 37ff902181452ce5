// The kinds of presets that a level can have for a match as a whole.
#pragma once

#include "engine/core/fields.h"

namespace Quarvel {

enum class GlobalPresetType {
    AI = 0,
    Elimination = 1,
    CapturePoint = 2,
    Time = 3,
    ExplosionScale = 4,
    GemGrab = 5,
    FlashPoint = 6,
    Tech = 100,
    Tutorial = 101,
    Spawn = 102,
    DamageMultiplayer = 103,
    FirstPeekHero = 104,
    CorePerks = 105,
    MVP = 106,
    MatchModifiers = 200
};
ENUM_NAMES(GlobalPresetType, AI, Elimination, CapturePoint, Time, ExplosionScale, GemGrab, FlashPoint, Tech,
           Tutorial, Spawn, DamageMultiplayer, FirstPeekHero, CorePerks, MVP, MatchModifiers);

namespace GlobalPresetTypeUtils {

constexpr bool IsShared(GlobalPresetType type) {
    return type == GlobalPresetType::Spawn;
}

} // namespace GlobalPresetTypeUtils

} // namespace Quarvel
