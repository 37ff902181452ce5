// Keeps the client connected and signed in: connects, registers or authenticates, and after any error waits,
// longer each time, and begins again. It never gives up.
#pragma once

#include <deque>

#include "engine/reactive/property.h"
#include "network/backend/connection_system.h"

namespace Quarvel {

class AuthStorage;

enum class NetworkState {
    EnabledInitial,
    Connecting,
    Connected,
    Registering, // this and the next two are kinds of Connected
    Authing,
    Authed,
    Disconnected,
    DisabledInitial,
    Disabled
};
ENUM_NAMES(NetworkState, EnabledInitial, Connecting, Connected, Registering, Authing, Authed, Disconnected,
           DisabledInitial, Disabled);

/// Throws when the response is of another type.
template<class TResponse>
SendResult<TResponse> ResultAs(AnyResult result) {
    if (!result.Response) return {.Error = std::move(result.Error)};
    return {std::any_cast<TResponse>(std::move(*result.Response))};
}

class TcpNetworkStateMachine {
public:
    static constexpr double ConnectionTimeout = 10, RequestTimeout = 10; // seconds of real time

    /// Without a connection it is the machine of local play, which does nothing.
    TcpNetworkStateMachine(ITcpConnectionSystem* system, AuthStorage& auth);
    ~TcpNetworkStateMachine() { Dispose(); }

    /// That of local play stays at DisabledInitial.
    const Engine::Observable<NetworkState>& CurrentState() const { return _currentState; }
    bool IsDisabled() const { return _state == NetworkState::Disabled; }
    ITcpConnectionSystem* System() const { return _system; }

    void Init() { Fire(Trigger::Init); }
    /// Whatever the state, and whatever else is on its way. A response of another type counts as an error.
    Engine::Task<AnyResult> SendUnsafeAsync(Protocol::Message request, const std::type_info& response);
    void Disconnect(const IError& error);
    void Dispose();

private:
    enum class Trigger {
        Init,
        ConnectingStarted,
        ConnectingSucceeded,
        RegistrationStarted,
        RegistrationSucceeded,
        AuthenticationStarted,
        AuthenticationSucceeded,
        ConnectionError
    };
    friend ENUM_NAMES(Trigger, Init, ConnectingStarted, ConnectingSucceeded, RegistrationStarted,
                      RegistrationSucceeded, AuthenticationStarted, AuthenticationSucceeded, ConnectionError);

    static constexpr double FirstReconnectDelay = 0.5, MaxReconnectDelay = 5;

    /// Triggers wait in line until the entry action before them has ended.
    void Fire(Trigger trigger, MaybeError error = {});
    Engine::Task<> Process();
    std::optional<NetworkState> Destination(Trigger trigger) const;
    void MoveTo(NetworkState destination, const std::string& reason);

    // The entry actions
    Engine::Task<> Enter();
    Engine::Task<> Connect();
    Engine::Task<> RegisterAccount();
    Engine::Task<> AuthenticateAccount();
    Engine::Task<> Reconnect();

    ITcpConnectionSystem* _system;
    AuthStorage& _auth;
    NetworkState _state;
    Engine::Property<NetworkState> _currentState;
    double _enteredAt;
    double _reconnectDelay = FirstReconnectDelay;
    std::deque<std::pair<Trigger, MaybeError>> _triggers;
    bool _isProcessing = false;
    /// Until Dispose; the connection keeps its callback longer.
    std::shared_ptr<TcpNetworkStateMachine*> _alive;
    Engine::Subscription _keeping; ///< of what the backend tells
    Engine::TaskScope _work;
};

} // namespace Quarvel
