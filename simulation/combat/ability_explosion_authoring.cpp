/*
 * Bakes the settings of an explosion onto an ability and works out the damage to show for a hero.
 * Baking stores the bare multiplier beside the perk modifier, while GetDamage multiplies in the
 * hero's damage, level and perk at once. The delay is a part of its own that requires the settings
 * part.
 */
#include "simulation/combat/ability_explosion_authoring.h"

#include "simulation/shared/consumable_data.h"
#include "simulation/shared/hero_utils.h"

namespace Quarvel::Gameplay::Core::Logic {

// The values fill the record by position, so their order has to follow that of
// ExplosionFromCharacterData.
ExplosionFromCharacterData AbilityExplosionParams::ToData(PerkModifierType perkModifier) const {
    return {BaseDamageMultiplier,      Force,       Radius, CharacterUngroundTime,
            CharacterControlsLossTime, perkModifier};
}

std::pair<float, float> AbilityExplosionParams::GetDamage(const IMatchHeroParamProvider& hero, int level,
                                                          PerkModifierType perkModifier) const {
    // Rounding comes once, after all factors: a multiplier of 1.5, a perk factor of 1.2 and a hero
    // damage of 100 give 180, and only that is rounded. Both ends of the returned range are the
    // same.
    float damage =
        BaseDamageMultiplier * hero.PerkFactor(perkModifier) * hero.GetValue(MatchParamType::Damage, level);
    auto rounded = static_cast<float>(HeroUtils::GetRoundedValue(damage));
    return {rounded, rounded};
}

void AbilityExplosionSettingsAuthoring::AddComponents(Baker& baker) {
    baker.Add(_explosionSetings.ToData(PerkModifierType::ExplosionDamage));
    if (IgnoreOtherAbilityConsumables) baker.Add<IgnoreOtherAbilityExplosives>();
}
REGISTER_CONTENT(AbilityExplosionSettingsAuthoring);

/// Explosions come so much later than what sets them off.
class ExplosionDelayContainerAuthoring : public AbilityAuthoring {
    float _explosionDelay = 0; ///< seconds

    void AddComponents(Baker& baker) override {
        Require<AbilityExplosionSettingsAuthoring>();
        // A delay of 0 or less adds no component at all.
        if (_explosionDelay > 0)
            baker.Add(ComponentDataContainer<ExplosionDelayImmutableData>{{_explosionDelay}});
    }

    FIELDS(ExplosionDelayContainerAuthoring, _explosionDelay);
};
REGISTER_CONTENT(ExplosionDelayContainerAuthoring);

} // namespace Quarvel::Gameplay::Core::Logic
