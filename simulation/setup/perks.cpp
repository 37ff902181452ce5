/*
 * Turns the perks of a match into changed component values on heroes and abilities.
 * AddPerkInitData records a list of perks on an entity; ApplyPerksToEntity takes such a list,
 * looks its types up in the Effects table and multiplies the matching fields in place. Once all
 * factors are in, RecomputeStats rebuilds speed, health and regeneration from the hero's changed
 * base values. The factors are not kept apart from the values they change, so applying the same
 * list twice scales the entity twice.
 */
#include "simulation/setup/perks.h"

#include "simulation/abilities/launch_data.h"
#include "simulation/abilities/placement_data.h"
#include "simulation/abilities/telekinesis_data.h"
#include "simulation/combat/aim_data.h"
#include "simulation/combat/buff_data.h"
#include "simulation/combat/explosion_data.h"
#include "simulation/combat/hero_stats.h"
#include "simulation/combat/weapon_data.h"
#include "simulation/consumables/homing_missile_data.h"
#include "simulation/heroes/character_movement.h"
#include "simulation/movement/blink_data.h"
#include "simulation/movement/force_wave_data.h"
#include "simulation/movement/gravity_lift_data.h"
#include "simulation/movement/invincibility_ability_data.h"
#include "simulation/movement/jetpack_data.h"
#include "simulation/movement/jump_pad_data.h"
#include "simulation/movement/kinetic_attractor_data.h"
#include "simulation/movement/kinetic_pull_data.h"
#include "simulation/movement/turn_to_ball_data.h"
#include "simulation/shared/ability_data.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

using enum PerkModifierType;

// One row of the table. The lambdas behind Apply capture nothing, which lets them be stored as
// plain function pointers. The manager is const here, yet the components it finds are written to.
struct Effect {
    PerkModifierType Type;
    void (*Apply)(const EntityManager& entities, Entity entity, float value);
};

/// What an effect does to a component, where there is one.
#define EFFECT(Type, Component, Change)                                                                      \
    Effect {                                                                                                 \
        Type, [](const EntityManager& entities, Entity entity, float value) {                                \
            if (auto* it = entities.Find<Component>(entity)) Change;                                         \
        }                                                                                                    \
    }
// For fields that a plain multiplication can change. Other changes call a helper through EFFECT,
// where the text of Change can use the lambda's it and value.
#define SCALES(Type, Component, Field) EFFECT(Type, Component, it->Field *= value)

using HomingMissile = ComponentDataContainer<HomingMissileImmutableData>;
using ConsumableExplosion = ComponentDataContainer<ExplosionFromCharacterData>;

void ScaleRegeneration(HeroParams::HealthParams& health, float value) {
    health.RegenerationSpeed = Math::RoundToInt(static_cast<float>(health.RegenerationSpeed) * value);
}
// The current value times the factor becomes the new base: a range of 10 with a factor of 1.2 gets
// a base of 12.
void ScaleRange(BuffableValue& range, float value) {
    range.SetBaseValue(range.Value() * value);
}
// All slots get the same factor, so they keep their proportions to each other.
void ScaleDirections(MissileLaunchImmutableData& launch, float value) {
    for (MissileLaunchParams& slot : launch.LaunchParams)
        slot.LinearVelocity *= value;
}
/// An explosion says which of these effects is its own.
void ScaleExplosion(ExplosionFromCharacterData& explosion, PerkModifierType type, float value) {
    // Two perk types have rows for the same explosion components, and this tag decides between
    // them: an explosion tagged ClusterGrenadeFragmentsDamage ignores an ExplosionDamage perk.
    // Without the check, either perk would raise the damage of both kinds.
    if (explosion.PerkModifier == type) explosion.BaseDamageMultiplier *= value;
}

