// One TCP connection to the backend, again and again: frames what is sent, cuts what arrives into frames, and
// hands each to whoever waits for it.
#pragma once

#include <map>

#include "engine/net/tcp.h"
#include "network/backend/connection_system.h"

namespace Quarvel {

class TcpConnectionSystem final : public ITcpConnectionSystem {
public:
    TcpConnectionSystem(std::string address, int port) : _address(std::move(address)), _port(port) {}

    bool IsConnected() const override { return _socket && _socket->IsConnected(); }
    Engine::Signal<MaybeError> Connect(DisconnectCallback disconnectCallback) override;
    void Disconnect(const MaybeError& error) override;
    int Send(Protocol::Message request, ResponseCallback callback) override;

private:
    void OnReceive(std::span<const std::uint8_t> bytes);
    void Dispatch(std::span<const std::uint8_t> bytes);
    void OnFailure(Engine::Tcp::Failure failure, const std::string& reason);

    std::string _address;
    int _port;
    std::shared_ptr<Engine::Tcp::Connection> _socket;
    std::optional<Engine::Signal<MaybeError>> _attempt; // while it is under way
    DisconnectCallback _disconnectCallback;
    std::vector<std::uint8_t> _last;           // the beginning of a frame
    int _requestId = 0;                        // of the next; it goes on across connections
    std::map<int, ResponseCallback> _messages; // requests that wait for their response
};

} // namespace Quarvel
