#include "network/transport/udp_host.h"

#include <cerrno>
#include <system_error>

namespace Quarvel {

namespace {

// Unreliable packets have a channel of their own, so that none waits for a reliable one.
enum Channel : std::uint8_t { Reliable, Unreliable, ChannelCount };

// Every IPv4 host must accept 576 bytes, with 28 of headers.
constexpr std::uint32_t SafePayload = 576 - 28;

// What a peer may send or leave waiting for the next poll.
constexpr std::size_t MaxPacketBytes = 1 << 20;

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
    // Without a place for an event, the library keeps them all until they are asked for.
    if (enet_host_service(_host.get(), nullptr, 0) >= 0) return;
    int error = errno;
    _events.push_back({.What = Kind::NetworkError, .Error = error});
    // Only a client's socket hears that nobody listens.
    if (error == ECONNREFUSED) Lose(_host->peers[0], DisconnectReason::HostUnreachable);
}

void UdpHost::Lose(ENetPeer& peer, DisconnectReason reason) {
    enet_peer_disconnect_now(&peer, static_cast<std::uint32_t>(reason));
    _events.push_back({.What = Kind::Disconnected, .Peer = NumberOf(peer), .Reason = reason});
}

void UdpHost::Connect(const std::string& name, int port) {
    std::lock_guard lock(_lock);
    ENetAddress address{0, static_cast<enet_uint16>(port)};
    if (enet_address_set_host(&address, name.c_str()) < 0) {
        _events.push_back({.What = Kind::NetworkError, .Error = EHOSTUNREACH});
        _events.push_back({.What = Kind::Disconnected, .Reason = DisconnectReason::HostUnreachable});
        return;
    }
    enet_socket_connect(_host->socket, &address);
    ENetPeer* peer = enet_host_connect(_host.get(), &address, ChannelCount, 0);
    auto timeout = static_cast<std::uint32_t>(_settings.DisconnectTimeout);
    enet_peer_timeout(peer, 0, timeout, timeout);
}

bool UdpHost::Send(int peer, PacketView bytes, bool isReliable) {
    std::lock_guard lock(_lock);
    std::uint32_t flags = isReliable ? ENET_PACKET_FLAG_RELIABLE
                                     : ENET_PACKET_FLAG_UNSEQUENCED | ENET_PACKET_FLAG_UNRELIABLE_FRAGMENT;
    ENetPacket* packet = enet_packet_create(bytes.data(), bytes.size(), flags);
    if (enet_peer_send(&_host->peers[peer], isReliable ? Reliable : Unreliable, packet) == 0) return true;
    enet_packet_destroy(packet);
    return false;
}

void UdpHost::Disconnect(int number, DisconnectReason reason) {
    std::lock_guard lock(_lock);
    ENetPeer& peer = _host->peers[number];
    enet_peer_disconnect(&peer, static_cast<std::uint32_t>(reason));
    // The library forgets a peer that isn't connected yet without an event.
    if (peer.state == ENET_PEER_STATE_DISCONNECTED)
        _events.push_back({.What = Kind::Disconnected, .Peer = number});
}

std::vector<UdpHost::Event> UdpHost::Poll() {
    std::lock_guard lock(_lock);
    Service();
    ENetEvent event;
    while (enet_host_check_events(_host.get(), &event) > 0) {
        Event& told = _events.emplace_back(Event{.What = Kind::Received, .Peer = NumberOf(*event.peer)});
        if (event.type == ENET_EVENT_TYPE_RECEIVE) {
            told.Packet.reset(event.packet, &enet_packet_destroy);
        } else if (event.type == ENET_EVENT_TYPE_DISCONNECT) {
            told.What = Kind::Disconnected;
            told.Reason = static_cast<DisconnectReason>(event.data);
        } else {
            told.What = Kind::Connected;
            event.peer->mtu = SafePayload;
            // The library would drop unreliable packets by itself when the road slows down.
            enet_peer_throttle_configure(event.peer, ENET_PEER_PACKET_THROTTLE_INTERVAL,
                                         ENET_PEER_PACKET_THROTTLE_ACCELERATION, 0);
        }
    }
    // The library's own time-out doubles with each attempt to reach the peer, so it may take twice as long.
    for (std::size_t i = 0; i < _host->peerCount; i++) {
        ENetPeer& peer = _host->peers[i];
        std::uint32_t silence = enet_time_get() - peer.lastReceiveTime;
        if (peer.lastReceiveTime != 0 && silence >= static_cast<std::uint32_t>(_settings.DisconnectTimeout))
            Lose(peer, DisconnectReason::Timeout);
    }
    return std::exchange(_events, {});
}

int UdpHost::Latency(int peer) {
    std::lock_guard lock(_lock);
    return static_cast<int>(_host->peers[peer].roundTripTime);
}

std::string UdpHost::AddressOf(int peer) {
    std::lock_guard lock(_lock);
    const ENetAddress& address = _host->peers[peer].address;
    char name[64] = "?";
    enet_address_get_host_ip(&address, name, sizeof(name));
    return fmt::format("{0}:{1}", name, address.port);
}

} // namespace Quarvel
