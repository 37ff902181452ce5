#include "simulation/movement/damage_self.h"

#include "simulation/abilities/used_ability_system.h"
#include "simulation/combat/health.h"
#include "simulation/framework/component_authoring.h"

namespace Quarvel::Gameplay::Core::Logic {

class DamageSelfAbilityAuthoring : public MarkerAuthoring<Placement::None, DamageSelfAbilityData> {};
REGISTER_CONTENT(DamageSelfAbilityAuthoring);

/// Costs the hero a tenth of his health, but something in any case.
class DamageSelfAbilitySystem : public UsedAbilitySystem<DamageSelfAbilityData> {
    void Use(Entity ability, Entity hero) override {
        int tenth = Math::ToInt(static_cast<float>(Entities().Get<HpData>(hero).MaxHp) * 0.1f);
        HpDataUtils::AddDamage(Entities(), hero, {}, ability, Damage(std::max(tenth, 1)), ImpactSource::None);
    }
};
REGISTER_SYSTEM(DamageSelfAbilitySystem);

} // namespace Quarvel::Gameplay::Core::Logic
