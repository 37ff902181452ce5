// What the two ways of finding a match have in common: each is also the meta game's side of the match that it
// has found.
#pragma once

#include "design_data/runtime/results.h"
#include "engine/core/event.h"
#include "network/match/matchmaking_logic.h"

namespace Quarvel {

namespace Meta {
class ClientMetaFacade;
}

class BaseMatchmakingLogic : public IMatchmakingLogic, public IMatchMetaProvider {
public:
    const Quarvel::StartData& StartData() const override { return _startData; }
    int PlayerId() const override { return _playerId; }

protected:
    BaseMatchmakingLogic(const ClientMatchSettings& settings, IMatchServiceListener& listener,
                         Meta::ClientMetaFacade& metaFacade)
        : _settings(settings), _listener(listener), _metaFacade(metaFacade) {}

    /// Keeps the outcome as the last one.
    std::shared_ptr<ResultContainer> Contain(const ResultData& data, std::optional<MatchResult> outcome);

    const ClientMatchSettings& _settings;
    IMatchServiceListener& _listener;
    Meta::ClientMetaFacade& _metaFacade;
    Quarvel::StartData _startData;
    int _playerId = 0;
    std::shared_ptr<const MatchResult> _lastMatchResult; // of the current match
    Engine::DisposableList _disposables;
};

} // namespace Quarvel