// A type may have more than one row: AimConeHeight changes both the height of the cone and the
// buffable aim distance, WallHp both the base and the part per level, and the explosion types look
// at two component types. A type without a row changes nothing and logs nothing. Rows must scale
// the hero's base values, not HpData, BuffableHeroSpeedData or HealthRegenerationData, as
// RecomputeStats overwrites those on a hero.
const Effect Effects[] = {
    SCALES(HeroHp, HeroImmutableData, HeroParameters.Health.BaseHealth),
    SCALES(HeroForwardSpeed, HeroImmutableData, HeroParameters.Movement.BaseSpeed),
    SCALES(HeroBackwardsSpeed, HeroImmutableData, HeroParameters.Movement.BaseBackwardSpeed),
    SCALES(HeroForwardAimSpeed, HeroImmutableData, HeroParameters.Movement.BaseAimSpeed),
    SCALES(HeroBackwardsAimSpeed, HeroImmutableData, HeroParameters.Movement.BaseAimBackwardSpeed),
    EFFECT(HeroRegenerationRate, HeroImmutableData, ScaleRegeneration(it->HeroParameters.Health, value)),
    SCALES(HeroRegenerationStartDelay, HeroImmutableData, HeroParameters.Health.RegenerationStartDelay),
    SCALES(HeroAirMovement, CharacterMovementImmutableData, AirMovementForce),

    SCALES(AbilityCooldown, AbilityImmutableData, Cooldown),
    SCALES(AbilityStackCooldown, StackImmutableData, StackCooldown),
    SCALES(UltimateChargePerDamage, UltimateAbilityImmutableData, ChargePerDamage),
    SCALES(UltimateChargePerSecond, UltimateAbilityImmutableData, ChargePerSecond),
    SCALES(AutomaticAbilityUse, AutomaticAbilityUseImmutableData, AutomaticUseTime),

    SCALES(WeaponFireRate, WeaponImmutableData, FireRate),
    SCALES(WeaponDamage, WeaponImmutableData, DamageMultiplier),
    SCALES(WeaponAimTime, WeaponImmutableData, AimTime),
    SCALES(AimConeHeight, AimConeData, AimParameters.Height),
    EFFECT(AimConeHeight, AimConeData, ScaleRange(it->AimDistanceBuff.Value, value)),
    SCALES(AimConeHorizontalAngle, AimConeData, AimParameters.HorizontalAngle),
    SCALES(ScatterConeHorizontalAngle, ScatterConeData, Parameters.HorizontalAngle),
    SCALES(ScatterConeVerticalAngle, ScatterConeData, Parameters.VerticalAngle),
    SCALES(ScatterPatternHorizontalAngle, ScatterPatternData, ConeParameters.HorizontalAngle),
    SCALES(ScatterPatternVerticalAngle, ScatterPatternData, ConeParameters.VerticalAngle),
    SCALES(WeaponModifiersEnableTime, WeaponModifiersData, ModifierEnableTime),
    SCALES(WeaponModifiersDisableTime, WeaponModifiersData, ModifierDisableTime),

    SCALES(SpeedBuff, HeroSpeedBuffImmutableData, Value),
    SCALES(SpeedBuffDuration, HeroSpeedBuffImmutableData, Duration),
    SCALES(AttackRangeBuff, AttackRangeBuffImmutableData, Value),
    SCALES(RegenerationBuff, RegenSpeedBuffImmutableData, Value),

    SCALES(ConsumableSmartLaunchDistance, MissileSmartLaunchData, DefaultTargetDistance),
    SCALES(ConsumableSmartLaunchSpeed, MissileSmartLaunchData, DesiredVelocity),
    EFFECT(ConsumableSmartLaunchDirection, MissileLaunchImmutableData, ScaleDirections(*it, value)),
    EFFECT(ExplosionDamage, ExplosionFromCharacterData, ScaleExplosion(*it, ExplosionDamage, value)),
    EFFECT(ExplosionDamage, ConsumableExplosion, ScaleExplosion(it->Data, ExplosionDamage, value)),
    EFFECT(ClusterGrenadeFragmentsDamage, ExplosionFromCharacterData,
           ScaleExplosion(*it, ClusterGrenadeFragmentsDamage, value)),
    EFFECT(ClusterGrenadeFragmentsDamage, ConsumableExplosion,
           ScaleExplosion(it->Data, ClusterGrenadeFragmentsDamage, value)),
    SCALES(ExplosionDelay, ExplosionDelayImmutableData, Time),
    SCALES(AutomaticExplosion, AutomaticExplodableActivationImmutableData, Time),
    SCALES(HomingMissileRotationSpeed, HomingMissile, Data.RotationSpeed),
    SCALES(HomingMissileMovementSpeed, HomingMissile, Data.MovementSpeed),
    SCALES(HomingMissileAccelerationXZ, HomingMissile, Data.AccelerationXZ),
    SCALES(HomingMissileAccelerationY, HomingMissile, Data.AccelerationY),
    SCALES(HomingMissileDegradationMultiplier, HomingMissile,
           Data.AccelerationDegradationParams.MaxDegradationMult),
    SCALES(HomingMissileDegradationTime, HomingMissile, Data.AccelerationDegradationParams.Time),
    SCALES(PlaceableConsumableLifetime, ConsumablePlacementAbilityData, Lifetime),
    SCALES(WallHp, WallAbilityImmutableData, Hp),
    SCALES(WallHp, WallAbilityImmutableData, HpPerLevel),

    SCALES(JetpackSlideForce, JetpackSlideImmutableData, SlideForce),
    SCALES(JetpackJumpForce, JetpackFlyImmutableData, JumpForce),
    SCALES(JumpPadForce, JumpPadAbilityData, JumpForce),
    SCALES(JumpPadColliderRadius, JumpPadAbilityData, JumpPadColliderRadius),
    SCALES(BallHp, TurnToBallAbilityImmutableData, BallBaseHpMultiplier),
    SCALES(BallDamage, TurnToBallAbilityImmutableData, CollisionDamageMult),
    SCALES(GravityLiftVelocityLimit, GravityLiftAbilityImmutableData,
           ElevationParameters.LevitationVelocityLimit),
    SCALES(GravityLifForce, GravityLiftAbilityImmutableData, ElevationParameters.LevitationForce),
    SCALES(TelekinesisGrabConeHeight, TelekinesisImmutableData, GrabConeParameters.Height),
    SCALES(TelekinesisThrowVelocity, TelekinesisImmutableData, ThrowData.ThrowVelocity),
    SCALES(BlinkTime, BlinkAbilityImmutableData, BlinkTime),
    SCALES(BlinkDistance, BlinkAbilityImmutableData, BlinkDistance),
    SCALES(ForceWaveSelfHeal, ForceWaveAbilityImmutableData, SelfHealMultiplier),
    SCALES(KineticAttractorDuration, KineticAttractorAbilityImmutableData, Time),
    SCALES(KineticAttractorRadius, KineticAttractorAbilityImmutableData, Radius),
    SCALES(KineticPullDuration, KineticPullImmutableData, PullDuration),
    SCALES(KineticPullThrowPower, KineticPullImmutableData, ThrowVelocityPerkMultiplier),
    SCALES(KineticPullMaxVelocity, KineticPullImmutableData, MaxPullVelocity),
    SCALES(KineticPullForce, KineticPullImmutableData, PullForce),
    SCALES(FortifyDuration, InvincibilityAbilityData, InvincibilityTime),
};

