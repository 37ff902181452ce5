// The tutorial, training and offline matches as the match service sees them.
#pragma once

#include "network/match/base_matchmaking_logic.h"

namespace Quarvel {

class TcpNetworkProvider;
class TrainingMatchmakingProvider;

// Start, Stop and most of the waits return tasks because the interface asks for them, and are done
// at once; WaitCreateMatch alone has something to wait for.
class LocalMatchmakingLogic final : public BaseMatchmakingLogic {
public:
    LocalMatchmakingLogic(const TcpNetworkProvider& network, TrainingMatchmakingProvider& server,
                          const ClientMatchSettings& settings, IMatchServiceListener& listener,
                          Meta::ClientMetaFacade& metaFacade);
    // Ends the subscriptions to the server, whose handlers point to this object. After it no match
    // is announced, and a pending WaitCreateMatch is no longer completed.
    void Dispose() { _disposables.Dispose(); }

    Engine::Task<bool> Start(Quarvel::MatchmakingType type) override;
    Engine::Task<bool> Stop() override;
    /// No match in this process outlives it.
    Engine::Task<bool> CheckCurrentMatch() override { co_return false; }
    bool IsLocalMatchmaking() const override { return true; }
    std::optional<std::string> TryGetReason() override { return std::nullopt; }

    ConnectType Type() const override { return ConnectType::Local; }
    Quarvel::MatchmakingType MatchmakingType() const override { return _matchmakingType; }
    Engine::Task<MatchAddress> WaitCreateMatch() override;
    std::shared_ptr<ResultContainer> GetResultContainer(const ResultData& data) override;
    Engine::Task<bool> WaitFinishMatch() override;
    Engine::Task<bool> WaitForceExitMatch() override;
    // An error is handled as a forced exit: the server quits and the listener hears of the end.
    Engine::Task<bool> WaitErrorMatch() override { return WaitForceExitMatch(); }

private:
    void OnReady(int playerId, const Quarvel::StartData& data);

    // Asked only whether the backend is disabled, which decides how a result is applied.
    const TcpNetworkProvider& _network;
    TrainingMatchmakingProvider& _server;
    Quarvel::MatchmakingType _matchmakingType = Quarvel::MatchmakingType::Tutorial;
    // Replaced by OnReady for each match; copies share one completion.
    Engine::Signal<MatchAddress> _waitCreateTask;
};

} // namespace Quarvel
