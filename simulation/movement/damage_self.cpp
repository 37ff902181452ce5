#include "simulation/movement/damage_self.h"

#include "simulation/abilities/bot_judgement.h"
#include "simulation/abilities/used_ability_system.h"
#include "simulation/combat/health.h"
#include "simulation/framework/baked_authoring.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

constexpr float Price = 0.1f; ///< of the hero's whole health

} // namespace

class DamageSelfAbilityAuthoring : public AbilityAuthoring {
    void AddComponents(Baker& baker) override {
        baker.Add<DamageSelfAbilityData>();
        AddJudgement(baker, {.Price = Price});
    }
};
REGISTER_CONTENT(DamageSelfAbilityAuthoring);

/// Costs the hero a tenth of his health, but something in any case.
class DamageSelfAbilitySystem : public UsedAbilitySystem<DamageSelfAbilityData> {
    void Use(Entity ability, Entity hero) override {
        int price = Math::ToInt(static_cast<float>(Entities().Get<HpData>(hero).MaxHp) * Price);
        HpDataUtils::AddDamage(Entities(), hero, {}, ability, Damage(std::max(price, 1)), ImpactSource::None);
    }
};
REGISTER_SYSTEM(DamageSelfAbilitySystem);

} // namespace Quarvel::Gameplay::Core::Logic
