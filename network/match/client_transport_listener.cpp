/*
 * Links a client to the match server and turns its packets into events. Connect subscribes and
 * opens the connection, Join sends the player's id once it stands, and OnReceiveServer sorts what
 * comes back by kind. The subscriptions double as the sign of being connected.
 */
#include "network/match/client_transport_listener.h"

#include <fmt/format.h>

#include "foundation/logging/module_logs.h"
#include "foundation/storage/json_serializator.h"
#include "network/match/connect_data.h"

namespace Quarvel {

namespace {

constexpr auto ConnectionLog = ClientLogType::MatchConnection;

} // namespace

void ClientTransportListener::Connect(int playerId) {
    _playerId = playerId;
    // Made before the connection is opened, so IsConnected is already true while it is being set
    // up.
    _subscriptions = {
        _connection.OnDisconnect.Subscribe([this] { OnConnectionDisconnect(); }),
        _connection.OnInDataReceived.Subscribe([this](PacketView packet) { OnReceiveServer(packet); })};
    _connection.Connect(_address, _port, [this] { Join(); });
}

void ClientTransportListener::Join() {
    JsonSerializator json(Engine::Json::Defaults::LeaveOut);
    auto record = json.SerializeByte(ConnectData{_playerId});
    _connection.SendData(TransportMessageParser::Pack(TransportMessage::Connect, record), true);
}

bool ClientTransportListener::Disconnect() {
    if (!IsConnected()) return false;
    _connection.Disconnect();
    return true;
}

void ClientTransportListener::SendData(Datagram datagram) {
    TransportMessageParser::PackData(datagram);
    _connection.SendData(datagram, false);
}

void ClientTransportListener::OnReceiveServer(PacketView packet) {
    if (packet.empty()) return;
    // Asked first, so that the text isn't formatted for each packet while tracing is off.
    if (LogHandler::IsEnable(Engine::EnumText(ConnectionLog), LogPriority::Trace))
        ClientHandlerUtility::Trace(fmt::format("Receive data bytes = {0} length = {0}", packet.size()),
                                    ConnectionLog);
    auto message = _parser.Parse(packet);
    if (!message) return;
    switch (message->Kind) {
    case TransportMessage::StartRestore:
    case TransportMessage::Restore:
        OnConnect(message->Payload);
        break;
    case TransportMessage::SendResult:
        OnFinishMatch(message->Payload);
        break;
    case TransportMessage::Data:
        // Passes the whole packet where the other kinds pass their payload alone, so a subscriber
        // has to expect the framing too.
        OnDataReceived(packet);
        break;
    case TransportMessage::Connect:
        ClientHandlerUtility::Error("the server sent a packet of kind Connect", ConnectionLog);
        break;
    }
}

void ClientTransportListener::OnConnectionDisconnect() {
    // Emptied before the event: a subscriber then finds IsConnected false, and if it calls Connect
    // at once, its new subscriptions aren't wiped here.
    _subscriptions.clear();
    OnDisconnect();
}

} // namespace Quarvel
