// The backend's end of real connections on the loopback address: cuts the stream into requests, and frames
// what a test answers. It works in the frames of the main loop.
#pragma once

#include <list>

#include "engine/net/tcp.h"
#include "network/backend/protocol/tcp_message_parser.h"

namespace Tests {

class FrameServer {
public:
    struct Session {
        std::unique_ptr<Engine::Tcp::Connection> Socket;
        std::vector<std::uint8_t> Unread;
        // For the test to fill in.
        std::string PlayerId;
        std::int64_t LastCommandId = 0; // that this client knows of

        void Send(int requestId, const Quarvel::Protocol::Message& message);
        void Push(const Quarvel::Protocol::Message& event) {
            Send(Quarvel::Protocol::TcpMessageParser::EventId, event);
        }
    };

    /// Port 0 takes a free one.
    explicit FrameServer(int port = 0);

    int Port() const { return _listener.Port(); }

    std::function<void(Session& session, int requestId, const Quarvel::Protocol::Message& request)> OnRequest;
    std::list<Session> Sessions; // the open ones

private:
    void Receive(Session& session, std::span<const std::uint8_t> bytes);

    Engine::Tcp::Listener _listener;
};

} // namespace Tests
