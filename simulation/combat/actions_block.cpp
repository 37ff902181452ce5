/*
 * Keeps a single block per hero: the ability that caused it and three times that are always
 * written together. Something counts as blocked only while there is a blocker and the matching
 * time is above 0, except that the ragdoll flag blocks by itself. Times are set and compared here
 * but not counted down. The overloads that take a hero look up its record and hand over to those
 * that work on the record.
 */
#include "simulation/combat/actions_block.h"

namespace Quarvel::Gameplay::Core::Logic {

std::string AbilityBlockSettings::ToString() const {
    return fmt::format("SelfBlockDuration: {0}, OtherAbilitiesBlockDuration: {1}, ActionsBlockDuration: {2}",
                       SelfBlockDuration, OtherAbilitiesBlockDuration, ActionsBlockDuration);
}

// Worth asking before BlockActionsUsage, since settings without a time above 0 would still replace
// the present blocker and its remaining times.
bool ActionUtils::CanBlock(const AbilityBlockSettings& settings) {
    return settings.SelfBlockDuration > 0 || settings.OtherAbilitiesBlockDuration > 0 ||
           settings.ActionsBlockDuration > 0;
}

void ActionUtils::BlockActionsUsage(ActionsBlockData& block, Entity blocker,
                                    const AbilityBlockSettings& settings) {
    // The ragdoll flag is left as it is, so neither blocking nor unblocking changes what the
    // body's state forbids.
    block.BlockerAbility = blocker;
    block.BlockerAbilityBlockTimer = settings.SelfBlockDuration;
    block.OtherAbilitiesBlockTimer = settings.OtherAbilitiesBlockDuration;
    block.ActionsBlockTimer = settings.ActionsBlockDuration;
}

bool ActionUtils::UnblockActionsUsage(ActionsBlockData& block, Entity blocker) {
    // Another ability may have taken over the record in the meantime, and the end of the earlier
    // one must not lift that newer block. The null check keeps a null blocker from matching an
    // empty record.
    if (!block.BlockerAbility || block.BlockerAbility != blocker) return false;
    UnblockActionsUsageForced(block);
    return true;
}

void ActionUtils::UnblockActionsUsageForced(ActionsBlockData& block) {
    // The null blocker alone ends the block, because the queries ask for a blocker before they
    // look at a time.
    BlockActionsUsage(block, {}, {});
}

bool ActionUtils::IsActionsUsageBlocked(const ActionsBlockData& block) {
    return block.IsBlockedByRagdollState || (block.BlockerAbility && block.ActionsBlockTimer > 0);
}

bool ActionUtils::IsAbilityUsageBlocked(const ActionsBlockData& block, Entity ability) {
    if (block.IsBlockedByRagdollState) return true;
    if (!block.BlockerAbility) return false;
    // With 0.5 seconds left for the blocker and 0 for the others, the blocker itself is still
    // blocked while any other ability may be used.
    return (block.BlockerAbility == ability ? block.BlockerAbilityBlockTimer
                                            : block.OtherAbilitiesBlockTimer) > 0;
}

bool ActionUtils::UnblockActionsUsage(EntityManager& entities, Entity hero, Entity blocker) {
    auto* block = entities.Find<ActionsBlockData>(hero);
    return block && UnblockActionsUsage(*block, blocker);
}

void ActionUtils::UnblockActionsUsageForced(EntityManager& entities, Entity hero) {
    if (auto* block = entities.Find<ActionsBlockData>(hero)) UnblockActionsUsageForced(*block);
}

bool ActionUtils::IsActionsUsageBlocked(const EntityManager& entities, Entity hero) {
    auto* block = entities.Find<ActionsBlockData>(hero);
    return block && IsActionsUsageBlocked(*block);
}

bool ActionUtils::IsAbilityUsageBlocked(const EntityManager& entities, Entity hero, Entity ability) {
    auto* block = entities.Find<ActionsBlockData>(hero);
    return block && IsAbilityUsageBlocked(*block, ability);
}

} // namespace Quarvel::Gameplay::Core::Logic
