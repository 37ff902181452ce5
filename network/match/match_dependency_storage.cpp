/*
 * Makes the processor for a match from what its meta provider says, keeps both as the current
 * pair, and drops the pair through ClearMatch when the match raises OnUnbind, whether the player
 * leaves or Dispose ends it.
 */
#include "network/match/match_dependency_storage.h"

#include "foundation/logging/module_logs.h"
#include "replication/core/sync_factory.h"

namespace Quarvel {

std::shared_ptr<MatchPresentationProcessor>
MatchDependencyStorage::CreateMatch(std::shared_ptr<IMatchMetaProvider> meta) {
    const StartData& data = meta->StartData();
    ConnectType type = data.IsLocal ? ConnectType::Local : ConnectType::Server;
    // A replay changes just the transport: with start data that isn't local, `type` stays Server
    // while packets come from the Replay connection. A missing transport throws here, before the
    // current match is touched.
    ITransportClientConnection& transport =
        *_connections.at(meta->Type() == ConnectType::Replay ? ConnectType::Replay : type);
    auto [init, isLocalProtocol] =
        _sharedSettings.GetInitData(meta->MatchmakingType(), meta->Type() == ConnectType::Server);

    auto match = std::make_shared<MatchPresentationProcessor>(
        _factory.CreatePresentation(meta->PlayerId(), isLocalProtocol, init.FixedTime, data),
        MatchPresentationProcessor::Line{type, transport, _pings, meta->PlayerId()}, _calls, _clientSettings);
    _unbinding = match->OnUnbind.Subscribe([this] { ClearMatch(); });
    // Set before the match, so whoever is told of the new match finds its own meta in CurrentMeta.
    _currentMeta = std::move(meta);
    _currentMatch.Set(match);
    return match;
}

void MatchDependencyStorage::ClearMatch() {
    _unbinding.reset();
    _currentMatch.Set(nullptr);
    _currentMeta = nullptr;
    ClientHandlerUtility::Info("MatchDependencyStorage ClearMatch", ClientLogType::Initialize);
}

void MatchDependencyStorage::Dispose() {
    auto match = _currentMatch.Get();
    if (!match) return;
    // This runs ClearMatch, which empties _currentMatch; the local pointer keeps the match alive
    // for the call below.
    match->OnUnbind();
    match->Dispose();
}

} // namespace Quarvel
