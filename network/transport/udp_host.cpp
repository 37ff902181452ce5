#include "network/transport/udp_host.h"

#include <cerrno>
#include <system_error>

namespace Quarvel {

namespace {

// Unreliable packets have a channel of their own, so that none waits for a reliable one.
enum Channel : std::uint8_t { Reliable, Unreliable, ChannelCount };

// Every IPv4 host must accept 576 bytes, with 28 of headers.
constexpr std::uint32_t SafePayload = 576 - 28;

constexpr std::size_t MaxPacketBytes = 1 << 20;
// Of one peer, between two polls: minutes of a match. Who sends more means no good.
constexpr std::size_t MaxWaitingBytes = 4 << 20;

int NumberOf(const ENetPeer& peer) {
    return static_cast<int>(reinterpret_cast<std::intptr_t>(peer.data));
}

} // namespace

UdpHost::UdpHost(const SharedMatchSettings::NetSettings& settings, int port, std::size_t maxPeers)
    : _settings(settings) {
    static const bool isReady = enet_initialize() == 0;
    ENetAddress address{ENET_HOST_ANY, static_cast<enet_uint16>(port)};
    if (isReady) _host.reset(enet_host_create(port ? &address : nullptr, maxPeers, ChannelCount, 0, 0));
    if (!_host) throw std::system_error(errno, std::generic_category(), fmt::format("UDP port {0}", port));
    _host->maximumPacketSize = _host->maximumWaitingData = MaxPacketBytes;
    enet_socket_set_option(_host->socket, ENET_SOCKOPT_BROADCAST, 0);
    _thread = std::jthread([this](std::stop_token stop) { Run(stop); });
}

UdpHost::~UdpHost() {
    _thread.request_stop();
    _thread.join();
    for (std::size_t i = 0; i < _host->peerCount; i++)
        enet_peer_disconnect_now(&_host->peers[i],
                                 static_cast<std::uint32_t>(DisconnectReason::ClosedByPeer));
}

void UdpHost::Run(std::stop_token stop) {
    std::unique_lock lock(_lock);
    auto period = std::chrono::milliseconds(_settings.UpdateTime);
    while (!_wake.wait_for(lock, stop, period, [&] { return stop.stop_requested(); }))
        Service();
}

void UdpHost::Service() {
    // A flood must not keep us here: what doesn't fit waits for the next time.
    ENetEvent event;
    int result = 1;
    for (int i = 0; i < 1000 && result > 0; i++)
        if ((result = enet_host_service(_host.get(), &event, 0)) > 0) Keep(event);
    if (result < 0) {
        int error = errno;
        _events.push_back({.What = Kind::NetworkError, .Error = error});
        // Only a client's socket hears that nobody listens.
        if (error == ECONNREFUSED) Lose(_host->peers[0], DisconnectReason::HostUnreachable);
    }
    // The library's own time-out doubles with each attempt to reach the peer, so it may take twice as long.
    for (std::size_t i = 0; i < _host->peerCount; i++) {
        ENetPeer& peer = _host->peers[i];
        std::uint32_t silence = enet_time_get() - peer.lastReceiveTime;
        if (peer.lastReceiveTime != 0 && silence >= static_cast<std::uint32_t>(_settings.DisconnectTimeout))
            Lose(peer, DisconnectReason::Timeout);
    }
}

void UdpHost::Keep(const ENetEvent& event) {
    ENetPeer& peer = *event.peer;
    switch (event.type) {
    case ENET_EVENT_TYPE_CONNECT:
        if (!peer.data) GiveNumber(peer);
        peer.mtu = SafePayload;
        // The library would drop unreliable packets by itself when the road slows down.
        enet_peer_throttle_configure(&peer, ENET_PEER_PACKET_THROTTLE_INTERVAL,
                                     ENET_PEER_PACKET_THROTTLE_ACCELERATION, 0);
        _events.push_back({.What = Kind::Connected, .Peer = NumberOf(peer)});
        break;
    case ENET_EVENT_TYPE_RECEIVE: {
        std::shared_ptr<ENetPacket> packet(event.packet, &enet_packet_destroy);
        std::size_t& waiting = _waiting[NumberOf(peer)];
        waiting += sizeof(Event) + packet->dataLength;
        if (waiting > MaxWaitingBytes)
            Lose(peer, DisconnectReason::Rejected);
        else
            _events.push_back({.What = Kind::Received, .Peer = NumberOf(peer), .Packet = std::move(packet)});
        break;
    }
    default:
        KeepDisconnected(peer, static_cast<DisconnectReason>(event.data));
    }
}

void UdpHost::Lose(ENetPeer& peer, DisconnectReason reason) {
    enet_peer_disconnect_now(&peer, static_cast<std::uint32_t>(reason));
    KeepDisconnected(peer, reason);
}

void UdpHost::KeepDisconnected(ENetPeer& peer, DisconnectReason reason) {
    _events.push_back({.What = Kind::Disconnected, .Peer = NumberOf(peer), .Reason = reason});
    peer.data = nullptr;
}

int UdpHost::GiveNumber(ENetPeer& peer) {
    peer.data = reinterpret_cast<void*>(static_cast<std::intptr_t>(++_lastNumber));
    return _lastNumber;
}

ENetPeer* UdpHost::Find(int number) const {
    for (std::size_t i = 0; i < _host->peerCount; i++)
        if (_host->peers[i].data && NumberOf(_host->peers[i]) == number) return &_host->peers[i];
    return nullptr;
}

int UdpHost::Connect(const std::string& name, int port) {
    std::lock_guard lock(_lock);
    ENetAddress address{0, static_cast<enet_uint16>(port)};
    if (enet_address_set_host(&address, name.c_str()) < 0) {
        _events.push_back({.What = Kind::NetworkError, .Error = EHOSTUNREACH});
        _events.push_back({.What = Kind::Disconnected, .Reason = DisconnectReason::HostUnreachable});
        return 0;
    }
    enet_socket_connect(_host->socket, &address);
    ENetPeer* peer = enet_host_connect(_host.get(), &address, ChannelCount, 0);
    auto timeout = static_cast<std::uint32_t>(_settings.DisconnectTimeout);
    enet_peer_timeout(peer, 0, timeout, timeout);
    return GiveNumber(*peer);
}

bool UdpHost::Send(int number, PacketView bytes, bool isReliable) {
    std::lock_guard lock(_lock);
    ENetPeer* peer = Find(number);
    if (!peer) return false;
    std::uint32_t flags = isReliable ? ENET_PACKET_FLAG_RELIABLE
                                     : ENET_PACKET_FLAG_UNSEQUENCED | ENET_PACKET_FLAG_UNRELIABLE_FRAGMENT;
    ENetPacket* packet = enet_packet_create(bytes.data(), bytes.size(), flags);
    if (enet_peer_send(peer, isReliable ? Reliable : Unreliable, packet) == 0) return true;
    enet_packet_destroy(packet);
    return false;
}

void UdpHost::Disconnect(int number, DisconnectReason reason) {
    std::lock_guard lock(_lock);
    ENetPeer* peer = Find(number);
    if (!peer) return;
    enet_peer_disconnect(peer, static_cast<std::uint32_t>(reason));
    // The library forgets a peer that isn't connected yet without an event.
    if (peer->state == ENET_PEER_STATE_DISCONNECTED) KeepDisconnected(*peer, DisconnectReason::Closed);
}

std::vector<UdpHost::Event> UdpHost::Poll() {
    std::lock_guard lock(_lock);
    Service();
    _waiting.clear();
    return std::exchange(_events, {});
}

int UdpHost::Latency(int number) {
    std::lock_guard lock(_lock);
    ENetPeer* peer = Find(number);
    return peer ? static_cast<int>(peer->roundTripTime) : 0;
}

std::string UdpHost::AddressOf(int number) {
    std::lock_guard lock(_lock);
    ENetPeer* peer = Find(number);
    char name[64] = "?";
    if (peer) enet_address_get_host_ip(&peer->address, name, sizeof(name));
    return fmt::format("{0}:{1}", name, peer ? peer->address.port : 0);
}

} // namespace Quarvel
