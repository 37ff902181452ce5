// The one place where the client looks for a match and follows it: holds the state that the lobby shows,
// picks the way of finding one, and hands the found match to whoever opens it.
#pragma once

#include "engine/tasks/operations.h"
#include "network/backend/tcp_network_provider.h"
#include "network/match/matchmaking_logic.h"

namespace Quarvel {

class MatchService final : public IMatchServiceListener {
public:
    /// After the network's Init. The logics are added before the next frame.
    MatchService(TcpNetworkProvider& network, ITrainingMatchmaking& matchmaking, ISquadListener& squad);

    void AddMatchmakingLogic(ConnectType type, IMatchmakingLogic& logic) {
        _matchmakingLogics[type] = &logic;
    }
    IMatchmakingLogic& GetMatchmaking(ConnectType type) const { return *_matchmakingLogics.at(type); }

    /// A change shows later in the frame, or in the next; never inside the call that has caused it.
    const Engine::Observable<MatchmakingState>& State() const { return _state; }
    /// Signed in, or in no need of a backend.
    const Engine::Observable<bool>& ConnectionIsStable() const { return _connectionIsStable; }
    bool IsLocalMatchmaking() const { return CurrentLogic().IsLocalMatchmaking(); }
    /// What is looked for, or running, is a training match.
    bool IsPractice() const { return _started == MatchmakingType::Training; }
    /// Of the last finished match, until the next is found. May be null.
    const std::shared_ptr<const MatchResult>& LastMatchResult() const { return _lastMatchResult; }

    void StartMatchmaking();
    void StartTrainingMatch(int levelId);
    /// In a squad it takes the player's readiness back, unless the search is his own. Like the next two, it
    /// goes on without a waiter.
    Engine::Signal<bool> StopMatchmaking() { return StartIn(_tasks, Stop()); }
    Engine::Signal<bool> SetReady(bool ready) { return StartIn(_tasks, _squad.SetReady(ready)); }
    /// The search that he has begun alone ends: from now on he plays with others.
    void JoinSquad() { _tasks.Start(EndOwnSearch()); }
    Engine::Signal<IMatchMetaProvider*> StartTutorialMatch(int tutorialId);
    /// Ends with the match that is found. Throws when none is looked for or running.
    Engine::Signal<IMatchMetaProvider*> StartMatch() const { return _waitFoundTask.value(); }
    /// Has the lobby open the running match again.
    void StartReconnect() { _found = ShowFound(_waitTime); }
    Engine::Task<> CheckCurrentMatch();
    void Dispose();

    void MatchFound(float waitTime, IMatchMetaProvider& provider) override;
    void MatchmakingStopped() override { SetState(MatchmakingState::Idle); }
    void MatchFinished(std::shared_ptr<const MatchResult> result) override;
    void SetMatchmakingState(float waitTime, MatchmakingState state, IMatchMetaProvider* provider) override;

private:
    IMatchmakingLogic& CurrentLogic() const {
        return GetMatchmaking(_localConnect ? ConnectType::Local : ConnectType::Server);
    }
    IMatchmakingLogic& StartedLogic() const;
    Engine::Task<> Start(MatchmakingType type);
    Engine::Task<bool> Stop();
    Engine::Task<> EndOwnSearch();
    Engine::Task<> ShowFound(float waitTime);
    Engine::Task<> CheckInNextFrame();
    void SetState(MatchmakingState state);
    void Show(MatchmakingState state);

    ITrainingMatchmaking& _matchmaking;
    ISquadListener& _squad;
    const bool _localConnect;
    std::map<ConnectType, IMatchmakingLogic*> _matchmakingLogics;
    std::optional<MatchmakingType> _started; // by the player alone, until the state is Idle again

    MatchmakingState _latest = MatchmakingState::Idle; // which the shown state follows
    Engine::Property<MatchmakingState> _state;
    double _shownSince;
    Engine::Computed<bool> _connectionIsStable;
    std::optional<Engine::Signal<IMatchMetaProvider*>> _waitFoundTask;
    float _waitTime = 0;
    std::shared_ptr<const MatchResult> _lastMatchResult;

    std::shared_ptr<MatchService*> _alive = std::make_shared<MatchService*>(this); // for what is posted
    Engine::Subscription _connectionCheck;
    Engine::Task<> _found;
    Engine::TaskScope _tasks;
};

} // namespace Quarvel
