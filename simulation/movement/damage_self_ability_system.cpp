#include "simulation/abilities/used_ability_system.h"
#include "simulation/combat/health.h"
#include "simulation/movement/damage_self_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Costs the hero a tenth of his health, but something in any case.
class DamageSelfAbilitySystem : public UsedAbilitySystem<DamageSelfAbilityData> {
    void Use(Entity ability, Entity hero) override {
        int tenth = Math::ToInt(static_cast<float>(Entities().Get<HpData>(hero).MaxHp) * 0.1f);
        HpDataUtils::AddDamage(Entities(), hero, {}, ability, Damage(std::max(tenth, 1)), ImpactSource::None);
    }
};
REGISTER_SYSTEM(DamageSelfAbilitySystem);

} // namespace Quarvel::Gameplay::Core::Logic
