// The enums that describe a match. Their numbers are part of every stored and sent record.
#pragma once

#include "engine/core/fields.h"

namespace Quarvel {

enum class Team { Unknown, Team1, Team2, Count };
ENUM_NAMES(Team, Unknown, Team1, Team2, Count);

/// Bits, so that an authored record can be meant for several modes.
enum class GameModeType { None = 0, CapturePoint = 1, GemGrab = 2, FlashPoint = 4, All = 2147483647 };
ENUM_NAMES(GameModeType, None, CapturePoint, GemGrab, FlashPoint, All);

enum class MatchModifierType {
    None,
    Winds,
    MedKits,
    UltimateCharges,
    Meteorites,
    ExplosionOnDeath,
    Fog,
    SecondWind,
    Laser,
    ExplosiveBarrels,
    All = 2147483647
};
ENUM_NAMES(MatchModifierType, None, Winds, MedKits, UltimateCharges, Meteorites, ExplosionOnDeath, Fog,
           SecondWind, Laser, ExplosiveBarrels, All);

} // namespace Quarvel
