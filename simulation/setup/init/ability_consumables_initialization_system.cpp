/*
 * Moves settings that were authored on an ability to the entities that act on them: its
 * consumables, their detectors and the explosions of either. The targeting and knockdown steps do
 * nothing when the ability lacks their component. The links to detectors and explosions must exist
 * beforehand, because a missing link is skipped without a message.
 */
#include "simulation/abilities/linking.h"
#include "simulation/combat/explosion_data.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/shared/ability_data.h"
#include "simulation/shared/detection_trigger_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Hands on what content says of an ability and means its consumables, their detectors or their explosions.
class AbilityConsumablesInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        for (Entity ability : Entities().Each<With<AbilityImmutableData>>().ToList()) {
            HandOver<AutomaticExplodableActivationImmutableData>(Entities(), ability);
            HandOver<ExplosionDelayImmutableData>(Entities(), ability);
            HandOverTargetingRules(ability);
            HandOverKnockdown(ability);
            if (Entities().Has<IgnoreOtherAbilityExplosives>(ability)) SpareOwnConsumables(ability);
        }
    }

    void HandOverTargetingRules(Entity ability) {
        auto* container = Entities().Find<ComponentDataContainer<TargetingRulesData>>(ability);
        if (!container) return;
        for (Entity consumable : ConsumablesOf(Entities(), ability)) {
            auto* detector = Entities().Find<DetectorEntityData>(consumable);
            auto* rules = detector ? Entities().Find<TargetingRulesData>(detector->Entity) : nullptr;
            // The detector must already have rules to be overwritten; none are added to one
            // without them.
            if (rules) *rules = container->Data;
        }
        Entities().Remove<ComponentDataContainer<TargetingRulesData>>(ability);
    }

    void HandOverKnockdown(Entity ability) {
        auto* knockdown = Entities().Find<AbilityExplosionKnockdownData>(ability);
        if (!knockdown) return;
        auto setUp = [&](Entity source) {
            if (auto* explosion = Entities().Find<ExplosionEntityData>(source))
                Entities().Add(explosion->Entity, KnockdownSourceData{knockdown->Duration});
        };
        for (Entity consumable : ConsumablesOf(Entities(), ability))
            setUp(consumable);
        // The ability may have an explosion itself, which is set up like those of its consumables.
        // The component goes last, since setUp reads the duration from it.
        setUp(ability);
        Entities().Remove<AbilityExplosionKnockdownData>(ability);
    }

    void SpareOwnConsumables(Entity ability) {
        std::span<const Entity> pool = ConsumablesOf(Entities(), ability);
        for (Entity consumable : pool) {
            auto* source = Entities().Find<ExplosionEntityData>(consumable);
            auto* explosion = source ? Entities().Find<ExplosionDynamicData>(source->Entity) : nullptr;
            if (!explosion) continue;
            // The pool includes the consumable itself. With three consumables that all have
            // explosions, each explosion gets the same three entries, its own source among them.
            for (Entity spared : pool)
                explosion->IgnoredEntities.Add(spared);
        }
    }
};
REGISTER_SYSTEM(AbilityConsumablesInitializationSystem);

} // namespace Quarvel::Gameplay::Core::Logic
