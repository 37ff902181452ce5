/*
 * Connects match clients and a server over UdpHost, with a handshake on top. Once the host reports
 * a connection, the client sends the connection key; the server checks it and sends it back, and
 * only then do both sides let match packets through. Everything moves in GetReserveEvents and
 * GetReceiveEvents, which turn the host's events into calls of the handlers, so both must be
 * polled regularly.
 */
#include "network/transport/net_transport_connection.h"

#include <cstring>

#include <fmt/format.h>

#include "engine/time/frame_loop.h"
#include "foundation/logging/module_logs.h"
#include "network/transport/udp_host.h"

namespace Quarvel {

namespace {

// Far more than may play: strangers can take places, too, and whoever comes too late is told so.
constexpr std::size_t MaxPeers = 256;

PacketView BytesOf(const std::string& text) {
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}

// Lengths count too: the beginning of a key isn't equal to the key.
bool AreEqual(PacketView left, PacketView right) {
    return std::equal(left.begin(), left.end(), right.begin(), right.end());
}

template<class... Args>
std::string Text(fmt::format_string<Args...> text, Args&&... args) {
    return fmt::format(text, std::forward<Args>(args)...);
}

constexpr auto ClientLog = SharedLogType::NetworkUdpClient;
constexpr auto ServerLog = SharedLogType::NetworkUdpServer;

} // namespace

NetTransportClientConnection::~NetTransportClientConnection() {
    OnDisconnect();
}

// Drops a waiting callback without calling it. _reason stays, so it can be read after the
// connection has ended.
void NetTransportClientConnection::Clear() {
    _host.reset();
    _callback = nullptr;
    _isAccepted = false;
}

void NetTransportClientConnection::Connect(const std::string& address, int port,
                                           std::function<void()> callback) {
    SharedHandlerUtility::Trace(Text("Send connect. address = {0} port = {1}", address, port), ClientLog);
    Clear();
    _address = Text("{0}:{1}", address, port);
    // Only kept here. A later poll calls it through EndAttempt, on acceptance or on a network
    // error; if the peer is disconnected first, OnDisconnect comes instead.
    _callback = std::move(callback);
    _host = std::make_shared<UdpHost>(_settings.Client, 0, 1);
    _peer = _host->Connect(address, port);
}

void NetTransportClientConnection::EndAttempt() {
    // Emptied before the call, so it runs at most once, and a callback that connects anew doesn't
    // lose the one it has just set.
    if (auto callback = std::exchange(_callback, nullptr)) callback();
}

void NetTransportClientConnection::SendData(PacketView packet, bool isReliable) {
    // Before acceptance packets are dropped silently. _isAccepted implies a host, since Clear
    // resets both.
    if (_isAccepted && _host->Send(_peer, packet, isReliable)) OnOutDataReceived(packet);
}

void NetTransportClientConnection::Disconnect() {
    SharedHandlerUtility::Info("Send disconnect", ClientLog);
    // Changes no state here: Clear and OnDisconnect wait for the Disconnected event, so polling
    // must go on.
    if (_host) _host->Disconnect(_peer);
}

void NetTransportClientConnection::GetReserveEvents() {
    if (!_host) return;
    std::weak_ptr<UdpHost> host = _host; // handlers may connect anew
    for (const UdpHost::Event& event : _host->Poll()) {
        switch (event.What) {
        case UdpHost::Kind::Connected:
            _host->Send(_peer, BytesOf(_settings.ConnectionKey), true);
            break;
        case UdpHost::Kind::Received:
            if (_isAccepted) {
                // Before acceptance anything but the key is ignored; afterwards even the key's
                // bytes would pass as data.
                OnInDataReceived(event.Bytes());
            } else if (AreEqual(event.Bytes(), BytesOf(_settings.ConnectionKey))) {
                SharedHandlerUtility::Trace(Text("PeerConnectedEvent. peerId = {0}", event.Peer), ClientLog);
                _isAccepted = true;
                EndAttempt();
            }
            break;
        case UdpHost::Kind::Disconnected:
            SharedHandlerUtility::Trace(Text("PeerDisconnectedEvent. peerId = {0} reason = {1} code = {2}",
                                             event.Peer, Engine::EnumText(event.Reason), event.Error),
                                        ClientLog);
            // The reason is taken before Clear destroys the host, and Clear comes before
            // OnDisconnect, so that a handler which connects anew keeps its new host.
            _reason = event.Reason;
            Clear();
            OnDisconnect();
            break;
        case UdpHost::Kind::Latency:
            if (_isAccepted) OnNetworkLatencyUpdate(event.Latency);
            break;
        case UdpHost::Kind::NetworkError:
            SharedHandlerUtility::Error(
                Text("NetworkErrorEvent. address = {0} error = {1}", _address, std::strerror(event.Error)),
                ClientLog);
            // The callback runs here too, so its call alone doesn't mean that the server has
            // accepted.
            EndAttempt();
            break;
        }
        // The host is gone or replaced, so the events that remain belong to a connection that has
        // ended.
        if (host.expired()) return;
    }
}

int NetTransportServerConnection::Start(int port) {
    // The old host must go before the new one is made, or it would still hold the port when the
    // same one is asked for again.
    Finish();
    _host = std::make_shared<UdpHost>(_settings.Server, port, MaxPeers, _reach == Reach::ThisMachine);
    return _host->Port();
}

void NetTransportServerConnection::Finish() {
    _host.reset();
    // No peers without a host: this is why the sending methods check _peers at most, and never
    // _host.
    _peers.clear();
}

void NetTransportServerConnection::SendBroadcast(PacketView packet) {
    for (int peer : _peers)
        _host->Send(peer, packet, false);
}

void NetTransportServerConnection::SendPeer(int connectionId, PacketView packet, bool isReliable) {
    if (_peers.contains(connectionId)) _host->Send(connectionId, packet, isReliable);
}

void NetTransportServerConnection::ForceDisconnect(int connectionId) {
    // He stays in _peers until the Disconnected event, which also tells the handler.
    if (_peers.contains(connectionId)) _host->Disconnect(connectionId);
}

void NetTransportServerConnection::GetReceiveEvents() {
    if (!_host) return;
    std::weak_ptr<UdpHost> host = _host; // handlers may start anew
    for (const UdpHost::Event& event : _host->Poll()) {
        switch (event.What) {
        case UdpHost::Kind::Connected:
        case UdpHost::Kind::Latency:
            break;
        case UdpHost::Kind::Received:
            if (_peers.contains(event.Peer))
                OnDataReceived(event.Peer, event.Bytes());
            else
                Answer(event.Peer, event.Bytes());
            break;
        case UdpHost::Kind::Disconnected:
            // A peer who was never accepted leaves unannounced, as his coming was.
            if (!_peers.erase(event.Peer)) break;
            SharedHandlerUtility::Info(Text("PeerDisconnectedEvent. peerId = {0}", event.Peer), ServerLog);
            OnDisconnectPlayer(event.Peer);
            break;
        case UdpHost::Kind::NetworkError:
            SharedHandlerUtility::Error(Text("NetworkErrorEvent error = {0}", std::strerror(event.Error)),
                                        ServerLog);
            break;
        }
        if (host.expired()) return;
    }
}

void NetTransportServerConnection::Answer(int peer, PacketView key) {
    // At MaxClients even the right key is refused.
    bool isWelcome = _peers.size() < MaxClients && AreEqual(key, BytesOf(_settings.ConnectionKey));
    // Acceptance is logged without touching _rejections, which decides only whether a refusal is.
    if (isWelcome || _rejections.Count(Engine::MainLoop().Clock.RealTime))
        SharedHandlerUtility::Info(Text("ConnectionRequestEvent. peerId = {0}", _host->AddressOf(peer)),
                                   ServerLog);
    // The key goes back before OnConnectPlayer, whose handler may send: the client drops what
    // reaches it before the key. If this fails, the peer is refused and never enters _peers.
    if (!isWelcome || !_host->Send(peer, key, true)) {
        _host->Disconnect(peer, DisconnectReason::Rejected);
        return;
    }
    SharedHandlerUtility::Info(Text("PeerConnectedEvent. peerId = {0}", peer), ServerLog);
    // Comes before the handler, because SendPeer ignores ids that aren't in _peers.
    _peers.insert(peer);
    OnConnectPlayer(peer);
}

} // namespace Quarvel