#undef SCALES
#undef EFFECT

/// What follows from the hero's own values. Nothing has changed it yet.
void RecomputeStats(const EntityManager& entities, Entity entity) {
    auto* hero = entities.Find<HeroImmutableData>(entity);
    // An ability without hero data ends here, with its own fields already scaled.
    if (!hero) return;
    // Each component is replaced as a whole, so a change made to it earlier would be lost. Speed
    // and health are derived with the hero's level, regeneration without it.
    if (auto* speed = entities.Find<BuffableHeroSpeedData>(entity))
        *speed = HeroStats::GetSpeed(hero->HeroParameters, hero->Level);
    if (auto* hp = entities.Find<HpData>(entity))
        *hp = HeroStats::GetHealth(hero->HeroParameters, hero->Level);
    if (auto* regeneration = entities.Find<HealthRegenerationData>(entity))
        *regeneration = HeroStats::GetRegeneration(hero->HeroParameters);
}

} // namespace

void PerkUtils::AddPerkInitData(CommandBuffer& commands, Entity entity,
                                std::span<const StartPerkData> perks) {
    // With no perks the entity gets no PerkInitData at all, rather than an empty one.
    if (perks.empty()) return;
    PerkInitData data;
    // Must equal the size of the list in PerkInitData. 63 perks still pass; with 64 the entity
    // gets none of them.
    constexpr std::size_t capacity = 63;
    if (perks.size() > capacity) {
        Log::Error("Perk count ({0}) is to large for {1} ({2})", perks.size(),
                   TypeName<decltype(data.Perks)>(), capacity);
        return;
    }
    for (const StartPerkData& perk : perks)
        data.Perks.Add(perk);
    commands.Add(entity, data);
}

void PerkUtils::ApplyPerksToEntity(EntityManager& entities, Entity entity,
                                   std::span<const StartPerkData> perks) {
    for (auto& [type, value] : perks) {
        for (const Effect& effect : Effects) {
            // The search goes on after a match, since a type can have several rows. Perks of one
            // type multiply each other: two of 1.1 on a base of 100 give about 121.
            if (effect.Type == type) effect.Apply(entities, entity, value);
        }
    }
    // Has to follow the last perk: run earlier, it would derive health from a base that a later
    // HeroHp perk still changes.
    RecomputeStats(entities, entity);
}

} // namespace Quarvel::Gameplay::Core::Logic
