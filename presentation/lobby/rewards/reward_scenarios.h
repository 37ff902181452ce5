// The two ways of showing what a command grants, for TransitionService::ExecuteAsync. Each holds the currency
// counters back, runs the command, and ends when its window has closed: with false, and at once, when the
// command has given nothing.
#pragma once

#include <functional>

#include "design_data/runtime/results.h"
#include "engine/tasks/task.h"

namespace Quarvel {

class DependencyManager;

using GetReward = std::function<std::optional<RewardCommandResult>()>;
using GetRewards = std::function<std::optional<std::vector<RewardContainer>>()>;

/// One reward on a card, and what the player gets in its place if he has it already.
Engine::Task<bool> ShowRewardDialogScenario(DependencyManager& services, GetReward getReward);
/// The box of that generator, out of which the rewards come one by one.
Engine::Task<bool> ShowRewardSequenceScenario(DependencyManager& services, int rewardGeneratorId,
                                              GetRewards getRewards);

} // namespace Quarvel
