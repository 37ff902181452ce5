/*
 * Passes requests to the state machine one at a time, once the client is signed in. Send queues at
 * the semaphore, waits for the connection, sends, and drops the connection if an established one
 * failed the request. Pings take the same path, so a dead connection is noticed even when nothing
 * else is sent.
 */
#include "network/backend/tcp_network_provider.h"

#include "engine/core/log.h"
#include "engine/time/frame_loop.h"
#include "foundation/logging/module_logs.h"
#include "network/backend/protocol/account_messages.h"

namespace Quarvel {

using Engine::MainLoop;
using Engine::Task;

namespace {

// The interval starts after the previous answer, so pings never pile up. The result is ignored
// because Send has already dropped the connection if it failed.
Task<> Ping(TcpNetworkProvider& network) {
    constexpr double Interval = 2;
    for (Protocol::PingRequest ping;;) {
        co_await MainLoop().AfterRealTime(Interval);
        co_await network.SendAsync(ping);
    }
}

} // namespace

Task<MaybeError> TcpNetworkProvider::Init() {
    _stateMachine.Init();
    return WaitForConnection();
}

Task<MaybeError> TcpNetworkProvider::WaitForConnection() {
    // A disabled network counts as success at once, since it will never sign in.
    if (IsDisabled() || CurrentState().Peek() == NetworkState::Authed) co_return std::nullopt;
    Engine::Signal<> authed;
    // Lives until this coroutine ends, and holds its own copy of the signal.
    Engine::Subscription watch = CurrentState().Subscribe([authed](NetworkState state) {
        if (state == NetworkState::Authed) authed.Complete();
    });
    auto late = MainLoop().AfterRealTime(TcpNetworkStateMachine::ConnectionTimeout);
    co_await WhenAny(authed, late);
    // Asked before the timeout is reported, so signing in wins if both have happened.
    if (authed.Done()) co_return std::nullopt;
    co_return NetworkError("The operation has timed out.");
}

Task<AnyResult> TcpNetworkProvider::Send(Protocol::Message request, const std::type_info& response) {
    AnyResult result;
    if (IsDisabled()) {
        // Keeps the failure from reaching the caller before the end of the frame.
        co_await MainLoop().EndOfFrame();
        result.Error = ErrorHandler::Create("Emulate response type = " + Protocol::ShortName(response));
        co_return result;
    }
    // Taken before the request is moved away; the warning below still needs it.
    const std::type_info& type = request.type();
    // Held until the coroutine ends, the wait for the connection included. A queued request
    // therefore starts its own ten seconds only when its turn comes.
    Engine::Semaphore::Slot slot = co_await _requestSemaphore.Enter();
    result.Error = co_await WaitForConnection();
    const bool hadConnection = !result.Error;
    if (hadConnection) {
        Task<AnyResult> sending = _stateMachine.SendUnsafeAsync(std::move(request), response);
        result = co_await std::move(sending);
    }
    if (result.Error) {
        ClientHandlerUtility::Warning(
            fmt::format("Error during sending {0}: {1}", Protocol::ShortName(type), result.Error->Message),
            ClientLogType::TcpNetwork);
        if (hadConnection) _stateMachine.Disconnect(*result.Error); // else it could only harm the next one
    }
    co_return result;
}

Engine::Subscription TcpNetworkProvider::Listen(std::function<void(const Protocol::Message&)> handler) {
    // Without a connection system there is nothing to hear, and the subscription is empty.
    if (!_stateMachine.System()) return nullptr;
    return _stateMachine.System()->OnMessage.Subscribe(
        [handler = std::move(handler)](const Protocol::Message& message) {
            Engine::Log::Guard([&] { handler(message); });
        });
}

// The loop keeps a reference to the network, which must outlive it unless Dispose is called first.
PingController::PingController(TcpNetworkProvider& network) : _loop(Ping(network)) {}

} // namespace Quarvel
