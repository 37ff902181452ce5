/*
 * Accepts connections, collects the bytes of each until a whole frame is there, and passes the
 * requests to OnRequest, which can answer through the session.
 */
#include "tests/support/frame_server.h"

namespace Tests {

using namespace Quarvel::Protocol;

void FrameServer::Session::Send(int requestId, const Message& message) {
    Socket->Send(TcpMessageParser::CreateMessage(requestId, message));
}

FrameServer::FrameServer(int port)
    : _listener(port, [this](std::unique_ptr<Engine::Tcp::Connection> socket) {
          // Both callbacks keep this iterator, which stays valid in a list while other sessions
          // come and go.
          auto session = Sessions.insert(Sessions.end(), {std::move(socket)});
          session->Socket->Start({.Received = [=, this](auto bytes) { Receive(*session, bytes); },
                                  .Failed = [=, this](auto, auto&) { Sessions.erase(session); }});
      }) {}

void FrameServer::Receive(Session& session, std::span<const std::uint8_t> bytes) {
    session.Unread.insert(session.Unread.end(), bytes.begin(), bytes.end());
    // One delivery may hold several frames or part of one; an incomplete rest waits in Unread for
    // more bytes.
    while (auto length = TcpMessageParser::FrameLength(session.Unread)) {
        auto frame = TcpMessageParser::Parse(session.Unread, Sender::Client);
        session.Unread.erase(session.Unread.begin(), session.Unread.begin() + *length);
        if (OnRequest) OnRequest(session, frame.RequestId.value(), frame.Body);
    }
}

} // namespace Tests
