/*
 * Packs a result together with its outcome, which is also kept for the later report of the match's
 * end; a result without an outcome clears the kept one.
 */
#include "network/match/base_matchmaking_logic.h"

#include "meta/logic/client_meta_facade.h"

namespace Quarvel {

std::shared_ptr<ResultContainer> BaseMatchmakingLogic::Contain(const ResultData& data,
                                                               std::optional<MatchResult> outcome) {
    _lastMatchResult = outcome ? std::make_shared<MatchResult>(std::move(*outcome)) : nullptr;
    return std::make_shared<ResultContainer>(
        ResultContainer{data, _lastMatchResult, _metaFacade.State().TechnicalState.Id, this});
}

} // namespace Quarvel
