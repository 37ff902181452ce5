/*
 * Answers the use of the ability with healing first and the explosion second, both computed from
 * the hero's state at that moment.
 */
#include "simulation/abilities/used_ability_system.h"
#include "simulation/combat/health.h"
#include "simulation/hazards/explosions.h"
#include "simulation/movement/force_wave_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Sets off the ability's explosion around the hero and heals him by a share of his damage.
class ForceWaveAbilitySystem : public UsedAbilitySystem<ForceWaveAbilityImmutableData, ExplosionEntityData,
                                                        ExplosionFromCharacterData> {
    void Use(Entity ability, Entity hero) override {
        auto* damage = Entities().Find<HeroDynamicDamageData>(hero);
        if (damage && Entities().Has<HpData>(hero)) {
            // A share of 0.25 and damage of 1000 heal 250. Heroes lacking either component skip
            // this but still explode.
            float share = Entities().Get<ForceWaveAbilityImmutableData>(ability).SelfHealMultiplier;
            HpDataUtils::AddHealing(Entities(), hero, hero, ability, (damage->Damage * share).Value());
        }
        // The explosion is an entity of its own, so it must get the hero's team before it goes
        // off.
        TeamUtils::SetTeam(Entities(), Entities().Get<ExplosionEntityData>(ability).Entity,
                           TeamUtils::GetTeam(Entities(), hero));
        ExplosionUtils::TryExplodeAtHero(Entities(), ability, hero);
    }
};
REGISTER_SYSTEM(ForceWaveAbilitySystem);

} // namespace Quarvel::Gameplay::Core::Logic
