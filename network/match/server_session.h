// The host of matches (server_core_facade.h) and whoever asks it for them.
#pragma once

#include "engine/core/event.h"
#include "engine/tasks/task.h"
#include "foundation/contracts/core_logic_init_data.h"
#include "foundation/contracts/result_data.h"
#include "foundation/contracts/start_data.h"

namespace Quarvel {

/// The host.
class IServerSessionListener {
public:
    virtual ~IServerSessionListener() = default;
    /// Takes the session's values as they are now. The host must be free.
    virtual void StartSession(StartData data, int port) = 0;
    /// Ends a match without a result, or cuts the pause after its end short. The signal tells when the host
    /// is free for the next one.
    virtual Engine::Signal<> TerminateSession() = 0;
};

class IServerSessionLogic {
public:
    virtual ~IServerSessionLogic() = default;

    // Of the current match
    CoreLogicInitData InitData;
    bool IsLocalProtocol = false; // the simulation and the views share their objects, nothing is sent
    bool WaitDelay = true;        // give the players time after the result
    int Port = 0;                 // at which players connect, once the match is made

    virtual void SetListener(IServerSessionListener& listener) = 0;
    /// The match is made, players may connect.
    virtual void InitComplete() = 0;
    virtual void FinishMatch(const ResultData& result) = 0;
    /// The match couldn't be made; only Clear follows.
    virtual void FailMatch(const std::exception& reason) = 0;
    virtual Engine::Task<> Clear() = 0;
};

} // namespace Quarvel
