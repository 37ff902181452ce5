// When a bot uses an ability.
#pragma once

namespace Quarvel::Gameplay::Core::Logic {

/// On the ability. Distances in metres.
struct AIAbilityUsageData {
    float UseChance = 0;                    ///< 0 to 1
    bool UseAttackValuesForAbility = false; ///< the bot keeps its distance by this ability, not by its weapon
    float AttackAngle = 0;                  ///< degrees
    float MinAttackRadius = 0;              ///< how near the bot goes to its enemy; below 0, past him
    float AbilityRange = 0;
    bool ForceUse = false; ///< whatever the situation
};

} // namespace Quarvel::Gameplay::Core::Logic
