// Tags that designers put on templates and on objects of a level. In the first step of a match each becomes a
// marker, an empty component that systems ask for.
#pragma once

#include <span>

#include "engine/core/fields.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

enum class EGameplayTag {
    None = 0,
    // the level
    WorldBorder = 1,
    GemBarrier = 2,
    // consumables
    BlackHoleConsumable = 10000,
    GravityLiftConsumable = 10001,
    MineFieldConsumable = 10002,
    JumpPadConsumable = 10003,
    HealingGrenadeConsumable = 10004,
    WallConsumable = 10005,
    JumpPadIgnore = 10006,
    // abilities
    ExplodableMineAbility = 20000,
    BlackHoleAbility = 20001,
    KeepInvisibilityOnActivation = 20002,
    BasicMissileAbility = 20003,
    DEL_ForceWaveAbility = 20004,
    HealingGrenadeAbility = 20005,
    HomingMissilesAbility = 20006,
    JumpPadAbility = 20007,
    MineFieldAbility = 20008,
    RocketLauncherAbility = 20009,
    WallAbility = 20010,
    // triggers
    ExplosionTrigger = 30000,
    BlackHoleTrigger = 30001,
    // what leaves the entity alone
    GravityLiftIgnore = 40000,
    TelekinesisIgnore = 40001,
    BlackHoleIgnore = 40002,
    ExplodableTriggerCustomLogic = 40003,
    ActivationFromExplosionIgnore = 40004,
    ConsumableCollisionModificationIgnore = 40005,
    HealingIgnore = 40006,
    KineticSaturationIgnore = 40007,
    // what the players are told
    SyncPosition = 50000,
    SyncRotation = 50001,
    SyncTeam = 50002, ///< means nothing: use Team
    SyncEnabledState = 50003,
    // who can be aimed at, and who acts for a hero
    WeaponTarget = 100000,
    AbilityTarget = 100001,
    Team = 100002,
    HeroControlllableEntityTag = 100003
};
ENUM_NAMES(EGameplayTag, None, WorldBorder, GemBarrier, BlackHoleConsumable, GravityLiftConsumable,
           MineFieldConsumable, JumpPadConsumable, HealingGrenadeConsumable, WallConsumable, JumpPadIgnore,
           ExplodableMineAbility, BlackHoleAbility, KeepInvisibilityOnActivation, BasicMissileAbility,
           DEL_ForceWaveAbility, HealingGrenadeAbility, HomingMissilesAbility, JumpPadAbility,
           MineFieldAbility, RocketLauncherAbility, WallAbility, ExplosionTrigger, BlackHoleTrigger,
           GravityLiftIgnore, TelekinesisIgnore, BlackHoleIgnore, ExplodableTriggerCustomLogic,
           ActivationFromExplosionIgnore, ConsumableCollisionModificationIgnore, HealingIgnore,
           KineticSaturationIgnore, SyncPosition, SyncRotation, SyncTeam, SyncEnabledState, WeaponTarget,
           AbilityTarget, Team, HeroControlllableEntityTag);

/// Until the first step.
struct GameplayTagInitializationData {
    FixedList<EGameplayTag, 127> Tags;
};

namespace GameplayTagUtils {

inline GameplayTagInitializationData CreateTagsInitializationData(std::span<const EGameplayTag> tags) {
    GameplayTagInitializationData data;
    for (EGameplayTag tag : tags)
        data.Tags.Add(tag);
    return data;
}

} // namespace GameplayTagUtils

// The markers that belong to no topic of their own

struct WorldBorderTag {};
struct GemBarrierTag {};

struct BlackHoleConsumableTag {};
struct GravityLiftConsumableTag {};
struct MineFieldConsumableTag {};
struct JumpPadConsumableTag {};
struct HealingGrenadeConsumableTag {};
struct WallConsumableTag {};
struct JumpPadIgnoreTag {};

struct ExplodableMineAbilityTag {};
struct BlackHoleAbilityTag {};
struct KeepInvisibilityOnActivationTag {};
struct BasicMissileAbilityTag {};
struct HealingGrenadeAbilityTag {};
struct HomingMissilesAbilityTag {};
struct JumpPadAbilityTag {};
struct MineFieldAbilityTag {};
struct RocketLauncherAbilityTag {};
struct WallAbilityTag {};

struct BlackholeTriggerTag {};

struct GravityLiftIgnoreTag {};
struct TelekinesisIgnoreTag {};
struct BlackholeIgnoreTag {};
struct ConsumableCollisionModificationIgnoreTag {};
struct KineticSaturationIgnoreTag {};

/// Switched on when the players must be told of the entity's team.
struct SyncTeamTag {
    static constexpr bool Enableable = true;
};

} // namespace Quarvel::Gameplay::Core::Logic
