// What analytics is told when a match starts and when its result is applied. Odd records make for fewer
// parameters or no event, never for a failure.
#pragma once

#include "foundation/contracts/start_data.h"
#include "meta/rules/container.h"

namespace Quarvel::Meta {

AnalyticEvent MatchStartEvent(const Design::StaticData& design, const StartData& start,
                              const std::string& playerId);

/// One event for each hero that the player used, then one for the match.
void SendMatchFinishAnalyticEvent(Container& rules, const ResultData& result, bool receivedInLobby,
                                  std::span<const MatchResult::Reward> rewards);

} // namespace Quarvel::Meta
