// The states and events of heroes, abilities and consumables that the simulation sends to the match views.
// Their numbers are part of the wire format.
#pragma once

#include "engine/core/fields.h"

namespace Quarvel {

enum class PlayerState { Wait, FirstSpawn, Respawn, Live, Count };
ENUM_NAMES(PlayerState, Wait, FirstSpawn, Respawn, Live, Count);

enum class AbilityState { Inactive, Active, Cooldown, Respawn, Count };
ENUM_NAMES(AbilityState, Inactive, Active, Cooldown, Respawn, Count);

enum class EAbilityUsageTrigger { None, Activated, Deactivated, Triggered };
ENUM_NAMES(EAbilityUsageTrigger, None, Activated, Deactivated, Triggered);

enum class EConsumableState { None, WaitingForActivation, Active, ActiveAndTriggered, Count };
ENUM_NAMES(EConsumableState, None, WaitingForActivation, Active, ActiveAndTriggered, Count);

enum class EConsumableTrigger { None, Launch, Activate, Trigger, Destroy, ReLaunch, Count };
ENUM_NAMES(EConsumableTrigger, None, Launch, Activate, Trigger, Destroy, ReLaunch, Count);

enum class EBodyState { None, Default, Ragdoll, StandingUp, Count };
ENUM_NAMES(EBodyState, None, Default, Ragdoll, StandingUp, Count);

enum class EMeleeState { None, TargetNearby, Swing };
ENUM_NAMES(EMeleeState, None, TargetNearby, Swing);

} // namespace Quarvel
