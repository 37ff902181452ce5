/*
 * Turns the values that content gives a weapon into the components of its entity, and into the
 * damage figures of the lobby. WeaponAuthoring needs a WeaponModifiersAuthoring on the same
 * object: baking stops without one, and the figures read their products from it. Perks scale the
 * baked components, while GetValue starts from the authored values and applies the perk factors
 * itself.
 */
#include "simulation/weapons/weapon_authoring.h"

#include "simulation/combat/aim_data.h"
#include "simulation/framework/perks.h"
#include "simulation/shared/hero_utils.h"
#include "simulation/weapons/melee_weapon_data.h"

namespace Quarvel::Gameplay::Core::Logic {

REGISTER_CONTENT(WeaponModifiersAuthoring);
REGISTER_CONTENT(WeaponAuthoring);

PERK_SCALES(WeaponFireRate, WeaponImmutableData, FireRate);
PERK_SCALES(WeaponDamage, WeaponImmutableData, DamageMultiplier);
PERK_SCALES(WeaponAimTime, WeaponImmutableData, AimTime);
PERK_SCALES(WeaponModifiersEnableTime, WeaponModifiersData, ModifierEnableTime);
PERK_SCALES(WeaponModifiersDisableTime, WeaponModifiersData, ModifierDisableTime);

namespace {

/// In the order of ModifiersEnum.
constexpr std::array Modified = {&ModifierCollection::AimSectorHeight,
                                 &ModifierCollection::AimSectorTruncationRate,
                                 &ModifierCollection::AimSectorHorizontalAngle,
                                 &ModifierCollection::AimSectorVerticalAngle,
                                 &ModifierCollection::DamageFraction,
                                 &ModifierCollection::FireRate,
                                 &ModifierCollection::CameraHeight};

} // namespace

ModifierCollection WeaponModifiersAuthoring::GetModifiers() const {
    ModifierCollection modifiers = ModifierCollection::Default;
    // Goes from last to first, so that the first item of a type is written last and counts:
    // FireRate 2 followed by FireRate 3 gives 2. Types without an item keep their default. A type
    // beyond the table makes at() throw.
    for (auto item = FireStateModifiers.rbegin(); item != FireStateModifiers.rend(); ++item)
        modifiers.*Modified.at(static_cast<std::size_t>(item->Type)) = item->Value;
    return modifiers;
}

ModifierCollection WeaponModifiersAuthoring::GetModifiersForGizmo(bool forceOne) const {
    return forceOne || !ShowAimGizmosWithMultipliers ? ModifierCollection::Default : GetModifiers();
}

// Unlike in GetModifiers, repeated items add up here: 2 and 3 for one type give 6. Without an item
// the product is 1 and changes nothing.
float WeaponModifiersAuthoring::GetProduct(ModifiersEnum type) const {
    float product = 1;
    for (const ModifierItem& item : FireStateModifiers) {
        if (item.Type == type) product *= item.Value;
    }
    return product;
}

void WeaponModifiersAuthoring::AddComponents(Baker& baker) {
    baker.Add(WeaponModifiersData{.Modifiers = GetModifiers(),
                                  .ModifierEnableTime = FireStateEnableTime,
                                  .ModifierDisableTime = FireStateDisableTime});
}

const WeaponModifiersAuthoring& WeaponAuthoring::Modifiers() const {
    if (auto* modifiers = Object().Find<WeaponModifiersAuthoring>()) return *modifiers;
    throw std::logic_error("there is no WeaponModifiersAuthoring");
}

void WeaponAuthoring::AddComponents(Baker& baker) {
    // Called for its exception alone, so that a weapon without modifiers fails before a component
    // is added.
    Modifiers();
    bool isMelee = Kind == Quarvel::WeaponType::MeleeWeapon;
    bool isLaser = Kind == Quarvel::WeaponType::LaserWeapon;
    baker.Add(WeaponImmutableData{.FireRate = FireRate,
                                  .FireRoundCount = FireRoundCount,
                                  .FireRoundInterval = FireRoundInterval,
                                  .AimTime = AimTime,
                                  .AimStayTime = AimStayTime,
                                  .ResidualFiringTime = ResidualFireTime,
                                  .ResidualFireMaxAngle = ResidualFireMaxAngle,
                                  .ShotDelay = isMelee ? ShotDelay : 0,
                                  .DamageMultiplier = BaseDamageMultiplier,
                                  .CalculateDamageAsDPS = CalculateDamageAsDPS,
                                  .PushForce = PushForce,
                                  .MeleeRange = MeleeRange});
    // A melee weapon gets no WeaponDynamicData, which WeaponModifierSystem asks for, so that
    // system passes it by. Kind None gets neither set.
    if (isMelee) {
        baker.Add(MeleeWeaponDynamicData{});
        baker.AddBuffer<MeleeHitBufferOutput>();
        baker.AddBuffer<MeleeStateData>();
    } else if (Kind != Quarvel::WeaponType::None) {
        baker.Add(WeaponDynamicData{.RemainBulletsInFireRound = FireRoundCount});
        baker.AddBuffer<BulletsBufferOutput>();
    }
    // The aim systems find a weapon by this buffer and AimLogicData, so each kind gets both, empty
    // at first.
    baker.AddBuffer<TargetWithDistance>();
    baker.Add(AimLogicData{});
    baker.Add(WeaponBulletStatsData{});
    baker.Add(WeaponOutputData{});
    if (isLaser || isMelee) baker.Add(WeaponNeverMissTag{});
    if (!isLaser) baker.Add(SyncBulletShotsTag{});
}

std::pair<float, float> WeaponAuthoring::GetValue(const IMatchHeroParamProvider& hero, int level) const {
    // The damage of a whole round: 100 a shot, a multiplier of 2.5, no perk and 3 shots make 750.
    float damage = hero.GetValue(MatchParamType::Damage, level) * BaseDamageMultiplier *
                   hero.PerkFactor(PerkModifierType::WeaponDamage) * static_cast<float>(FireRoundCount);
    float fireRate = FireRate * hero.PerkFactor(PerkModifierType::WeaponFireRate);
    float finalDamage = damage * Modifiers().GetProduct(ModifiersEnum::DamageFraction);
    // Here the damage is one of a second already, so neither the fire rate nor the rounding is
    // applied.
    if (CalculateDamageAsDPS) return {damage, finalDamage};
    auto perSecond = [&](float value, float rate) {
        return static_cast<float>(HeroUtils::GetRoundedValue(value / CalculateFireCycleTime(rate)));
    };
    return {perSecond(damage, fireRate),
            perSecond(finalDamage, fireRate * Modifiers().GetProduct(ModifiersEnum::FireRate))};
}

// A round of 4 shots at 10 a second with an interval of 0.5 takes 0.5 + 3 / 10 = 0.8 seconds. A
// single shot still counts one gap: at 2 a second without an interval it takes 0.5.
float WeaponAuthoring::CalculateFireCycleTime(float fireRate) const {
    // Without a rate there is nothing to divide by, and the interval alone is the cycle.
    if (fireRate == 0) return FireRoundInterval;
    return FireRoundInterval + static_cast<float>(std::max(FireRoundCount - 1, 1)) / fireRate;
}

} // namespace Quarvel::Gameplay::Core::Logic
