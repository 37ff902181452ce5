/*
 * Heals the hero by a share of his damage and sets off an explosion where he stands. The authoring
 * class bakes that share, computes the healing for a given level and lets bots use the wave when
 * an enemy is within the explosion's radius. On use the system takes the hero's current damage
 * instead, so the two results can differ.
 */
#include "simulation/movement/force_wave.h"

#include "foundation/contracts/match_params.h"
#include "simulation/abilities/bot_judgement.h"
#include "simulation/abilities/used_ability_system.h"
#include "simulation/combat/health.h"
#include "simulation/framework/baked_authoring.h"
#include "simulation/framework/perks.h"
#include "simulation/hazards/explosions.h"

namespace Quarvel::Gameplay::Core::Logic {

class ForceWaveAbilityAuthoring : public BakedAuthoring, public IMatchAbilityParamProvider {
public:
    MatchParamType Type() const override { return MatchParamType::Heal; }
    std::pair<float, float> GetValue(const IMatchHeroParamProvider& hero, int level) const override {
        // Damage of 1000, a multiplier of 0.25 and a perk factor of 1.2 give 300, for both ends of
        // the pair. The perk is the one named in PERK_SCALES below; change them together.
        float healing = hero.GetValue(MatchParamType::Damage, level) * _selfHealMultiplier *
                        hero.PerkFactor(PerkModifierType::ForceWaveSelfHeal);
        auto rounded = static_cast<float>(HeroUtils::GetRoundedValue(healing));
        return {rounded, rounded};
    }

private:
    float _selfHealMultiplier = 0;

    void AddComponents(Baker& baker) override {
        baker.Add(ForceWaveAbilityImmutableData{_selfHealMultiplier});
        AddJudgement(baker, {.IsWorthUsing = Reaches, .Rank = 4});
    }

    static bool Reaches(const AbilityOccasion& now) {
        auto* explosion = now.Find<ExplosionFromCharacterData>();
        return explosion ? now.Enemy.Distance <= explosion->Radius : IsAimed(now);
    }

    FIELDS(ForceWaveAbilityAuthoring, _selfHealMultiplier);
};
REGISTER_CONTENT(ForceWaveAbilityAuthoring);

PERK_SCALES(ForceWaveSelfHeal, ForceWaveAbilityImmutableData, SelfHealMultiplier);

/// Sets off the ability's explosion around the hero and heals him by a share of his damage.
class ForceWaveAbilitySystem : public UsedAbilitySystem<ForceWaveAbilityImmutableData, ExplosionEntityData,
                                                        ExplosionFromCharacterData> {
    void Use(Entity ability, Entity hero) override {
        auto* damage = Entities().Find<HeroDynamicDamageData>(hero);
        // A hero without damage or health data misses only the healing; the explosion follows
        // regardless.
        if (damage && Entities().Has<HpData>(hero)) {
            float share = Entities().Get<ForceWaveAbilityImmutableData>(ability).SelfHealMultiplier;
            HpDataUtils::AddHealing(Entities(), hero, hero, ability, (damage->Damage * share).Value());
        }
        // Set at each use and before the explosion, which has to go off for the hero's present
        // team.
        TeamUtils::SetTeam(Entities(), Entities().Get<ExplosionEntityData>(ability).Entity,
                           TeamUtils::GetTeam(Entities(), hero));
        ExplosionUtils::TryExplodeAtHero(Entities(), ability, hero);
    }
};
REGISTER_SYSTEM(ForceWaveAbilitySystem);

} // namespace Quarvel::Gameplay::Core::Logic
