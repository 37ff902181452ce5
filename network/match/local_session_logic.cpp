/*
 * Starts and ends matches on the host in this process. Start has the listener end the match
 * before, sets what the new one needs and then starts the session. Clear gives the engine back its
 * longest time step.
 */
#include "network/match/local_session_logic.h"

namespace Quarvel {

void LocalSessionLogic::StartMatch(StartData data, int localPort, bool isLocalProtocol,
                                   CoreLogicInitData initData, bool waitDelay) {
    _start = Start(std::move(data), localPort, isLocalProtocol, initData, waitDelay);
}

Engine::Task<> LocalSessionLogic::Start(StartData data, int localPort, bool isLocalProtocol,
                                        CoreLogicInitData initData, bool waitDelay) {
    Engine::Signal<> free = _listener->TerminateSession();
    // Clearing the old match restores the engine's time step, so saving it any earlier would keep
    // that match's value as the initial one.
    co_await free.End();

    InitData = initData;
    InitData.IsEnableCheats = _settings.IsEnableCheats;
    IsLocalProtocol = isLocalProtocol;
    WaitDelay = waitDelay;
    double& maximumDeltaTime = Engine::MainLoop().Clock.MaximumDeltaTime;
    _initialMaximumDeltaTime = std::exchange(maximumDeltaTime, initData.MaxDeltaTime);
    _listener->StartSession(std::move(data), localPort);
}

void LocalSessionLogic::ForceFinishMatch() {
    // Dropped first, or a start still waiting for the old match to go would begin a new one after
    // all.
    _start.Drop();
    _listener->TerminateSession();
}

Engine::Task<> LocalSessionLogic::Clear() {
    // Emptied by the exchange, which also ends IsBusy; a second Clear changes nothing.
    if (auto initial = std::exchange(_initialMaximumDeltaTime, {}))
        Engine::MainLoop().Clock.MaximumDeltaTime = *initial;
    co_return;
}

} // namespace Quarvel
