/*
 * Gives heroes the buffs of abilities and takes them away again. Both systems empty a queue of
 * heroes kept on the ability and pass each hero to VisitBuffs, which pairs every value that can be
 * buffed with the ability's buff for it. The ability is the source under which a buff is stored,
 * so the second system can find what the first one gave.
 */
#include "simulation/combat/aim_data.h"
#include "simulation/combat/buff_data.h"
#include "simulation/combat/health_data.h"
#include "simulation/framework/quarvel_system_base.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

/// Calls `change` with each value of the hero that the ability buffs, and with the buff.
template<class Change>
void VisitBuffs(const EntityManager& entities, Entity ability, Entity hero, Change change) {
    if (auto* speed = entities.Find<BuffableHeroSpeedData>(hero)) {
        if (auto* buff = entities.Find<HeroSpeedBuffImmutableData>(ability))
            change(speed->RunBuffableSpeedData, *buff);
        if (auto* buff = entities.Find<HeroAimSpeedBuffImmutableData>(ability))
            change(speed->AimBuffableSpeedData, *buff);
    }
    // Range isn't kept on the hero but on the aim cones of the hero's abilities, so one buff
    // reaches each ability that has a cone.
    auto* range = entities.Find<AttackRangeBuffImmutableData>(ability);
    auto* abilities = entities.Find<CharacterAbilitiesCollectionData>(hero);
    if (range && abilities) {
        for (Entity other : abilities->Abilities) {
            if (auto* cone = entities.Find<AimConeData>(other)) change(cone->AimDistanceBuff.Value, *range);
        }
    }
    auto* regeneration = entities.Find<HealthRegenerationData>(hero);
    auto* buff = entities.Find<RegenSpeedBuffImmutableData>(ability);
    if (regeneration && buff) change(regeneration->BuffableHealthPercentRegen, *buff);
}

} // namespace

/// Buffs of speed and range run out, and abilities give theirs to the heroes in their queues.
class BuffSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        // Time runs before new buffs come in, so a buff of 2 seconds still has all 2 after the
        // step that gives it.
        TickBuffs();
        for (auto [ability, targets] : Entities().Each<Buffer<AbilityBuffTargetData>>()) {
            for (auto [hero] : std::exchange(targets, {}))
                ApplyAbilityBuffs(ability, hero);
        }
    }

    // Disabled heroes and abilities are included, so their buffs run out too. Regeneration isn't
    // ticked, which is why its buff lasts until it is taken away.
    void TickBuffs() {
        for (auto [hero, speed] : Entities().Each<BuffableHeroSpeedData, IncludeDisabled>()) {
            speed.RunBuffableSpeedData.Tick(DeltaTime(), {});
            speed.AimBuffableSpeedData.Tick(DeltaTime(), {});
        }
        for (auto [ability, cone] : Entities().Each<AimConeData, IncludeDisabled>())
            cone.AimDistanceBuff.Value.Tick(DeltaTime(), {});
    }

    void ApplyAbilityBuffs(Entity ability, Entity hero) {
        VisitBuffs(Entities(), ability, hero, [&](auto& value, const BuffImmutableData& buff) {
            value.AddBuff(buff.Value, buff.Duration, ability);
        });
    }
};
REGISTER_SYSTEM(BuffSystem);

/// Abilities take their buffs back.
class BuffDisposeSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [ability, targets] : Entities().Each<Buffer<AbilityBuffTargetDisposeData>>()) {
            for (auto [hero] : std::exchange(targets, {}))
                DisposeAbilityBuffs(ability, hero);
        }
    }

    // VisitBuffs goes by what the ability and the hero have now, so the ability must still carry
    // its buff data for a buff to be removed.
    void DisposeAbilityBuffs(Entity ability, Entity hero) {
        VisitBuffs(Entities(), ability, hero,
                   [&](auto& value, const BuffImmutableData&) { value.RemoveBuff(ability); });
    }
};
REGISTER_SYSTEM(BuffDisposeSystem);

} // namespace Quarvel::Gameplay::Core::Logic
