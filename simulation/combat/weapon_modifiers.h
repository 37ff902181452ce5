// A weapon that goes on firing changes: its cone, its rate, its damage. The changes fade in while it fires
// and out when it stops.
#pragma once

#include "simulation/combat/aim_data.h"
#include "simulation/combat/weapon_data.h"

namespace Quarvel::Gameplay::Core::Logic::WeaponModifierUtils {

/// How far the changes have come: 0, nothing is changed; 1, everything as much as it can be.
float GetApplyPercent(const WeaponModifiersData& modifiers);

float GetFireRate(float fireRate, const WeaponModifiersData& modifiers);
float GetDamageFractionMultiplier(const WeaponModifiersData& modifiers);
float GetCameraHeightMultiplier(const WeaponModifiersData& modifiers);
/// Buffs of the range come on top.
AimConeParameters GetAimData(const AimConeParameters& cone, const WeaponModifiersData& modifiers,
                             const AttackRangeData& rangeBuff);

/// One step of fading.
void UpdateModifiers(WeaponModifiersData& modifiers, bool isFiring, float deltaTime);

} // namespace Quarvel::Gameplay::Core::Logic::WeaponModifierUtils
