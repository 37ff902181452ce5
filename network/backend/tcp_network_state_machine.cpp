/*
 * Takes the connection from the first attempt to being signed in, and back there after a loss.
 * Fire queues triggers and Process handles them one by one: it looks up the destination, moves
 * there and waits for that state's action, which usually fires the next trigger. Failures go
 * through Disconnect, whose callback from the connection system fires ConnectionError. That leads
 * to Disconnected, where a growing delay comes before the next attempt.
 */
#include "network/backend/tcp_network_state_machine.h"

#include "engine/core/log.h"
#include "engine/time/frame_loop.h"
#include "foundation/analytics/analytic_event.h"
#include "foundation/logging/module_logs.h"
#include "network/backend/auth_storage.h"
#include "network/backend/protocol/match_messages.h"

namespace Quarvel {

using Engine::EnumText;
using Engine::MainLoop;
using Engine::Task;

// A null system means local play, and the machine starts in DisabledInitial. _alive holds a
// pointer to the machine, so callbacks with a weak reference can tell whether it is still in use.
TcpNetworkStateMachine::TcpNetworkStateMachine(ITcpConnectionSystem* system, AuthStorage& auth)
    : _system(system), _auth(auth),
      _state(system ? NetworkState::EnabledInitial : NetworkState::DisabledInitial), _currentState(_state),
      _enteredAt(MainLoop().Clock.RealTime), _alive(std::make_shared<TcpNetworkStateMachine*>(this)) {
    if (!system) return;
    // From the first moment on: the meta game that will hear of it may not be made yet.
    _keeping = system->OnMessage.Subscribe([&auth](const Protocol::Message& message) {
        // Captures the storage and not the machine, as it needs nothing else.
        if (auto* added = std::any_cast<Protocol::RemoteCommandsAddedEvent>(&message))
            auth.AddRemoteCommands(added->RemoteCommands);
        if (auto* done = std::any_cast<Protocol::MatchDoneEvent>(&message))
            auth.SetMatchResult(done->MatchResultJson);
    });
}

void TcpNetworkStateMachine::Dispose() {
    // Emptying _alive first makes a second call do nothing, and keeps the disconnect callback
    // below from firing a trigger.
    if (!std::exchange(_alive, nullptr)) return;
    _work.Clear();
    if (_system) _system->Disconnect({});
}

// Changes no state itself. The state follows when the callback given in Connect fires
// ConnectionError.
void TcpNetworkStateMachine::Disconnect(const IError& error) {
    if (_system && _alive) _system->Disconnect(error);
}

void TcpNetworkStateMachine::Fire(Trigger trigger, MaybeError error) {
    if (!_alive) return;
    _triggers.emplace_back(trigger, std::move(error));
    // At most one Process runs. A trigger fired from within a state's action just joins the queue
    // and is handled after that action has ended.
    if (!std::exchange(_isProcessing, true)) _work.Start(Process());
}

Task<> TcpNetworkStateMachine::Process() {
    while (_alive && !_triggers.empty()) {
        // Moved out before the pop, which destroys the element.
        auto [trigger, error] = std::move(_triggers.front());
        _triggers.pop_front();
        std::optional<NetworkState> destination = Destination(trigger);
        // A trigger the current state has no use for is dropped with a warning, and the state
        // stays.
        if (!destination) {
            PluginHandlerUtility::Warning(
                _system
                    ? fmt::format("Unhandled trigger {0} in state {1}", EnumText(trigger), EnumText(_state))
                    : fmt::format("Ignore all connection triggers in local game. Raised trigger: {0}",
                                  EnumText(trigger)));
            continue;
        }
        MoveTo(*destination, fmt::format("{0}({1})", EnumText(trigger), error ? error->ToString() : ""));
        Task<> entry = Enter();
        try {
            // Further triggers wait meanwhile. If the connection is lost during Authing,
            // ConnectionError is queued, but it is handled only once AuthenticateAccount has
            // finished with its failed request.
            co_await entry;
        } catch (const std::exception& failure) {
            Disconnect(NetworkError(failure.what())); // or it would stay in this state for ever
        }
    }
    // Nothing is awaited between finding the queue empty and this line, so no trigger can slip in
    // and be left unhandled.
    _isProcessing = false;
}

// Gives none when no row fits. In Authed, ConnectionError has no row of its own, but Authed
// belongs to Connected, whose row leads to Disconnected.
std::optional<NetworkState> TcpNetworkStateMachine::Destination(Trigger trigger) const {
    using enum NetworkState;
    struct Transition {
        NetworkState Source;
        Trigger By;
        NetworkState Destination;
    };
    static constexpr Transition Transitions[]{
        {DisabledInitial, Trigger::Init, Disabled},
        {EnabledInitial, Trigger::Init, Connecting},
        {Connecting, Trigger::ConnectingSucceeded, Connected},
        {Connecting, Trigger::ConnectionError, Disconnected},
        {Connected, Trigger::RegistrationStarted, Registering},
        {Connected, Trigger::AuthenticationStarted, Authing},
        {Connected, Trigger::ConnectionError, Disconnected},
        {Registering, Trigger::RegistrationSucceeded, Authed},
        {Authing, Trigger::AuthenticationSucceeded, Authed},
        {Disconnected, Trigger::ConnectionError, Disconnected},
        {Disconnected, Trigger::ConnectingStarted, Connecting},
    };
    // Registering, Authing and Authed share the transitions of Connected, so the loss of the
    // connection needs one row for all of them.
    NetworkState family = _state == Registering || _state == Authing || _state == Authed ? Connected : _state;
    for (const Transition& transition : Transitions)
        if (transition.By == trigger && (transition.Source == _state || transition.Source == family))
            return transition.Destination;
    return std::nullopt;
}

void TcpNetworkStateMachine::MoveTo(NetworkState destination, const std::string& reason) {
    NetworkState source = std::exchange(_state, destination);
    // In local play only _state changes; observers, analytics and the log are not told.
    if (!_system) return;
    double now = MainLoop().Clock.RealTime;
    AnalyticEvent event(AnalyticEventType::MetaStatus);
    event.AddParam(AnalyticDynamicParamObject::From, source)
        .AddParam(AnalyticDynamicParamObject::To, destination)
        .AddParam(AnalyticDynamicParamObject::Reason, reason)
        .AddParam(AnalyticDynamicParamFloat::Duration,
                  static_cast<float>(now - std::exchange(_enteredAt, now)));
    // No observer's failure may stop the machine.
    Engine::Log::Guard([&] { _currentState.Set(destination); });
    Engine::Log::Guard([&] { AnalyticHandler::Send(event); });
    ClientHandlerUtility::Info(fmt::format("Network state changed from {0} to {1} by {2}", EnumText(source),
                                           EnumText(destination), reason),
                               ClientLogType::TcpNetwork);
}

// Runs what the new state calls for. Connected has no work of its own and only chooses between
// signing in and registering, by whether there is auth data. States without an action leave the
// task empty, and it isn't awaited.
Task<> TcpNetworkStateMachine::Enter() {
    Task<> action;
    switch (_state) {
    case NetworkState::Connecting:
        action = Connect();
        break;
    case NetworkState::Connected:
        Fire(_auth.HasAuthData() ? Trigger::AuthenticationStarted : Trigger::RegistrationStarted);
        break;
    case NetworkState::Registering:
        action = RegisterAccount();
        break;
    case NetworkState::Authing:
        action = AuthenticateAccount();
        break;
    case NetworkState::Disconnected:
        action = Reconnect();
        break;
    default:
        break;
    }
    if (action) co_await action;
}

Task<> TcpNetworkStateMachine::Connect() {
    if (!_system->IsConnected()) {
        // The system keeps this callback beyond the attempt, so it holds the machine weakly. It
        // fires for each disconnect, including one without an error, which is just not logged.
        auto attempt = _system->Connect([alive = std::weak_ptr(_alive)](const MaybeError& error) {
            auto self = alive.lock();
            if (!self) return;
            if (error) ClientHandlerUtility::Error(*error, ClientLogType::TcpNetwork);
            (*self)->Fire(Trigger::ConnectionError, error);
        });
        auto late = MainLoop().AfterRealTime(ConnectionTimeout);
        co_await WhenAny(attempt, late);
        // Assumed until the attempt turns out to be done; then its own result replaces it, which
        // is empty on success.
        MaybeError error = NetworkError("Connection timedout");
        if (attempt.Done()) error = co_await attempt;
        // Also cancels an attempt that is still open. No trigger is fired here, because the
        // callback above does that.
        if (error) co_return Disconnect(*error);
    }
    // Reset only once connected, so failed attempts in a row wait longer and longer.
    _reconnectDelay = FirstReconnectDelay;
    Fire(Trigger::ConnectingSucceeded);
}

// With a token it logs in by social id, otherwise it asks for a new account. Either way the answer
// supplies the register data and leads straight to Authed, without passing through Authing.
Task<> TcpNetworkStateMachine::RegisterAccount() {
    using namespace Protocol;
    bool isSocial = _auth.HasToken();
    Task<AnyResult> sending =
        isSocial ? SendUnsafeAsync(_auth.CreateLoginForSocial(), typeid(LoginBySocialIdResponse))
                 : SendUnsafeAsync(RegisterAccountRequest(), typeid(RegisterAccountResponse));
    AnyResult result = co_await sending;
    if (result.Error) co_return Disconnect(*result.Error);
    // The casts can't meet another type, since SendUnsafeAsync has turned such an answer into an
    // error.
    if (isSocial)
        _auth.SetRegisterData(std::any_cast<LoginBySocialIdResponse&>(*result.Response));
    else
        _auth.SetRegisterData(std::any_cast<RegisterAccountResponse&>(*result.Response));
    Fire(Trigger::RegistrationSucceeded);
}

Task<> TcpNetworkStateMachine::AuthenticateAccount() {
    using Response = Protocol::AuthenticateAccountResponse;
    Task<AnyResult> sending = SendUnsafeAsync(_auth.CreateAuth(), typeid(Response));
    SendResult<Response> result = ResultAs<Response>(co_await sending);
    if (result.Error) co_return Disconnect(*result.Error);
    // An answer that refuses is not the same as no answer: only the refusal is reported to _auth,
    // and before the disconnect, so the next connection chooses its way with that known.
    if (!result.Response->Success) {
        _auth.RefuseAuth();
        co_return Disconnect(NetworkError("Authentication failed"));
    }
    // Stored before the trigger, so whoever observes Authed finds the data in place.
    _auth.SetAuthData(*result.Response);
    Fire(Trigger::AuthenticationSucceeded);
}

Task<> TcpNetworkStateMachine::Reconnect() {
    co_await MainLoop().AfterRealTime(_reconnectDelay);
    // Starting from a delay d, the waits are d, 2d, 4d and so on up to the maximum. If a second
    // ConnectionError is already queued after the first wait, nothing is fired here; that error
    // enters Disconnected again and waits 2d before connecting.
    _reconnectDelay = std::min(2 * _reconnectDelay, MaxReconnectDelay);
    // An error that has come meanwhile starts a wait of its own, which connects.
    if (!std::ranges::count(_triggers, Trigger::ConnectionError, [](auto& waiting) { return waiting.first; }))
        Fire(Trigger::ConnectingStarted);
}

// Asks only for a connection and not for being signed in, since registering and authenticating go
// through here themselves. Standard exceptions become the result's Error, so callers check that
// and needn't catch them.
Task<AnyResult> TcpNetworkStateMachine::SendUnsafeAsync(Protocol::Message request,
                                                        const std::type_info& response) {
    AnyResult result;
    try {
        if (!_system || !_system->IsConnected()) throw std::runtime_error("Connection is lost");
        Engine::Signal<AnyResult> answer; // the connection may keep it long after the time is up
        // The callback may run before Send returns; the signal keeps the answer until it is
        // awaited below.
        int id =
            _system->Send(std::move(request), [answer](AnyResult got) { answer.Complete(std::move(got)); });
        auto late = MainLoop().AfterRealTime(RequestTimeout);
        co_await WhenAny(answer, late);
        if (answer.Done()) result = co_await answer;
        // True when the time ran out, and also for an answer that holds neither a response nor an
        // error.
        if (!result.Response && !result.Error)
            throw std::runtime_error(fmt::format("Request {0} timedout", id));
        // Checked here so that callers can cast the response to the type they asked for.
        if (result.Response && result.Response->type() != response)
            throw std::runtime_error(fmt::format("Request {0} was answered with a {1}", id,
                                                 Protocol::ShortName(result.Response->type())));
    } catch (const std::exception& error) {
        // A response of the wrong type must not remain beside the error.
        result.Response.reset();
        result.Error = NetworkError(error.what());
    }
    co_return result;
}

} // namespace Quarvel
