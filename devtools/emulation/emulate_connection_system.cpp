/*
 * Answers backend requests inside the process. Send numbers a request and starts Deliver, which
 * waits out the network delay, has Answer look up the handler by the request's type, and passes
 * the result to the callback. Events that a handler sends meanwhile wait in _heldEvents and go out
 * behind the response; at other times SendEvent passes them to OnMessage at once. Connecting and
 * delivering run as tasks in _tasks, which Dispose clears along with the handlers.
 */
#include "devtools/emulation/emulate_connection_system.h"

#include <fmt/format.h>

#include "engine/tasks/operations.h"
#include "engine/time/frame_loop.h"
#include "foundation/logging/module_logs.h"
#include "network/backend/protocol/account_messages.h"

namespace Quarvel {

using namespace Protocol;

namespace {

void TraceMessage(fmt::format_string<std::string, int, std::string> form, int id, const Message& message) {
    // Left first, so that no message is turned into text while the trace is off.
    if (!LogHandler::IsEnable(Engine::EnumText(ClientLogType::TcpNetwork), LogPriority::Trace)) return;
    // No secret goes into a log.
    bool hasSecret = message.type() == typeid(AuthenticateAccountRequest) ||
                     message.type() == typeid(RegisterAccountResponse);
    ClientHandlerUtility::Trace(fmt::format(form, ShortName(message.type()), int(id),
                                            hasSecret ? "..." : HeaderMapping::Write(message)),
                                ClientLogType::TcpNetwork);
}

void TraceArrival(int id, const Message& message) {
    TraceMessage("TryParseResponseMessage: type = {0}, request id = {1}, message = {2}", id, message);
}

} // namespace

Engine::Signal<> AfterMilliseconds(int delay) {
    // The settings count in milliseconds and the loop in seconds, so 1500 becomes 1.5. Zero or
    // less still waits for a frame, so a request isn't answered from inside its own Send.
    return delay > 0 ? Engine::MainLoop().AfterRealTime(delay / 1000.0) : Engine::MainLoop().NextFrame();
}

Engine::Signal<MaybeError> EmulateConnectionSystem::Connect(DisconnectCallback disconnectCallback) {
    _disconnectCallback = std::move(disconnectCallback);
    return StartIn(_tasks, ConnectLater());
}

Engine::Task<MaybeError> EmulateConnectionSystem::ConnectLater() {
    co_await AfterMilliseconds(_settings.ConnectDelay);
    _isConnected = true;
    if (_settings.ErrorConnect) co_return ErrorHandler::Create("Emulate error connect");
    co_return std::nullopt;
}

void EmulateConnectionSystem::Disconnect(const MaybeError& error) {
    // Cleared before the callback, which therefore already sees IsConnected as false.
    _isConnected = false;
    if (_disconnectCallback) _disconnectCallback(error);
}

void EmulateConnectionSystem::Dispose() {
    _tasks.Clear();
    _messageHandlers.clear();
}

int EmulateConnectionSystem::Send(Message request, ResponseCallback callback) {
    int id = _requestId++;
    _tasks.Start(Deliver(id, std::move(request), std::move(callback)));
    return id;
}

Engine::Task<> EmulateConnectionSystem::Deliver(int id, Message request, ResponseCallback callback) {
    TraceMessage("CreateRequestMessage: type = {0}, requestId = {1}, message = {2}", id, request);
    co_await AfterMilliseconds(_settings.NetworkDelay);
    _heldEvents.emplace();
    AnyResult result = Answer(id, request);
    // Emptied before the callback runs: while _heldEvents has a value SendEvent stores instead of
    // sending, and what the callback sends must go straight out. Answer never suspends, so two
    // deliveries can't mix their events.
    std::vector<Message> events = *std::exchange(_heldEvents, {});
    callback(std::move(result));
    for (Message& event : events)
        SendEvent(std::move(event));
}

AnyResult EmulateConnectionSystem::Answer(int id, const Message& request) {
    auto handler = _messageHandlers.find(request.type());
    if (handler == _messageHandlers.end())
        return {.Error =
                    ErrorHandler::Create("No parse emulate request type = " + ShortName(request.type()))};
    try {
        // An exception becomes an error result, so the callback still runs, and events sent before
        // the throw still follow it.
        Message response = handler->second(request);
        TraceArrival(id, response);
        return {std::move(response)};
    } catch (const std::exception& failure) {
        ClientHandlerUtility::Error(failure);
        return {.Error = ErrorHandler::Create("Emulate error request type = " + ShortName(request.type()))};
    }
}

void EmulateConnectionSystem::SendEvent(Message event) {
    if (_heldEvents) return _heldEvents->push_back(std::move(event));
    TraceArrival(0, event);
    OnMessage(event);
}

} // namespace Quarvel
