#include "simulation/abilities/ability_system_base.h"

#include "simulation/combat/body_state.h"
#include "simulation/combat/buff_data.h"
#include "simulation/combat/health.h"
#include "simulation/combat/weapon_modifiers.h"

namespace Quarvel::Gameplay::Core::Logic {

void AbilitySystemBase::StartCooldown(AbilityCooldownData& cooldown, float time) {
    cooldown = {time, true};
}

void AbilitySystemBase::StartCooldownForFireRate(AbilityCooldownData& cooldown, float fireRate) {
    if (fireRate > 0) cooldown = {cooldown.RemainTime + 1 / fireRate, true};
}

void AbilitySystemBase::EndUse(Entity ability) {
    CommandBuffer& commands = CreateCommandBuffer();
    // Whether it has the tag or not: the ability may have been activated in this step.
    commands.Remove<AbilityActivatedTag>(ability);
    commands.Add(ability, AbilityUseRequest{false, EAbilityUsagePhase::End});
}

void AbilitySystemBase::ApplyBuffs(Entity ability, Entity hero) const {
    if (auto* targets = Entities().Find<Buffer<AbilityBuffTargetData>>(ability)) targets->push_back({hero});
}

void AbilitySystemBase::DisposeBuffs(Entity ability, Entity hero) const {
    if (auto* targets = Entities().Find<Buffer<AbilityBuffTargetDisposeData>>(ability))
        targets->push_back({hero});
}

bool AbilitySystemBase::CanAct(Entity hero) const {
    auto* hp = Entities().Find<HpData>(hero);
    auto* state = Entities().Find<BodyStateData>(hero);
    return (!hp || HpDataUtils::IsAlive(*hp)) && (!state || state->CurrentState == EBodyState::Default);
}

int AbilitySystemBase::AddDamage(Entity attacker, Entity target, Entity weapon, float& remainder,
                                 ImpactSource impactSource) {
    auto* hp = Entities().Find<HpData>(target);
    if (!hp || !HpDataUtils::IsAlive(*hp)) return 0;

    auto& settings = Entities().Get<WeaponImmutableData>(weapon);
    auto& modifiers = Entities().Get<WeaponModifiersData>(weapon);
    Damage damage = Entities().Get<HeroDynamicDamageData>(attacker).Damage * settings.DamageMultiplier;
    if (settings.CalculateDamageAsDPS) damage = damage * DeltaTime();
    damage = damage * WeaponModifierUtils::GetDamageFractionMultiplier(modifiers);
    damage.AddDamage(remainder);
    HpDataUtils::AddDamage(Entities(), target, attacker, weapon, damage, impactSource);
    int value = damage.Value();
    remainder = damage.PreciseValue() - static_cast<float>(value);
    return value;
}

} // namespace Quarvel::Gameplay::Core::Logic
