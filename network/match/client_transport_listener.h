// The client's side of the packets of a match: says who it is, and sorts what arrives.
#pragma once

#include "network/transport/transport_message_parser.h"

namespace Quarvel {

class ClientTransportListener {
public:
    ClientTransportListener(ITransportClientConnection& connection, std::string address, int port)
        : _connection(connection), _address(std::move(address)), _port(port) {}

    Engine::Event<> OnDisconnect;
    Engine::Event<PacketView> OnConnect; // the whole snapshot: the player is in the match
    Engine::Event<PacketView> OnDataReceived;
    Engine::Event<PacketView> OnFinishMatch; // the result as JSON

    void Connect(int playerId);
    /// Says who plays. The server answers with a snapshot or, once the match is over, with the result.
    void Join();
    /// False when there is no connection. The event follows.
    bool Disconnect();
    void SendData(Datagram datagram);
    /// As if this result had come from the server.
    void SendResult(PacketView result) { OnFinishMatch(result); }
    bool IsConnected() const { return !_subscriptions.empty(); }

private:
    void OnReceiveServer(PacketView packet);
    void OnConnectionDisconnect();

    ITransportClientConnection& _connection;
    std::string _address;
    int _port;
    int _playerId = 0; // inside the match
    TransportMessageParser _parser;
    std::vector<Engine::Subscription> _subscriptions; // while connected
};

} // namespace Quarvel
