/*
 * Gives the match service matches from the local server. Start asks for one; the server's OnReady
 * then stores the start data and announces the match, and its OnStart or OnError completes the
 * signal that WaitCreateMatch waits on. At the end GetResultContainer applies the result and
 * WaitFinishMatch hands the stored outcome to the listener, so they belong in that order.
 */
#include "network/match/local_matchmaking_logic.h"

#include "foundation/logging/module_logs.h"
#include "meta/logic/client_meta_facade.h"
#include "network/backend/tcp_network_provider.h"
#include "network/match/training_matchmaking_provider.h"

namespace Quarvel {

using Engine::Task;

LocalMatchmakingLogic::LocalMatchmakingLogic(const TcpNetworkProvider& network,
                                             TrainingMatchmakingProvider& server,
                                             const ClientMatchSettings& settings,
                                             IMatchServiceListener& listener,
                                             Meta::ClientMetaFacade& metaFacade)
    : BaseMatchmakingLogic(settings, listener, metaFacade), _network(network), _server(server) {
    _disposables += server.OnReady.Subscribe(
        [this](int playerId, const Quarvel::StartData& data) { OnReady(playerId, data); });
    _disposables += server.OnStart.Subscribe([this](const MatchAddress& address) {
        ClientHandlerUtility::Info("OnStart local server id", ClientLogType::LocalMetaServer);
        // Completed through a copy, so the signal outlives a waiter's reaction that replaces the
        // member.
        Engine::Signal(_waitCreateTask).Complete(address);
    });
    _disposables += server.OnError.Subscribe([this](const IError& error) {
        ClientHandlerUtility::Info("OnError local server", ClientLogType::LocalMetaServer);
        ClientHandlerUtility::Error(error, ClientLogType::MatchService);
        // Completed without an address, so that a waiter isn't left hanging when the match can't
        // be made.
        Engine::Signal(_waitCreateTask).Complete();
    });
}

// True means only that the request was passed on; OnReady announces the match.
Task<bool> LocalMatchmakingLogic::Start(Quarvel::MatchmakingType type) {
    _matchmakingType = type;
    _server.SendMatch(type);
    co_return true;
}

Task<bool> LocalMatchmakingLogic::Stop() {
    _server.Stop();
    co_return true;
}

void LocalMatchmakingLogic::OnReady(int playerId, const Quarvel::StartData& data) {
    ClientHandlerUtility::Info(
        fmt::format("OnReady local server id = {0} data = [{1}]", playerId, Meta::Compact(data)),
        ClientLogType::LocalMetaServer);
    _startData = data;
    _playerId = playerId;
    _lastMatchResult.reset();
    // The new signal has to be in place before MatchFound, whose listener may wait for the match
    // at once.
    _waitCreateTask = {};
    _listener.MatchFound(_settings.StartLocalMatchTime, *this);
    _metaFacade.StartMatch(data);
}

Task<MatchAddress> LocalMatchmakingLogic::WaitCreateMatch() {
    // The copy stays with this match even if OnReady puts another signal in the member during the
    // wait.
    Engine::Signal<MatchAddress> created = _waitCreateTask;
    co_return co_await created;
}

// Without any backend nobody could tell it from a match that counts.
std::shared_ptr<ResultContainer> LocalMatchmakingLogic::GetResultContainer(const ResultData& data) {
    auto container = Contain(data, _network.IsDisabled() ? _metaFacade.ApplyNetworkMatchResult(data, false)
                                                         : _metaFacade.ApplyLocalMatchResult(data));
    // Null when the meta game gives no outcome. Contain has then cleared the last one too, so
    // WaitFinishMatch reports null.
    return container->MatchResult ? container : nullptr;
}

Task<bool> LocalMatchmakingLogic::WaitFinishMatch() {
    _listener.MatchFinished(_lastMatchResult);
    co_return true;
}

Task<bool> LocalMatchmakingLogic::WaitForceExitMatch() {
    // A forced exit ends in the same MatchFinished as a normal one, with a null outcome unless a
    // result was applied before.
    _server.ForceQuit();
    return WaitFinishMatch();
}

} // namespace Quarvel
