// How the rest of the client talks to the backend:
//
//     Protocol::SearchPlayersRequest request{query};
//     auto result = co_await network.SendAsync(request);
//     if (result.Error) ...
//     _events += network.AddEventHandler<Protocol::MatchDoneEvent>([](const auto& event) { ... });
//
// Requests go one at a time, and only while signed in. One that fails drops the connection, which comes back
// by itself.
#pragma once

#include "engine/tasks/semaphore.h"
#include "network/backend/tcp_network_state_machine.h"

namespace Quarvel {

class TcpNetworkProvider {
public:
    explicit TcpNetworkProvider(TcpNetworkStateMachine& stateMachine) : _stateMachine(stateMachine) {}

    const Engine::Observable<NetworkState>& CurrentState() const { return _stateMachine.CurrentState(); }
    /// Local play, from Init on: every request fails at the end of the frame, silently.
    bool IsDisabled() const { return _stateMachine.IsDisabled(); }

    /// Starts connecting, and waits as the next does.
    Engine::Task<MaybeError> Init();
    /// Until signed in, ten seconds at most.
    Engine::Task<MaybeError> WaitForConnection();

    template<class TRequest>
    Engine::Task<SendResult<typename TRequest::Response>> SendAsync(TRequest request) {
        using Response = typename TRequest::Response;
        Engine::Task<AnyResult> sending = Send(std::move(request), typeid(Response));
        co_return ResultAs<Response>(co_await sending);
    }
    /// What a handler throws is logged.
    template<class T>
    [[nodiscard]] Engine::Subscription AddEventHandler(std::function<void(const T&)> handler) {
        return Listen([handler = std::move(handler)](const Protocol::Message& message) {
            if (const T* event = std::any_cast<T>(&message)) handler(*event);
        });
    }

private:
    Engine::Task<AnyResult> Send(Protocol::Message request, const std::type_info& response);
    Engine::Subscription Listen(std::function<void(const Protocol::Message&)> handler);

    TcpNetworkStateMachine& _stateMachine;
    Engine::Semaphore _requestSemaphore;
};

/// Asks every two seconds whether the backend is still there, since a request that fails drops the
/// connection.
class PingController {
public:
    explicit PingController(TcpNetworkProvider& network);
    void Dispose() { _loop.Drop(); }

private:
    Engine::Task<> _loop;
};

} // namespace Quarvel
