// A hero that uses an ability can't use others, aim or fire for a moment. The last ability that blocked
// decides.
#pragma once

#include "simulation/shared/ability_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// On a hero. Times are the seconds left.
struct ActionsBlockData {
    Entity BlockerAbility; ///< null when nothing is blocked
    float BlockerAbilityBlockTimer = 0;
    float OtherAbilitiesBlockTimer = 0;
    float ActionsBlockTimer = 0;          ///< aiming and firing
    bool IsBlockedByRagdollState = false; ///< everything is blocked while the hero doesn't stand
};

namespace ActionUtils {

bool CanBlock(const AbilityBlockSettings& settings);
/// Replaces whatever was blocked, longer blocks too.
void BlockActionsUsage(ActionsBlockData& block, Entity blocker, const AbilityBlockSettings& settings);

/// Ends what this ability blocks; false when it doesn't block anything.
bool UnblockActionsUsage(ActionsBlockData& block, Entity blocker);
void UnblockActionsUsageForced(ActionsBlockData& block);

bool IsActionsUsageBlocked(const ActionsBlockData& block);
bool IsAbilityUsageBlocked(const ActionsBlockData& block, Entity ability);

// The same for a hero; one without the record is never blocked.

bool UnblockActionsUsage(EntityManager& entities, Entity hero, Entity blocker);
void UnblockActionsUsageForced(EntityManager& entities, Entity hero);
bool IsActionsUsageBlocked(const EntityManager& entities, Entity hero);
bool IsAbilityUsageBlocked(const EntityManager& entities, Entity hero, Entity ability);

} // namespace ActionUtils

} // namespace Quarvel::Gameplay::Core::Logic
