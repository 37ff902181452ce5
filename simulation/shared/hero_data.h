// What a hero is, for the whole match.
#pragma once

#include "engine/core/fields.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// As authored. "PerLevel" is the share of the base that each level adds.
struct HeroParams {
    struct HealthParams {
        float BaseHealth = 0;
        float BaseHealthPerLevel = 0;
        float RegenerationStartDelay = 0; ///< seconds
        int RegenerationSpeed = 0;        ///< percent of the whole health a second
        FIELDS(HealthParams, BaseHealth, BaseHealthPerLevel, RegenerationStartDelay, RegenerationSpeed);
    };
    struct MovementParams {
        float BaseSpeed = 0;
        float BaseSpeedPerLevel = 0;
        float BaseBackwardSpeed = 0;
        float BaseBackwardSpeedPerLevel = 0;
        float BaseAimSpeed = 0;
        float BaseAimSpeedPerLevel = 0;
        float BaseAimBackwardSpeed = 0;
        float BaseAimBackwardSpeedPerLevel = 0;
        FIELDS(MovementParams, BaseSpeed, BaseSpeedPerLevel, BaseBackwardSpeed, BaseBackwardSpeedPerLevel,
               BaseAimSpeed, BaseAimSpeedPerLevel, BaseAimBackwardSpeed, BaseAimBackwardSpeedPerLevel);
    };
    struct CombatParams {
        float BaseDamage = 0;
        float BaseDamagePerLevel = 0;
        FIELDS(CombatParams, BaseDamage, BaseDamagePerLevel);
    };

    HealthParams Health;
    MovementParams Movement;
    CombatParams Combat;
    FIELDS(HeroParams, Health, Movement, Combat);
};

struct HeroImmutableData {
    int PlayerNetworkId = NetworkData::NO_NETWORK_ID;
    int HeroId = 0;
    int Level = 0;
    float BaseDamage = 0; ///< with the player's own multiplier
    float BaseDamagePerLevel = 0;
    HeroParams HeroParameters; ///< as changed by perks
};

/// For the result of the match.
struct HeroBattleStatsData {
    int Id = 0;
    float Time = 0; ///< seconds in play
    int Level = 0;
    FixedList<int, 31> Perks; ///< their ids
};

/// On a hero, in the order in which they were found.
struct CharacterAbilitiesCollectionData {
    FixedList<Entity, 15> Abilities;
};

} // namespace Quarvel::Gameplay::Core::Logic
