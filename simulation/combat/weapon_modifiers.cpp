/*
 * Reduces two fade timers to one share from 0 to 1 and scales the multipliers of a weapon by it.
 * UpdateModifiers moves the timers once a step; the getters only read them.
 */
#include "simulation/combat/weapon_modifiers.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

/// The share of a fade that is still to come. One that takes no time is over at once.
float GetRest(float remainingTime, float fullTime) {
    // The timers run on below 0, and a full time of 0 gives a remaining time of 0, so this test
    // also prevents a division by 0.
    return remainingTime > 0 ? remainingTime / fullTime : 0;
}

float Blend(float multiplier, const WeaponModifiersData& modifiers) {
    // A multiplier of 1.5 at a share of 0.4 gives 0.5 * 0.4 + 1 = 1.2; at a share of 0 it gives 1.
    return (multiplier - 1) * WeaponModifierUtils::GetApplyPercent(modifiers) + 1;
}

} // namespace

float WeaponModifierUtils::GetApplyPercent(const WeaponModifiersData& modifiers) {
    return modifiers.IsActive ? 1 - GetRest(modifiers.RemainEnableTime, modifiers.ModifierEnableTime)
                              : GetRest(modifiers.RemainDisableTime, modifiers.ModifierDisableTime);
}

float WeaponModifierUtils::GetFireRate(float fireRate, const WeaponModifiersData& modifiers) {
    return fireRate * Blend(modifiers.Modifiers.FireRate, modifiers);
}

float WeaponModifierUtils::GetDamageFractionMultiplier(const WeaponModifiersData& modifiers) {
    return Blend(modifiers.Modifiers.DamageFraction, modifiers);
}

float WeaponModifierUtils::GetCameraHeightMultiplier(const WeaponModifiersData& modifiers) {
    return Blend(modifiers.Modifiers.CameraHeight, modifiers);
}

AimConeParameters WeaponModifierUtils::GetAimData(const AimConeParameters& cone,
                                                  const WeaponModifiersData& modifiers,
                                                  const AttackRangeData& rangeBuff) {
    AimConeParameters result = cone;
    result.Height *= Blend(modifiers.Modifiers.AimSectorHeight, modifiers);
    result.TruncationRate *= Blend(modifiers.Modifiers.AimSectorTruncationRate, modifiers);
    result.HorizontalAngle *= Blend(modifiers.Modifiers.AimSectorHorizontalAngle, modifiers);
    result.VerticalAngle *= Blend(modifiers.Modifiers.AimSectorVerticalAngle, modifiers);
    // A buff with the value 0 counts as none. Otherwise a copy takes the faded height as its base,
    // so the component itself stays as it is.
    if (rangeBuff.Value.Value() != 0) {
        BuffableValue range = rangeBuff.Value;
        range.SetBaseValue(result.Height);
        result.Height = range.Value();
    }
    return result;
}

void WeaponModifierUtils::UpdateModifiers(WeaponModifiersData& modifiers, bool isFiring, float deltaTime) {
    // Counted down before the switch, so a fade that starts in this step keeps its full length.
    modifiers.RemainEnableTime -= deltaTime;
    modifiers.RemainDisableTime -= deltaTime;
    if (isFiring == modifiers.IsActive) return;
    modifiers.IsActive = isFiring;
    // Whatever had faded one way fades the other way from there.
    if (isFiring) {
        float left = GetRest(modifiers.RemainDisableTime, modifiers.ModifierDisableTime);
        // With 2 s to enable, 1 s to disable and 0.25 s of the disabling left, this gives 2 * 0.75
        // = 1.5 s; the share stays 1 - 1.5 / 2 = 0.25 and doesn't jump.
        modifiers.RemainEnableTime = modifiers.ModifierEnableTime * (1 - left);
    } else {
        float left = GetRest(modifiers.RemainEnableTime, modifiers.ModifierEnableTime);
        modifiers.RemainDisableTime = modifiers.ModifierDisableTime * (1 - left);
    }
}

} // namespace Quarvel::Gameplay::Core::Logic
