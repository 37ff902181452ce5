/*
 * Keeps one socket at a time and matches responses to requests by id. Arriving bytes are joined to
 * the unfinished frame in _last, cut into frames and dispatched, first to the request that waits
 * and then to the listeners of OnMessage. Failures of an open socket end in Disconnect, which
 * tells the disconnect callback and then fails the requests still waiting. The callbacks may call
 * back into this class, so state is taken out of the members before they run.
 */
#include "network/backend/tcp_connection_system.h"

#include <fmt/format.h>

#include "foundation/logging/module_logs.h"
#include "network/backend/protocol/tcp_message_parser.h"

namespace Quarvel {

using Engine::Tcp::Failure;
namespace Parser = Protocol::TcpMessageParser;

namespace {

void TraceSocket(std::string_view line) {
    SharedHandlerUtility::Trace(line, SharedLogType::SystemNetwork);
}

IError ConnectError(std::string message) {
    return {.Message = std::move(message), .Text = [](const IError& error) {
                return "TcpConnectionSystem Error: " + error.Message + "\n" + error.StackTrace;
            }};
}

} // namespace

Engine::Signal<MaybeError> TcpConnectionSystem::Connect(DisconnectCallback disconnectCallback) {
    // Replaced even if a connection or an attempt already exists, so the latest caller is the one
    // who hears of its end.
    _disconnectCallback = std::move(disconnectCallback);
    if (IsConnected()) return Engine::Signal<MaybeError>::Completed();
    if (_attempt) return *_attempt;
    // A copy to return, because the handlers empty _attempt when it completes.
    Engine::Signal<MaybeError> attempt = _attempt.emplace();
    // The rest of a frame from an earlier connection would garble the first frame of this one.
    _last = {};
    TraceSocket("Start Connect");
    auto connected = [this] {
        TraceSocket("OnConnectCallback");
        TraceSocket("StartReceive");
        std::exchange(_attempt, {})->Complete();
    };
    _socket = std::make_shared<Engine::Tcp::Connection>(
        _address, _port,
        Engine::Tcp::Handlers{
            connected, [this](auto bytes) { OnReceive(bytes); }, [] { TraceSocket("OnSendCallback"); },
            [this](Failure failure, const std::string& reason) { OnFailure(failure, reason); }});
    return attempt;
}

void TcpConnectionSystem::OnFailure(Failure failure, const std::string& reason) {
    _socket.reset();
    // The attempt is taken out before Disconnect runs, which would otherwise find it and call this
    // method again.
    if (auto attempt = std::exchange(_attempt, {})) attempt->Complete(ConnectError(reason));
    switch (failure) {
    // Only the attempt reports this failure; the disconnect callback isn't called from here.
    case Failure::Resolve:
        return; // there never was a socket
    case Failure::Connect:
        return Disconnect(ErrorHandler::Create("OnConnectCallback " + reason));
    case Failure::Receive:
        return Disconnect(ErrorHandler::Create("Error OnReceiveCallback " + reason));
    case Failure::Closed:
        return Disconnect(ErrorHandler::Create("Error OnReceiveCallback bytesReceived = 0"));
    case Failure::Send:
        return Disconnect(ErrorHandler::Create("Error OnSendCallback " + reason));
    }
}

void TcpConnectionSystem::Disconnect(const MaybeError& error) {
    _socket.reset();
    if (_disconnectCallback) _disconnectCallback(error);
    // The map is emptied first, so a callback that sends again adds to a new map and not to the
    // one being walked.
    for (auto& [id, callback] : std::exchange(_messages, {}))
        callback({.Error = error});
    // Cancels an attempt still under way. OnFailure comes back to Disconnect, so the disconnect
    // callback hears twice: first the given error, then the cancellation.
    if (_attempt) OnFailure(Failure::Connect, "Operation canceled");
}

int TcpConnectionSystem::Send(Protocol::Message request, ResponseCallback callback) {
    int id = _requestId++;
    // Comes before the callback is stored, so a message that can't be written throws and leaves no
    // request waiting.
    std::vector<std::uint8_t> frame = Parser::CreateMessage(id, request);
    _messages[id] = std::move(callback);
    TraceSocket(fmt::format("Sending Status: {0}", IsConnected() ? "True" : "False"));
    if (IsConnected()) {
        TraceSocket(fmt::format("Send Data {0}", frame.size()));
        _socket->Send(std::move(frame));
    } else {
        // Fails the new request along with the others, so its callback has already run when Send
        // returns the id.
        Disconnect(ErrorHandler::Create("Send. The socket is not connected"));
    }
    return id;
}

void TcpConnectionSystem::OnReceive(std::span<const std::uint8_t> bytes) {
    TraceSocket(fmt::format("OnReceiveCallback bytes = {0}", bytes.size()));
    // Held in a local because `rest` points into it, while a handler may reconnect and so clear
    // _last.
    std::vector<std::uint8_t> stream = std::exchange(_last, {});
    stream.insert(stream.end(), bytes.begin(), bytes.end());
    // Whoever is told something may end the connection.
    std::weak_ptr<Engine::Tcp::Connection> socket = _socket;
    std::span<const std::uint8_t> rest = stream;
    try {
        // If 200 bytes arrive and the first frame takes 146, it is dispatched and 54 remain. If
        // those are no complete frame, they wait in _last for more.
        for (std::optional<std::size_t> length; (length = Parser::FrameLength(rest));
             rest = rest.subspan(*length)) {
            Dispatch(rest);
            // Returns without touching _last, so leftovers of the ended connection don't reach the
            // next one.
            if (socket.expired()) return;
        }
    } catch (const std::length_error& error) {
        return Disconnect(ErrorHandler::Create(fmt::format("Error ProcessMessage {0}", error.what())));
    }
    if (rest.size() == stream.size())
        _last = std::move(stream);
    else
        _last.assign(rest.begin(), rest.end()); // so the memory of a large frame goes with it
    TraceSocket("StartReceive");
}

// A frame that makes no sense, or whose handler fails, costs only itself.
void TcpConnectionSystem::Dispatch(std::span<const std::uint8_t> bytes) {
    try {
        Parser::Frame frame = Parser::Parse(bytes, Protocol::Sender::Backend);
        // Extracting the callback before calling it means it runs once at most. An event's id of
        // -1 matches no request, as ids count up from 0.
        if (auto waiting = _messages.extract(frame.RequestId.value_or(Parser::EventId)))
            waiting.mapped()({frame.Body});
        // Listeners hear responses too, not only events.
        OnMessage(frame.Body);
    } catch (const std::exception& error) {
        SharedHandlerUtility::Error(fmt::format("Error ProcessMessage {0}", error.what()),
                                    SharedLogType::SystemNetwork);
    }
}

} // namespace Quarvel
