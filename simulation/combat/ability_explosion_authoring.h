// How strong the explosions of an ability are, by the strength of its hero.
#pragma once

#include "foundation/contracts/match_params.h"
#include "simulation/combat/explosion_data.h"
#include "simulation/framework/baked_authoring.h"

namespace Quarvel::Gameplay::Core::Logic {

// Both methods take the perk modifier from the caller, who has to pass the same one to each if the
// shown damage is to match the baked explosion.
struct AbilityExplosionParams {
    // A share of the hero's damage at its level: 0.5 with a hero damage of 200 gives 100 before
    // perks and rounding.
    float BaseDamageMultiplier = 1;
    float Force = 0;
    float Radius = 0;
    float CharacterUngroundTime = 0;
    float CharacterControlsLossTime = 0;
    FIELDS(AbilityExplosionParams, BaseDamageMultiplier, Force, Radius, CharacterUngroundTime,
           CharacterControlsLossTime);

    ExplosionFromCharacterData ToData(PerkModifierType perkModifier) const;
    /// For the lobby.
    std::pair<float, float> GetDamage(const IMatchHeroParamProvider& hero, int level,
                                      PerkModifierType perkModifier) const;
};

class AbilityExplosionSettingsAuthoring : public AbilityAuthoring, public IMatchAbilityParamProvider {
public:
    MatchParamType Type() const override { return _type; }
    // Names the same modifier, ExplosionDamage, as AddComponents does; change one and the other
    // has to follow.
    std::pair<float, float> GetValue(const IMatchHeroParamProvider& hero, int level) const override {
        return _explosionSetings.GetDamage(hero, level, PerkModifierType::ExplosionDamage);
    }

protected:
    void AddComponents(Engine::Baker& baker) override;

private:
    AbilityExplosionParams _explosionSetings;
    bool IgnoreOtherAbilityConsumables = false; ///< the ability's own
    // Only says under which parameter the value is listed; GetValue computes the explosion's
    // damage whatever stands here.
    MatchParamType _type = MatchParamType::Damage;
    FIELDS(AbilityExplosionSettingsAuthoring, _explosionSetings, IgnoreOtherAbilityConsumables, _type);
};

} // namespace Quarvel::Gameplay::Core::Logic
