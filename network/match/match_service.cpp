/*
 * Leads the player from the wish to play to a match and back to Idle, over either the backend's
 * matchmaking or the one in this process. _latest holds the state as of now and decides what is
 * allowed; _state follows through the main loop's queue and is what observers see. _started
 * remembers the kind of match this player has asked for, and so which logic must be stopped or
 * checked. Whoever waits for a match waits on _waitFoundTask, which is completed with the match's
 * meta provider.
 */
#include "network/match/match_service.h"

#include <fmt/format.h>

#include "engine/time/frame_loop.h"
#include "foundation/analytics/analytic_event.h"
#include "foundation/logging/module_logs.h"

namespace Quarvel {

using Engine::EnumText;
using Engine::MainLoop;
using Engine::Task;
using enum MatchmakingState;

namespace {

void ReportError(std::string text) {
    ClientHandlerUtility::Error(std::move(text), ClientLogType::MatchService);
}

} // namespace

MatchService::MatchService(TcpNetworkProvider& network, ITrainingMatchmaking& matchmaking,
                           ISquadListener& squad)
    : _matchmaking(matchmaking), _squad(squad), _localConnect(network.IsDisabled()),
      _shownSince(MainLoop().Clock.RealTime), _connectionIsStable([this, &network] {
          return _localConnect || network.CurrentState().Get() == NetworkState::Authed;
      }) {
    _connectionCheck = _connectionIsStable.Subscribe([this](bool isStable) {
        if (isStable) _tasks.Start(CheckInNextFrame());
    });
}

void MatchService::Dispose() {
    // Goes first: a Show that is still queued finds the weak pointer empty and does nothing.
    _alive.reset();
    _connectionCheck.reset();
    _found.Drop();
    _tasks.Clear();
}

// Once something has been started, its type picks the logic, whatever CurrentLogic would say by
// then. Training and Tutorial both go to the Local one.
IMatchmakingLogic& MatchService::StartedLogic() const {
    if (!_started) return CurrentLogic();
    return GetMatchmaking(*_started == MatchmakingType::Server ? ConnectType::Server : ConnectType::Local);
}

void MatchService::StartMatchmaking() {
    _tasks.Start(Start(IsLocalMatchmaking() ? MatchmakingType::Tutorial : MatchmakingType::Server));
}

void MatchService::StartTrainingMatch(int levelId) {
    // When a match or search is already under way, Start below refuses, and its level must not be
    // changed.
    if (_latest == Idle) {
        _matchmaking.SetLevel(levelId);
        if (_squad.IsSquad()) SetReady(false); // or his squad finds a match that he can't enter
    }
    _tasks.Start(Start(MatchmakingType::Training));
}

Task<> MatchService::Start(MatchmakingType type) {
    // _latest has moved on but the shown state hasn't, so the other start came just before this
    // one and no error is reported.
    if (_latest != Idle && _state.Peek() == Idle) co_return; // two keys at once: the first has it
    if (_latest != Idle)
        co_return ReportError(
            fmt::format("Error state from start matchmaking current state ={0}", EnumText(_latest)));
    SetState(Starting);
    _started = type;
    _waitFoundTask.emplace(); // before the logic, which may have a match at once
    bool hasStarted = co_await StartedLogic().Start(type);
    if (hasStarted) {
        // The logic may have found a match during the wait; Searching must not overwrite its
        // Found.
        if (_latest == Starting || _latest == Idle) SetState(Searching);
    } else {
        ReportError("Error start matchmaking");
        SetState(Idle);
    }
}

Engine::Signal<IMatchMetaProvider*> MatchService::StartTutorialMatch(int tutorialId) {
    _matchmaking.SetTutorial(tutorialId);
    // Set before StartedLogic is asked, which picks the local logic by it. The signal is made
    // before the start too, because the match may be found at once.
    _started = MatchmakingType::Tutorial;
    auto found = _waitFoundTask.emplace();
    StartIn(_tasks, StartedLogic().Start(MatchmakingType::Tutorial));
    return found;
}

Task<bool> MatchService::Stop() {
    // The squad's search isn't this player's to stop; he can only take back that he is ready.
    if (_squad.IsSquad() && !_started) co_return co_await _squad.SetReady(false);
    if (_latest != Searching) {
        ReportError(fmt::format("Can't stop matchmaking in state {0}", EnumText(_latest)));
        co_return true;
    }
    SetState(Stopping);
    bool hasStopped = co_await StartedLogic().Stop();
    // For example Searching, Stopping, then Found during the wait: the logic answers false, and
    // Found stays as it is.
    if (!hasStopped && _latest != Stopping) co_return false; // a match was found meanwhile
    SetState(hasStopped ? Idle : Searching);
    if (!hasStopped) ReportError("Error during stop matchmaking");
    co_return hasStopped;
}

Task<> MatchService::EndOwnSearch() {
    // Stop accepts only Searching, so a start that is still under way is waited out first.
    while (_started && _latest == Starting)
        co_await MainLoop().NextFrame();
    if (_started && _latest == Searching) co_await Stop();
}

Task<> MatchService::CheckInNextFrame() {
    co_await MainLoop().NextFrame();
    co_await CheckCurrentMatch();
}

Task<> MatchService::CheckCurrentMatch() {
    // The backend knows nothing of a match in this process, and would call it over.
    if (StartedLogic().IsLocalMatchmaking()) co_return;
    co_await CurrentLogic().CheckCurrentMatch();
}

void MatchService::MatchFound(float waitTime, IMatchMetaProvider& provider) {
    _lastMatchResult.reset();
    // A signal that is already completed belongs to an earlier match, so this one gets a new one.
    // An open one is kept, since somebody may be waiting on it.
    if (!_waitFoundTask || _waitFoundTask->Done()) _waitFoundTask.emplace();
    // Held locally, so that this match's signal is still at hand if _waitFoundTask is reset before
    // the last line.
    auto found = *_waitFoundTask;
    _found = ShowFound(waitTime);
    found.Complete(&provider);
}

Task<> MatchService::ShowFound(float waitTime) {
    SetState(Found);
    co_await MainLoop().After(waitTime);
    // The match may have ended during the wait. With a waitTime of 5 and a finish after 2 seconds,
    // the state is Idle by now and must not become Active.
    if (_latest == Found) SetState(Active);
}

void MatchService::SetMatchmakingState(float waitTime, MatchmakingState state, IMatchMetaProvider* provider) {
    _waitTime = waitTime;
    const bool isHere = _started && *_started != MatchmakingType::Server;
    if (state == Idle && (isHere || _latest == Starting)) return; // the answer to a check from before
    // One that was begun before a restart is his own, unless it is his squad's.
    if (state == Searching && !_started && !_squad.IsSquad()) _started = MatchmakingType::Server;
    SetState(state);
    // A search or match from before a restart didn't pass through Start, so there may be no signal
    // yet for those who wait.
    if (state != Idle && !_waitFoundTask) _waitFoundTask.emplace();
    if (state == Active) Engine::Signal(*_waitFoundTask).Complete(provider);
}

void MatchService::MatchFinished(std::shared_ptr<const MatchResult> result) {
    _lastMatchResult = std::move(result);
    if (_latest == Starting) return; // the backend had its result late, and the player goes on
    SetState(Idle);
    // The next match must not find this one's completed signal.
    _waitFoundTask.reset();
}

// _latest changes at once, while observers are told later from the queue. Each queued call carries
// its own state, so Starting and Searching set in one go are both shown, in that order.
void MatchService::SetState(MatchmakingState state) {
    ClientHandlerUtility::Trace(fmt::format("Match service state = {0}", EnumText(state)),
                                ClientLogType::MatchService);
    _latest = state;
    if (state == Idle) _started.reset();
    MainLoop().Post([alive = std::weak_ptr(_alive), state] {
        if (auto self = alive.lock()) (*self)->Show(state);
    });
}

void MatchService::Show(MatchmakingState state) {
    if (state == _state.Peek()) return;
    double now = MainLoop().Clock.RealTime;
    AnalyticEvent event(AnalyticEventType::MatchmakingStatus);
    // The event is filled before _state changes, because From is read from it. Searching shown at
    // 40 and Found at 52 gives a duration of 12.
    event.AddParam(AnalyticDynamicParamObject::To, state)
        .AddParam(AnalyticDynamicParamObject::From, _state.Peek())
        .AddParam(AnalyticDynamicParamFloat::Duration,
                  static_cast<float>(now - std::exchange(_shownSince, now)));
    if (auto reason = CurrentLogic().TryGetReason())
        event.AddParam(AnalyticDynamicParamObject::Reason, *reason);
    _state.Set(state);
    AnalyticHandler::Send(event);
}

} // namespace Quarvel
