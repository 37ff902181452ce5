// How a hero's numbers grow with its level.
#pragma once

#include "simulation/shared/hero_data.h"

namespace Quarvel::Gameplay::Core::Logic::HeroUtils {

/// Each level adds the same whole number.
float GetFinalParameterValue(float valueBase, float valuePerLevel, int level);

/// Health, damage and healing are whole numbers: the nearest one, and the even one of two.
inline int GetRoundedValue(float value) {
    return Math::RoundToInt(value);
}
inline int GetRoundedValue(float valueBase, float valuePerLevel, int level) {
    return GetRoundedValue(GetFinalParameterValue(valueBase, valuePerLevel, level));
}

/// The damage of the hero at level 1, and at its own.
int GetBaseDamage(const HeroImmutableData& hero);
int GetTotalDamage(const HeroImmutableData& hero);

} // namespace Quarvel::Gameplay::Core::Logic::HeroUtils
