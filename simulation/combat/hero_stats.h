// What a hero's level makes of the values that were authored for it.
#pragma once

#include "simulation/combat/health_data.h"

namespace Quarvel::Gameplay::Core::Logic::HeroStats {

inline BuffableHeroSpeedData GetSpeed(const HeroParams& params, int level) {
    const HeroParams::MovementParams& movement = params.Movement;
    auto speed = [&](float base, float perLevel) {
        return BuffableValue(HeroUtils::GetFinalParameterValue(base, perLevel, level));
    };
    return {{speed(movement.BaseSpeed, movement.BaseSpeedPerLevel),
             speed(movement.BaseBackwardSpeed, movement.BaseBackwardSpeedPerLevel)},
            // Aiming, a hero gains as much speed backward as ahead.
            {speed(movement.BaseAimSpeed, movement.BaseAimSpeedPerLevel),
             speed(movement.BaseAimBackwardSpeed, movement.BaseAimSpeedPerLevel)}};
}

/// The first spawn fills it.
inline HpData GetHealth(const HeroParams& params, int level) {
    return {.MaxHp = HeroUtils::GetRoundedValue(params.Health.BaseHealth, params.Health.BaseHealthPerLevel,
                                                level)};
}

inline HealthRegenerationData GetRegeneration(const HeroParams& params) {
    return {.StartDelay = params.Health.RegenerationStartDelay,
            .BuffableHealthPercentRegen =
                BuffableValue(static_cast<float>(params.Health.RegenerationSpeed) / 100)};
}

inline HeroDynamicDamageData GetDamage(const HeroImmutableData& hero) {
    return {Damage(HeroUtils::GetBaseDamage(hero), HeroUtils::GetTotalDamage(hero), false)};
}

} // namespace Quarvel::Gameplay::Core::Logic::HeroStats
