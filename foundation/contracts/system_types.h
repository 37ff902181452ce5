// The numbers under which the cheats switch systems on and off. They go over the wire, so they never change.
#pragma once

#include "engine/core/fields.h"

namespace Quarvel {

// Gives system groups and single systems their fixed numbers, along with the names that belong to
// them. No enumerator has an explicit value, so its place in the list is its number: InputGroup is
// 0, LogicPhysicsGroup 2 and OutputGroup 6. A new group can therefore only go at the end, and one
// that falls out of use has to keep its place, or the numbers behind it would shift.
enum class EcsSystemGroupType {
    InputGroup,
    PostInputGroup,
    LogicPhysicsGroup,
    PostLogicPhysicsGroup,
    LogicGroup,
    PostLogicGroup,
    OutputGroup
};
// This list is written out by hand a second time, so a group that is added or renamed above has to
// be changed here as well, in the same place.
ENUM_NAMES(EcsSystemGroupType, InputGroup, PostInputGroup, LogicPhysicsGroup, PostLogicPhysicsGroup,
           LogicGroup, PostLogicGroup, OutputGroup);

// clang-format off
#define QUARVEL_SYSTEMS \
    EndCycleSystem, StartCycleSystem, TechnicalSystem, DataInitializationSystem, \
    EntityNamesInitializationSystem, TeamsInitializationSystem, CapturePointInitializationSystem, \
    BotRespawnInitializationSystem, RespawnInitializationSystem, CollisionFilterInitializationSystem, \
    PhysicsAffectionInitializationSystem, NetworkEntitiesInitializationSystem, \
    ExplosionInitializationSystem, ConsumableRelationsInitializationSystem, \
    CharacterOwnershipInitializationSystem, RagdollInitializationSystem, \
    AbilityConsumablesInitializationSystem, AbilityOwnershipInitializationSystem, \
    AbilityTargetInitializationSystem, ClusterGrenadeAbilityInitializationSystem, \
    ExplodableMineAbilityInitializationSystem, HomingMissilesAbilityInitializationSystem, \
    MineFieldAbilityInitializationSystem, MissileAbilityInitializationSystem, \
    SwitchAbilityInitializationSystem, QuarvelSystemBase, QuarvelInitializationSystemBase, \
    AbilitySystemBase, BlinkAbilityOutputSystem, BreackableObjectSystem, DelayedActivationSystem, \
    HpSystem, MasterBattleSystem, MasterHpSystem, MoveSystem, WeaponAimSystem, WorldBoundsSystem, \
    AbilityOutputSystem, AimDataOutputSystem, AvailableHeroOutputSystem, BodyStateOutputSystem, \
    CameraHeightOutputSystem, CapturePointOutputSystem, CapturePointVisualOutputComponent, \
    ChangeHeroOutputSystem, DeathInfoOutputSystem, EffectOutputSystem, EnabledStateOutputSystem, \
    HpOutputSystem, InvisibleAbilityOutputSystem, PlayerOutputSystem, PositionOutputSystem, \
    RagdollOutputSystem, QuarvelOutputSystemBase, RotationOutputSystem, CharacterAbilitiesOutputSystem, \
    WeaponShootingOutputSystem, WeaponTargetingOutputSystem, AbilityInputSystem, ChangeHeroInputSystem, \
    ClickInputSystem, MoveInputSystem, PlayerControllableInputSystem, RespawnInputSystem, \
    RotationInputSystem, RespawnSystem, SpawnPointSystem, DynamicBodyThrowerSystem, VelocityLimitSystem, \
    JointsCreationSystem, StyckyEntityJointWatchSystem, PhysicsThrowSystem, PhysicsThrowTimerSystem, \
    CollisionDamageSystem, ExplodeOnImpactSystem, ExplosionTriggerSystem, StickOnImpactSystem, \
    ActualizeCharacterAbilitiesSystem, ChangePlayerHeroSystem, ExplosionSystem, ExplosionTimerSystem, \
    HomingMissileSystem, MissileLaunchSystem, CapturePointActivationSystem, CapturePointBaseSystem, \
    CapturePointContestersSystem, CapturePointOvertimeSystem, CapturePointScoreSystem, \
    CapturePointSystem, BattleTimerSystem, AutomaticAbilityUseSystem, BlinkAbilitySystem, \
    ClusterGrenadeAbilitySystem, DamageSelfAbilitySystem, DeactivateInvisibleAbilitySystem, \
    ExplodableMineAbilitySystem, ForceWaveAbilitySystem, HealingGrenadeAbilitySystem, \
    HomingMissilesAbilitySystem, InvisibleAbilitySystem, JetpackFlyAbilitySystem, \
    JetpackSlideAbilitySystem, JumppadAbilitySystem, MineFieldAbilitySystem, MissileAbilitySystem, \
    RocketLauncherAbilitySystem, SwitchAbilitySystem, MeleeWeaponAbilitySystem, WeaponAbilitySystem, \
    WeaponModifierSystem, WeaponResidualFireSystem, GravityLiftAbilitySystem, GravityLiftSystem, \
    CooldownSystem, StackAbilitySystem, UltimateAbilitySystem, BlackholeAbilitySystem, \
    BlackholeActivateOnImpactSystem, BlackHoleActivationByTimerAbilitySystem, BodyStateTimerSystem, \
    CharacterFallSystem, CharacterMovementControllerSystem, CharacterSoaringSystem, \
    CharacterStandUpSystem, CharacterVerticalStabilizationSystem, KnockedCharacterSystem, \
    UngroundedByForceTimerSystem, BuffSystem
// clang-format on
enum class EcsSystemType { QUARVEL_SYSTEMS };
// The enum and its names are both made from the one macro, so an entry needs to be edited only
// once and the two cannot drift apart. The order of the macro sets the numbers: EndCycleSystem is
// 0, StartCycleSystem 1, TechnicalSystem 2. An entry put in before TechnicalSystem would take over
// 2 and push every later system up by one, and a peer with the older list would then switch the
// wrong system. New systems go after BuffSystem. The macro has to stay defined up to this line,
// its last use.
ENUM_NAMES(EcsSystemType, QUARVEL_SYSTEMS);
#undef QUARVEL_SYSTEMS

} // namespace Quarvel
