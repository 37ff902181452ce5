// Everything about an entity that the match views can see: each replicated type is declared here, once.
// Server and client must be built from the same table, since nothing on the wire names a field.
// output_fields.h explains the words.
#pragma once

#include "engine/core/type_list.h"
#include "foundation/contracts/match_types.h"
#include "foundation/contracts/output_fields.h"
#include "foundation/contracts/replicated_records.h"

namespace Quarvel {

struct MatchResultLog;

/// Every kind of field at once, for tests of the replication.
struct ITestOutputComponent
    : OutputComponent<2, TriggerMap<"MapTriggerValue", int>, SteppedMap<"MapSimpleValue", bool>,
                      InterpolatedMap<"MapInterpolateValue", float>,
                      Interpolated<"Value", RangeFloat<5, 29, 100, 0.01f>>, Trigger<"TriggerValue", float>,
                      Stepped<"SampleValue", float>> {};

// Both values share the declared range of 0 to 2000. Content that gives a hero more health needs a
// wider range here, on server and client alike.
struct IHpOutputComponent
    : OfHero<3, Interpolated<"MaxHp", RangeInt<0, 2000>>, Interpolated<"Hp", RangeInt<0, 2000>>> {};

struct ICharacterGemsOutputComponent
    : OfHero<4, Stepped<"IsMaxGemsOwnerInDominatingTeam", bool>, Stepped<"Gems", RangeInt<0, 2000>>> {};

// The id is that of the hero's entity in this match, not of its config.
struct ICurrentHeroOutputComponent : OfPlayer<5, Stepped<"HeroNetworkId", NetworkId>> {};

struct IAvailableHeroOutputComponent : OfPlayer<6, Stepped<"UsedHeroNetworkIds", NetworkIds>> {};

// CooldownEndTime is a moment and not a remainder, so it can stay unchanged while the cooldown
// runs down.
struct IAbilityOutputComponent
    : OutputComponent<7, Stepped<"AbilityStackOutputData", AbilityStackOutputData>,
                      Stepped<"State", AbilityState>, Stepped<"IsActivationBlocked", bool>,
                      Stepped<"CooldownEndTime", int>> {};

struct IUltimateAbilityOutputComponent
    : OutputComponent<8, Stepped<"UltimateChargeProgress", RangeFloat<9, 0, 1, 0.001f>>> {};

struct IWeaponFireOutputComponent : OfHero<9, Trigger<"Shot", ShotParams>> {};

/// Carries EMeleeState values.
struct IMeleeWeaponOutputComponent : OutputComponent<10, Trigger<"CurrentState", RangeInt<0, 3>>> {};

// The trigger is the hit itself, and its value says where it happened.
struct IHitOutputComponent : OutputComponent<11, Trigger<"Position", glm::vec3>> {};

struct IWeaponModifierEnablePercentOutputComponent
    : OfHero<12, Stepped<"WeaponModifierEnablePercent", RangeFloat<4, 0, 1, 0.05f>>> {};

struct ICurrentTargetsOutputComponent : OfHero<13, Stepped<"TargetNetworkIds", NetworkIds>> {};

// Both values are blended between steps. An entity that jumps needs ILogicTeleport::Teleportation
// for that step, or the views would show it sliding across the gap.
struct ITransformOutputComponent
    : OutputComponent<14, Interpolated<"Rotation", glm::quat>, Interpolated<"Position", glm::vec3>> {};

// The ground's height is declared for 0 to 63, so ground below zero or higher than that falls
// outside what this field is meant to carry.
struct IGroundedOutputComponent
    : OfHero<15, Stepped<"IsGrounded", bool>, Interpolated<"UnderlyingGroundY", RangeFloat<4, 0, 63, 0.05f>>,
             Interpolated<"UnderlyingSurfaceNormal", Direction<glm::vec3>>> {};

// RemainingTime is declared up to 60, which bounds how long a wind can be set to last. Force has
// no declared range.
struct IWindOutputComponent
    : OutputComponent<16, Stepped<"IsInWave", bool>, Stepped<"RemainingTime", RangeFloat<8, 0, 60, 0.001f>>,
                      Stepped<"Force", glm::vec3>> {};

struct ILaserOutputComponent : OutputComponent<17, Stepped<"Progress", RangeFloat<4, 0, 1, 0.001f>>,
                                               Interpolated<"SurfaceNormal", Direction<glm::vec3>>> {};

// The ranges encode limits of the mode: three contesters on each side, a score of 100 and five
// captured points. A larger team or more points needs wider ranges here. Of the two progress
// values only the overtime one is interpolated; the capture progress changes in steps.
struct ICapturepointOutputComponent
    : OfCapturePoint<
          18, Stepped<"IsPointActive", bool>, Stepped<"IsMultiPoints", bool>,
          Stepped<"IsOvertimeActive", bool>, Stepped<"Team1ContestersAmount", RangeInt<0, 3>>,
          Stepped<"Team2ContestersAmount", RangeInt<0, 3>>, Stepped<"Team1CaptureScore", RangeInt<0, 100>>,
          Stepped<"Team2CaptureScore", RangeInt<0, 100>>, Stepped<"Team1CapturedPoints", RangeInt<0, 5>>,
          Stepped<"Team2CapturedPoints", RangeInt<0, 5>>, Stepped<"Progress", RangeFloat<8, 0, 1, 0.001f>>,
          Interpolated<"OvertimeProgress", RangeFloat<8, 0, 1, 0.001f>>, Stepped<"OwnerTeam", Team>,
          Stepped<"CapturingTeam", Team>> {};

// Unlike the capture point's scores, these are plain integers without a declared limit.
struct IGemGrabModeOutputComponent
    : OutputComponent<19, Stepped<"SpawnActivated", bool>, Stepped<"Team1Score", int>,
                      Stepped<"Team2Score", int>, Stepped<"NewGemProgress", RangeFloat<8, 0, 1, 0.001f>>,
                      Stepped<"TimeToWin", float>, Stepped<"DominatingTeam", Team>> {};

struct IEnabledStateOutputComponent : OutputComponent<20, Stepped<"IsEnabled", bool>> {};

struct ICameraHeightOutputComponent
    : OfPlayer<21, Interpolated<"HeightMultiplier", RangeFloat<5, 0, 7, 0.01f>>> {};

// RespawnTime holds whole numbers from 0 to 15, so a longer respawn delay doesn't fit. State
// carries the numbers of PlayerState, whose order therefore matters to the wire.
struct IPlayerOutputComponent
    : OfPlayer<22, Stepped<"IsNearObjective", bool>, Stepped<"RespawnTime", RangeInt<0, 15>>,
               Stepped<"State", PlayerState>> {};

// Without fields, it can tell the views no more than that it is there. It still holds id 23:
// removing it from the list would shift each later type by one place in the maker table.
struct IAnimatorOutputComponent : OutputComponent<23> {};

// Stopping an effect, playing one and playing one in the world are separate types with the same
// field name. Each carries its own record, so the type id tells them apart.
struct IStopEffectOutputComponent : OutputComponent<24, Trigger<"EffectTrigger", StopEffectTriggerData>> {};

struct IPlayEffectOutputComponent : OutputComponent<25, Trigger<"EffectTrigger", PlayEffectTriggerData>> {};

struct IPlayWorldEffectOutputComponent
    : OutputComponent<26, Trigger<"EffectTrigger", PlayWorldEffectTriggerData>> {};

struct IAimDataChangedOutputComponent
    : OfHero<27, Interpolated<"Height", float>, Interpolated<"TruncationRate", float>,
             Interpolated<"HorizontalAngle", float>, Interpolated<"VerticalAngle", float>> {};

struct IWeaponModifiersDebugOutputComponent
    : OutputComponent<28, Stepped<"ModifierCollection", ModifierCollection>> {};

// Who is concerned depends on the line: MatchResultLog::Check keeps plain, non-final damage to its
// dealer and its victim.
struct IMatchLogOutputComponent : OutputComponent<29, TriggerForConcerned<"Data", MatchResultLog>> {};

struct IBodyStateOutputComponent : OfHero<30, Stepped<"CurrentBodyState", BodyStateNetworkData>> {};

/// One slot for each bone sync id.
struct IRagdollOutputComponent : OutputComponent<31, InterpolatedMap<"Bones", glm::quat, 31>> {
    // The same number as the size given to Bones above; change them together.
    static constexpr int MAX_POSSIBLE_BONE_SYNC_ID = 31;
};

struct IEnableInvisibleOutputComponent : OfHero<32, Stepped<"InvisibleEnabled", bool>> {};

// The same shape as IBallAbilityOutputComponent, but the type id differs, so a view can tell which
// ability was switched on.
struct IBlinkAbilityOutputComponent : OfHero<33, Stepped<"IsActivated", bool>> {};

struct IBallAbilityOutputComponent : OfHero<34, Stepped<"IsActivated", bool>> {};

// Holds the values that go with the ball, while the on and off flag lives in
// IBallAbilityOutputComponent.
struct IBallAbilityParamsOutputComponent
    : OfHero<35, Stepped<"IsGrounded", bool>, Stepped<"Rotation", glm::quat>,
             Stepped<"Value", RangeFloat<5, 0, 20, 0.05f>>, Stepped<"Direction", Direction<glm::vec2>>> {};

// The flag and the target are separate, so the ability can be shown as active while no target is
// held.
struct ITelekinesisOutputComponent
    : OfHero<36, Stepped<"IsActivated", bool>, Stepped<"TargetNetworkId", NetworkId>> {};

// What is in use now: one weapon, but possibly several abilities. IAbilitiesOutputComponent lists
// all that the hero has.
struct IActiveAbilitiesOutputComponent
    : OfHero<37, Stepped<"WeaponNetworkId", NetworkId>, Stepped<"ActiveAbilityNetworkIds", NetworkIds>> {};

struct IAbilitiesOutputComponent
    : OfHero<38, Stepped<"AllWeaponsNetworkIds", NetworkIds>, Stepped<"AllAbilitiesNetworkIds", NetworkIds>> {
};

/// The trigger carries EAbilityUsageTrigger values.
struct IAbilityUsageStateOutputComponent
    : OutputComponent<39, Stepped<"IsAbilityActive", bool>, Trigger<"UsageTrigger", int>> {};

// Both durations share one range, up to 31, so a view can take their ratio: 7.5 left of 30 is a
// quarter. A total of 0 has no ratio and must be handled first.
struct IDurationOutputComponent : OutputComponent<40, Stepped<"TotalDuration", RangeFloat<4, 0, 31, 0.05f>>,
                                                  Stepped<"RemainingDuration", RangeFloat<4, 0, 31, 0.05f>>> {
};

/// One slot for each parameter of that type in the entity's animation controller.
struct IAnimationParametersOutputComponent
    : OfHero<41, TriggerMap<"TriggerParameters", bool>, SteppedMap<"BoolParameters", bool>,
             SteppedMap<"IntParameters", RangeInt<-30, 30>>,
             InterpolatedMap<"FloatParameters", RangeFloat<5, -100, 100, 0.001f>>> {};

// The counter is lasting state, while the rotation is an event that comes with its value.
struct IRespawnOutputComponent
    : OfPlayer<42, Stepped<"RespawnCounter", int>, Trigger<"RespawnRotation", float>> {};

struct ITeamOutputComponent : OutputComponent<43, Stepped<"CurrentTeam", Team>> {};

// State says what holds now and StateTrigger what has just happened. The two enums number their
// values differently, so one can't stand in for the other.
struct IConsumableStateOutputComponent
    : OutputComponent<44, Stepped<"State", EConsumableState>, Trigger<"StateTrigger", EConsumableTrigger>> {};

struct IExplosionOutputComponent : OutputComponent<45, Trigger<"ExplosionPosition", glm::vec3>> {};

// The ids in Bots are declared for 0 to 1023; a larger one is outside the list's range.
struct ITutorialOutputComponent
    : OfPlayer<46, Stepped<"IsControlsTutorialActive", bool>, Trigger<"IsConditionFrameCompleted", bool>,
               Stepped<"MovePoint", int>, Stepped<"Bots", IdList<8, 0, 1023>>> {};

struct IInvincibleOutputComponent : OfHero<47, Stepped<"NoDamage", bool>> {};

// TargetNetworkIds can name several entities at once, whereas HasHero is a single flag for the
// whole attractor.
struct IKineticAttractorOutputComponent
    : OutputComponent<48, Stepped<"HasHero", bool>, Stepped<"TargetNetworkIds", NetworkIds>> {};

struct ITauntOutputComponent : OfPlayer<49, Trigger<"TauntId", int>> {};

// Two flags, so that a barrel that is going off can be told from one that merely could.
struct IExplosionBarrelOutputComponent
    : OutputComponent<50, Stepped<"IsExploding", bool>, Stepped<"CanExplode", bool>> {};

/// All of them, by type id.
using OutputComponents = Engine::TypeList<
    ITestOutputComponent, IHpOutputComponent, ICharacterGemsOutputComponent, ICurrentHeroOutputComponent,
    IAvailableHeroOutputComponent, IAbilityOutputComponent, IUltimateAbilityOutputComponent,
    IWeaponFireOutputComponent, IMeleeWeaponOutputComponent, IHitOutputComponent,
    IWeaponModifierEnablePercentOutputComponent, ICurrentTargetsOutputComponent, ITransformOutputComponent,
    IGroundedOutputComponent, IWindOutputComponent, ILaserOutputComponent, ICapturepointOutputComponent,
    IGemGrabModeOutputComponent, IEnabledStateOutputComponent, ICameraHeightOutputComponent,
    IPlayerOutputComponent, IAnimatorOutputComponent, IStopEffectOutputComponent, IPlayEffectOutputComponent,
    IPlayWorldEffectOutputComponent, IAimDataChangedOutputComponent, IWeaponModifiersDebugOutputComponent,
    IMatchLogOutputComponent, IBodyStateOutputComponent, IRagdollOutputComponent,
    IEnableInvisibleOutputComponent, IBlinkAbilityOutputComponent, IBallAbilityOutputComponent,
    IBallAbilityParamsOutputComponent, ITelekinesisOutputComponent, IActiveAbilitiesOutputComponent,
    IAbilitiesOutputComponent, IAbilityUsageStateOutputComponent, IDurationOutputComponent,
    IAnimationParametersOutputComponent, IRespawnOutputComponent, ITeamOutputComponent,
    IConsumableStateOutputComponent, IExplosionOutputComponent, ITutorialOutputComponent,
    IInvincibleOutputComponent, IKineticAttractorOutputComponent, ITauntOutputComponent,
    IExplosionBarrelOutputComponent>;

// True just for the ids that have a maker. Ask this first about an id that may be wrong, since
// MakeOutputComponent answers such a one with an exception.
bool IsOutputType(int typeId);
/// Still without its fields. Throws for a number that is no type id.
std::unique_ptr<ISyncOutputComponent> MakeOutputComponent(int typeId);

} // namespace Quarvel
