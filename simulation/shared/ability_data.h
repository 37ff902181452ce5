// An ability is an entity of its own that belongs to a hero; the hero's weapon is one too. These are the
// components that abilities of every kind share.
#pragma once

#include "engine/core/fields.h"
#include "foundation/contracts/match_states.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

enum class EAbilityUsagePhase { None, Start, End };
ENUM_NAMES(EAbilityUsagePhase, None, Start, End);

/// For how many seconds the use of an ability keeps its hero from other things.
struct AbilityBlockSettings {
    float SelfBlockDuration = 0;
    float OtherAbilitiesBlockDuration = 0;
    float ActionsBlockDuration = 0; ///< aiming and firing
    FIELDS(AbilityBlockSettings, SelfBlockDuration, OtherAbilitiesBlockDuration, ActionsBlockDuration);

    std::string ToString() const;
};
struct AbilityActionsBlockSettings {
    bool IsEnabled = false;
    AbilityBlockSettings ActivationSettings;
    AbilityBlockSettings DeactivationSettings;
    FIELDS(AbilityActionsBlockSettings, IsEnabled, ActivationSettings, DeactivationSettings);
};

/// When the match log counts the ability as executed.
struct AbilityExecutionParams {
    bool ExecuteOnExplosion = false;
    bool LogExecuteWhenModifiersAtMax = false;
    EAbilityUsagePhase AbilityExecutionPhase = EAbilityUsagePhase::None;
    FIELDS(AbilityExecutionParams, ExecuteOnExplosion, LogExecuteWhenModifiersAtMax, AbilityExecutionPhase);
};

struct AbilityImmutableData {
    int CharacterNetworkId = NetworkData::NO_NETWORK_ID;
    int AbilityId = 0;
    float Cooldown = 0; ///< seconds
    bool IsWeapon = false;
    bool IsActiveOnRespawn = false;
    Logic::AbilityActionsBlockSettings AbilityActionsBlockSettings;
    Logic::AbilityExecutionParams AbilityExecutionParams;
};

struct AbilityCooldownData {
    float RemainTime = 0;
    bool IsActive = false; ///< the ability can't be used
};

/// On an ability that is in play.
struct ActiveAbilityData {
    int PlayerNetworkId = NetworkData::NO_NETWORK_ID;
};

/// Any of these keeps the ability from being used.
struct AbilityUsageRestrictionData {
    bool NoValidTargets = false;
    bool Activating = false;
    bool IsAbilitySwitchInProgress = false;
};
namespace AbilityUsageRestrictionUtils {
inline bool IsRestricted(const AbilityUsageRestrictionData& restriction) {
    return restriction.NoValidTargets || restriction.Activating || restriction.IsAbilitySwitchInProgress;
}
} // namespace AbilityUsageRestrictionUtils

/// Somebody wants the ability to be used, in this step.
struct AbilityUseRequest {
    bool IsManual = false; ///< a player or a bot, not the ability itself
    EAbilityUsagePhase Phase = EAbilityUsagePhase::None;
};

/// While an ability runs that can be switched on.
struct AbilityActivatedTag {};

/// Charges that can be used one after the other.
struct StackImmutableData {
    int StackCount = 0;
    float StackCooldown = 0; ///< seconds for one charge
};
struct StackDynamicData {
    int CurrentStackCount = 0;
    float CurrentStackCooldownTimer = 0;
};

/// An ultimate ability must be charged to be used. Shares of a full charge.
struct UltimateAbilityImmutableData {
    float ChargePerSecond = 0;
    float ChargePerDamage = 0;
    bool ChargeAvailableWhileCooldown = false;
};
struct UltimateAbilityDynamicData {
    float ChargeProgress = 0;
};

/// The tutorial doesn't let it charge.
struct TutorialBlockAbilityChargeTag {};

/// What the players know of the ability. Times are milliseconds of the match.
struct SyncAbilityData {
    AbilityState LastSyncedState = AbilityState::Inactive;
    int CooldownEndTime = 0;
    int LastSyncedStackAmount = -1; ///< without stacks
    int StackCooldownEndTime = 0;
};

/// An element of a buffer: what happened to the ability in this step, for the players.
struct AbilityUsageTrigger {
    EAbilityUsageTrigger Value = EAbilityUsageTrigger::None;
};

/// An ability that is used by itself, so many seconds after it was switched in.
struct AutomaticAbilityUseImmutableData {
    float AutomaticUseTime = 0;
};
struct AutomaticAbilityUseActiveData {
    int AbilityNetworkId = NetworkData::NO_NETWORK_ID;
    float Timer = 0;
};

// On a hero

/// The players know all its abilities, not only those in play.
struct SyncAllAbilitiesTag {};

/// Damage dealt that hasn't charged its ultimate ability yet.
struct UltimateDamageAccumulationData {
    int AccumulatedDamage = 0;
};
/// Its abilities must be linked anew.
struct ActualizeCharacterAbilitiesRequest {};
/// Until the players have been told which of its abilities are in play.
struct ActualizeCharacterAbilitiesOutputData {
    int WeaponAbilityNetworkId = NetworkData::NO_NETWORK_ID; ///< when it has a weapon
    FixedList<int, 15> ActiveAbilityNetworkIds;
};

/// On whatever an ability acted upon; an element of a buffer.
struct AbilityExecutionData {
    static constexpr float REMOVE_TIME = 0.1f;
    bool Logged = false;
    float Time = REMOVE_TIME; ///< seconds until it is forgotten
    Entity AbilityEntity;
};

} // namespace Quarvel::Gameplay::Core::Logic
