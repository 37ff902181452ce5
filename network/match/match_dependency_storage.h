// Makes the client's side of each match, over the transport that the match asks for, and knows the current
// one.
#pragma once

#include "network/match/match_presentation_processor.h"

namespace Quarvel {

class SyncFactory;

class MatchDependencyStorage {
public:
    MatchDependencyStorage(IEngineCallsProvider& calls, SyncFactory& factory,
                           const ClientMatchSettings& clientSettings,
                           const SharedMatchSettings& sharedSettings)
        : _calls(calls), _factory(factory), _clientSettings(clientSettings), _sharedSettings(sharedSettings) {
    }

    void BindConnection(ConnectType type, ITransportClientConnection& transport) {
        _connections[type] = &transport;
    }

    /// It is the current match until it is unbound. Throws when its transport is missing.
    std::shared_ptr<MatchPresentationProcessor> CreateMatch(std::shared_ptr<IMatchMetaProvider> meta);
    /// Null between matches. A new one is told before it connects.
    const Engine::Observable<std::shared_ptr<MatchPresentationProcessor>>& MatchProcessor() const {
        return _currentMatch;
    }
    const std::shared_ptr<IMatchMetaProvider>& CurrentMeta() const { return _currentMeta; }

    void Dispose();

private:
    void ClearMatch();

    IEngineCallsProvider& _calls;
    SyncFactory& _factory;
    const ClientMatchSettings& _clientSettings;
    const SharedMatchSettings& _sharedSettings;
    std::map<ConnectType, ITransportClientConnection*> _connections;
    PercentilesCalculator _pings{1000, 0, 10};
    std::shared_ptr<IMatchMetaProvider> _currentMeta;
    Engine::Property<std::shared_ptr<MatchPresentationProcessor>> _currentMatch;
    Engine::Subscription _unbinding;
};

} // namespace Quarvel
