/*
 * Scales a hero's numbers by level, adding one rounded step per level to the base.
 */
#include "simulation/shared/hero_utils.h"

namespace Quarvel::Gameplay::Core::Logic {

float HeroUtils::GetFinalParameterValue(float valueBase, float valuePerLevel, int level) {
    // With base 105 and share 0.05 the step of 5.25 becomes 5, so level 10 gives 155.
    auto perLevel = static_cast<std::int64_t>(GetRoundedValue(valueBase * valuePerLevel));
    return valueBase + static_cast<float>(perLevel * level);
}

int HeroUtils::GetBaseDamage(const HeroImmutableData& hero) {
    return GetRoundedValue(hero.BaseDamage, hero.BaseDamagePerLevel, 1);
}

int HeroUtils::GetTotalDamage(const HeroImmutableData& hero) {
    return GetRoundedValue(hero.BaseDamage, hero.BaseDamagePerLevel, hero.Level);
}

} // namespace Quarvel::Gameplay::Core::Logic
