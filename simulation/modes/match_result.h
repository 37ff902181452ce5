// What a match comes to: the statistics of its players and heroes, the scores and the battle log.
#pragma once

#include <span>

#include "foundation/contracts/result_data.h"
#include "simulation/modes/match_result_data.h"
#include "simulation/shared/battle_timer_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// The logs are those of the whole match. Throws when nobody played, or when the level has no mode.
ResultData CollectResults(EntityManager& entities, const MatchResultData& match, const BattleTimerData& timer,
                          std::span<const MatchResultLog> logs);

} // namespace Quarvel::Gameplay::Core::Logic
