// Finds a match through the backend and follows it until the backend has its result. While it is played, no
// commands are sent.
#pragma once

#include "network/backend/protocol/match_messages.h"
#include "network/backend/tcp_network_provider.h"
#include "network/match/base_matchmaking_logic.h"

namespace Quarvel {

class NetworkMatchmakingLogic final : public BaseMatchmakingLogic {
public:
    /// The facade has its sender before the first match.
    NetworkMatchmakingLogic(TcpNetworkProvider& network, const ClientMatchSettings& settings,
                            IMatchServiceListener& listener, Meta::ClientMetaFacade& metaFacade,
                            const AuthStorage& auth);
    void Dispose();

    Engine::Task<bool> Start(Quarvel::MatchmakingType type) override;
    Engine::Task<bool> Stop() override;
    Engine::Task<bool> CheckCurrentMatch() override;
    /// The design may have the player's next match played in this process.
    bool IsLocalMatchmaking() const override;
    std::optional<std::string> TryGetReason() override;

    ConnectType Type() const override { return ConnectType::Server; }
    Quarvel::MatchmakingType MatchmakingType() const override { return Quarvel::MatchmakingType::Server; }
    Engine::Task<MatchAddress> WaitCreateMatch() override;
    std::shared_ptr<ResultContainer> GetResultContainer(const ResultData& data) override;
    Engine::Task<bool> WaitFinishMatch() override;
    Engine::Task<bool> WaitForceExitMatch() override;
    Engine::Task<bool> WaitErrorMatch() override;

private:
    void OnMatchmakingStarted(int maxTime);
    void OnMatchmakingCanceled();
    void OnMatchmakingCreate(const Protocol::PotentialMatchCreated& match);
    void OnMatchmakingReady(const Protocol::MatchReady& match);
    void OnMatchDone(const Protocol::MatchDoneEvent& event);
    void OnEarlierMatchDone(const ResultData& result);
    void OnSignedIn(const std::string& resultJson);

    void StartSearch(int maxTime);
    Engine::Task<> CountDown(float seconds);
    void EndWithError();
    /// False when this client can't play the match. That ends the search, and the player is told.
    bool ReadStartData(const std::string& json);
    void CheckIsPlayable() const;
    bool IsApplied(const std::string& matchId) const;
    /// Whether the backend knows a search or a match. None when it hasn't answered.
    Engine::Task<std::optional<bool>> AskForMatch();
    /// The one that somebody may be waiting for already, or a new one.
    Engine::Signal<MatchAddress> PendingCreation();
    void ShowNoMatch();
    Engine::Task<bool> Settle();
    Engine::Task<bool> SettleLastRun();
    bool IsSettling() const;
    void ClearMatch();
    bool IsSignedIn() const;
    void Fail(ErrorReason reason, std::string text);

    TcpNetworkProvider& _network;
    const AuthStorage& _auth;
    std::optional<Engine::Signal<MatchAddress>> _waitCreateTask;
    bool _isMatch = false;                  // from its creation until the backend has its result
    std::optional<ResultData> _knownResult; // of that match, from the backend
    ErrorReason _reason = ErrorReason::Unknown;
    Engine::Task<> _countdown;    // of the search, then of the match's creation
    Engine::Task<bool> _settling; // after the match, until the backend has its result
};

} // namespace Quarvel
