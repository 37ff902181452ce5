// What perks change in what many abilities have. Each kind of ability registers its own.
#include "simulation/abilities/launch_data.h"
#include "simulation/combat/aim_data.h"
#include "simulation/combat/buff_data.h"
#include "simulation/combat/explosion_data.h"
#include "simulation/framework/perks.h"
#include "simulation/shared/ability_data.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

using ConsumableExplosion = ComponentDataContainer<ExplosionFromCharacterData>;

// Height and distance are scaled together. With 1.2, a height of 10 becomes 12, and a distance
// whose value is 10 gets a base value of 12.
void ScaleReach(AimConeData& cone, float value) {
    cone.AimParameters.Height *= value;
    BuffableValue& distance = cone.AimDistanceBuff.Value;
    distance.SetBaseValue(distance.Value() * value);
}
// A positive factor changes only the speed and keeps the direction: with 1.5, (0, 4, 10) becomes
// (0, 6, 15).
void ScaleDirections(MissileLaunchImmutableData& launch, float value) {
    for (MissileLaunchParams& slot : launch.LaunchParams)
        slot.LinearVelocity *= value;
}
/// An explosion says which effect is its own.
void ScaleExplosion(ExplosionFromCharacterData& explosion, PerkModifierType type, float value) {
    // The other explosions keep their damage. For a matching one, a multiplier of 1.5 and a perk
    // of 1.2 give 1.8.
    if (explosion.PerkModifier == type) explosion.BaseDamageMultiplier *= value;
}

} // namespace

PERK_SCALES(AbilityCooldown, AbilityImmutableData, Cooldown);
// AbilityUpdateStateSystem reads StackCooldown only when it restarts the timer, so a timer that is
// already running keeps its length.
PERK_SCALES(AbilityStackCooldown, StackImmutableData, StackCooldown);
// The charge grows by the sum of a share for damage and a share for time, so this perk and the
// next each speed up only their own share.
PERK_SCALES(UltimateChargePerDamage, UltimateAbilityImmutableData, ChargePerDamage);
PERK_SCALES(UltimateChargePerSecond, UltimateAbilityImmutableData, ChargePerSecond);
PERK_SCALES(AutomaticAbilityUse, AutomaticAbilityUseImmutableData, AutomaticUseTime);

// Needs a function because two values of the cone change, not a single field.
PERK_CHANGES(AimConeHeight, AimConeData, ScaleReach(*it, value));
PERK_SCALES(AimConeHorizontalAngle, AimConeData, AimParameters.HorizontalAngle);
PERK_SCALES(ScatterConeHorizontalAngle, ScatterConeData, Parameters.HorizontalAngle);
PERK_SCALES(ScatterConeVerticalAngle, ScatterConeData, Parameters.VerticalAngle);
PERK_SCALES(ScatterPatternHorizontalAngle, ScatterPatternData, ConeParameters.HorizontalAngle);
PERK_SCALES(ScatterPatternVerticalAngle, ScatterPatternData, ConeParameters.VerticalAngle);

PERK_SCALES(SpeedBuff, HeroSpeedBuffImmutableData, Value);
PERK_SCALES(SpeedBuffDuration, HeroSpeedBuffImmutableData, Duration);
PERK_SCALES(AttackRangeBuff, AttackRangeBuffImmutableData, Value);
PERK_SCALES(RegenerationBuff, RegenSpeedBuffImmutableData, Value);

// The velocities lie in a list of slots, each of which has to be scaled.
PERK_CHANGES(ConsumableSmartLaunchDirection, MissileLaunchImmutableData, ScaleDirections(*it, value));
PERK_SCALES(ConsumableSmartLaunchDistance, MissileSmartLaunchData, DefaultTargetDistance);
PERK_SCALES(ConsumableSmartLaunchSpeed, MissileSmartLaunchData, DesiredVelocity);

// This perk and the one for cluster fragments register for the same components. The type that is
// passed on keeps them from scaling each other's explosions.
PERK_CHANGES(ExplosionDamage, ExplosionFromCharacterData,
             ScaleExplosion(*it, PerkModifierType::ExplosionDamage, value));
// The same data inside a container is another component type, so it needs its own entry and is
// reached through Data.
PERK_CHANGES(ExplosionDamage, ConsumableExplosion,
             ScaleExplosion(it->Data, PerkModifierType::ExplosionDamage, value));
PERK_CHANGES(ClusterGrenadeFragmentsDamage, ExplosionFromCharacterData,
             ScaleExplosion(*it, PerkModifierType::ClusterGrenadeFragmentsDamage, value));
PERK_CHANGES(ClusterGrenadeFragmentsDamage, ConsumableExplosion,
             ScaleExplosion(it->Data, PerkModifierType::ClusterGrenadeFragmentsDamage, value));
PERK_SCALES(ExplosionDelay, ExplosionDelayImmutableData, Time);
PERK_SCALES(AutomaticExplosion, AutomaticExplodableActivationImmutableData, Time);

} // namespace Quarvel::Gameplay::Core::Logic
