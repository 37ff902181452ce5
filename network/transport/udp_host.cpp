#include "network/transport/udp_host.h"

#include <cerrno>
#include <future>
#include <span>
#include <system_error>

#include <enet/enet.h>
#include <fmt/format.h>

namespace Quarvel {

namespace {

// Unreliable packets have a channel of their own, so that none waits for a reliable one.
enum Channel : std::uint8_t { Reliable, Unreliable, ChannelCount };

// Every IPv4 host must accept 576 bytes, with 28 of headers.
constexpr std::uint32_t SafePayload = 576 - 28;

constexpr std::size_t MaxPacketBytes = 1 << 20;
// Of one peer, between two polls: minutes of a match. Who sends more means no good.
constexpr std::size_t MaxWaitingBytes = 4 << 20;

constexpr std::uint32_t KeepAlive = 250;                 // ms without anything to send
constexpr std::uint32_t Never = 24 * 60 * 60 * 1000 - 1; // the longest that the library's clock can tell

// The library's callback has no place for it.
thread_local UdpHost* InService = nullptr;

bool IsLibraryReady() {
    static const bool isReady = enet_initialize() == 0;
    return isReady;
}

void SetNumber(ENetPeer& peer, int number) {
    peer.data = reinterpret_cast<void*>(static_cast<std::intptr_t>(number));
}

int NumberOf(const ENetPeer& peer) {
    return static_cast<int>(reinterpret_cast<std::intptr_t>(peer.data));
}

std::span<ENetPeer> PeersOf(ENetHost& host) {
    return {host.peers, host.peerCount};
}

/// The library refuses unsequenced packets whose number lies outside a window, and a single damaged number
/// moves that away for minutes. Whether one has come twice or late is the receiver's business here, so the
/// window is put where the next one lies.
void MoveWindow(ENetPeer& peer, PacketView datagram) {
    if (datagram.size() < 2) return;
    auto number = [&](std::size_t at) { return datagram[at] << 8 | datagram[at + 1]; };
    std::size_t at = number(0) & ENET_PROTOCOL_HEADER_FLAG_SENT_TIME ? 4 : 2;
    while (at + sizeof(ENetProtocolSendUnsequenced) <= datagram.size()) {
        int command = datagram[at] & ENET_PROTOCOL_COMMAND_MASK;
        if (command == ENET_PROTOCOL_COMMAND_NONE || command >= ENET_PROTOCOL_COMMAND_COUNT) return;
        if (command == ENET_PROTOCOL_COMMAND_SEND_UNSEQUENCED) {
            int group = number(at + offsetof(ENetProtocolSendUnsequenced, unsequencedGroup));
            peer.incomingUnsequencedGroup =
                group / ENET_PEER_UNSEQUENCED_WINDOW_SIZE * ENET_PEER_UNSEQUENCED_WINDOW_SIZE;
            std::ranges::fill(peer.unsequencedWindow, 0);
            return;
        }
        if (command == ENET_PROTOCOL_COMMAND_SEND_RELIABLE)
            at += number(at + offsetof(ENetProtocolSendReliable, dataLength));
        else if (command == ENET_PROTOCOL_COMMAND_SEND_FRAGMENT ||
                 command == ENET_PROTOCOL_COMMAND_SEND_UNRELIABLE_FRAGMENT)
            at += number(at + offsetof(ENetProtocolSendFragment, dataLength));
        at += enet_protocol_command_size(command);
    }
}

} // namespace

/// A name that is being looked up, on a thread of its own: that may take seconds.
struct UdpHost::Lookup {
    int Peer;
    int Port;
    std::future<std::optional<std::uint32_t>> Host;
};

PacketView UdpHost::Event::Bytes() const {
    return {Packet->data, Packet->dataLength};
}

UdpHost::UdpHost(const SharedMatchSettings::NetSettings& settings, int port, std::size_t maxPeers,
                 bool onlyLoopback)
    : _settings(settings), _host(nullptr, &enet_host_destroy), _places(maxPeers) {
    ENetAddress address{onlyLoopback ? htonl(INADDR_LOOPBACK) : ENET_HOST_ANY,
                        static_cast<enet_uint16>(port)};
    auto listen = [&] {
        if (IsLibraryReady())
            _host.reset(enet_host_create(port ? &address : nullptr, maxPeers, ChannelCount, 0, 0));
    };
    listen();
    if (!_host && onlyLoopback) {
        address.port = ENET_PORT_ANY;
        listen();
    }
    if (!_host) throw std::system_error(errno, std::generic_category(), fmt::format("UDP port {0}", port));
    _host->maximumPacketSize = _host->maximumWaitingData = MaxPacketBytes;
    // For every datagram, before the library reads it. The library itself only notes acknowledgements.
    _host->intercept = [](ENetHost*, ENetEvent*) {
        InService->NoteArrival();
        return 0;
    };
    enet_socket_set_option(_host->socket, ENET_SOCKOPT_BROADCAST, 0);
    _thread = std::jthread([this](std::stop_token stop) { Run(stop); });
}

UdpHost::~UdpHost() {
    _thread.request_stop();
    _thread.join();
    for (ENetPeer& peer : PeersOf(*_host))
        enet_peer_disconnect_now(&peer, static_cast<std::uint32_t>(DisconnectReason::ClosedByPeer));
}

void UdpHost::Run(std::stop_token stop) {
    std::unique_lock lock(_lock);
    auto period = std::chrono::milliseconds(_settings.UpdateTime);
    while (!_wake.wait_for(lock, stop, period, [&] { return stop.stop_requested(); }))
        Service();
}

void UdpHost::Service() {
    const std::uint32_t time = enet_time_get();
    _listened += std::min(time - std::exchange(_lastLook, time), KeepAlive);
    if (_lookup && _lookup->Host.wait_for(std::chrono::seconds(0)) == std::future_status::ready) {
        ConnectTo(_lookup->Host.get(), _lookup->Port, _lookup->Peer);
        _lookup.reset();
    }
    InService = this;
    // A flood must not keep us here: what doesn't fit waits for the next time.
    for (int i = 0; i < 1000; i++) {
        ENetEvent event;
        errno = 0;
        int result = enet_host_service(_host.get(), &event, 0);
        int error = errno;
        if (result > 0) Keep(event);
        // A datagram that is too long, which anybody can send, fails without an error of the system.
        if (result > 0 || (result < 0 && (error == 0 || error == EAGAIN))) continue;
        if (result < 0) _events.push_back({.What = Kind::NetworkError, .Error = error});
        // Only a client's socket hears that nobody listens.
        if (result < 0 && error == ECONNREFUSED) Lose(_host->peers[0], DisconnectReason::HostUnreachable);
        break;
    }
    for (ENetPeer& peer : PeersOf(*_host))
        Watch(peer);
}

UdpHost::Place& UdpHost::PlaceOf(const ENetPeer& peer) {
    return _places[peer.incomingPeerID];
}

void UdpHost::NoteArrival() {
    const ENetAddress& from = _host->receivedAddress;
    bool isKnown = false, hasRoom = false;
    ENetPeer* idlest = nullptr;
    std::uint32_t longest = 0;
    for (ENetPeer& peer : PeersOf(*_host)) {
        Place& place = PlaceOf(peer);
        if (peer.state == ENET_PEER_STATE_DISCONNECTED) {
            hasRoom = true;
        } else if (peer.address.host == from.host && peer.address.port == from.port) {
            isKnown = true;
            if (peer.state != ENET_PEER_STATE_CONNECTED) continue;
            place.LastHeard = _listened;
            MoveWindow(peer, {_host->receivedData, _host->receivedDataLength});
        } else if (!place.HasSpoken || peer.state == ENET_PEER_STATE_DISCONNECTING) {
            std::uint32_t age = _listened - place.TakenAt.value_or(_listened);
            if (idlest && age <= longest) continue;
            idlest = &peer;
            longest = age;
        }
    }
    if (isKnown || hasRoom || !idlest) return;
    enet_peer_reset(idlest);
    KeepDisconnected(*idlest, DisconnectReason::Rejected);
}

void UdpHost::Watch(ENetPeer& peer) {
    if (peer.state == ENET_PEER_STATE_CONNECTING) return; // the library times the attempt
    Place& place = PlaceOf(peer);
    auto timeout = static_cast<std::uint32_t>(_settings.DisconnectTimeout);
    if (peer.state == ENET_PEER_STATE_DISCONNECTED && !peer.data) return void(place = {});
    if (!place.TakenAt) place.TakenAt = _listened;
    if (!place.HasSpoken && _listened - *place.TakenAt >= timeout)
        return Lose(peer, DisconnectReason::Rejected);
    if (!peer.data) return;

    if (_listened - place.LastHeard >= timeout) return Lose(peer, DisconnectReason::Timeout);
    if (_lastLook - peer.lastSendTime >= KeepAlive)
        enet_peer_ping(&peer); // the library's own pings become rarer with each that is lost
    if (std::exchange(place.LastEstimate, peer.lastReceiveTime) != peer.lastReceiveTime)
        _events.push_back(
            {.What = Kind::Latency, .Peer = NumberOf(peer), .Latency = static_cast<int>(peer.roundTripTime)});
}

void UdpHost::Keep(const ENetEvent& event) {
    ENetPeer& peer = *event.peer;
    switch (event.type) {
    case ENET_EVENT_TYPE_CONNECT:
        if (!peer.data) SetNumber(peer, ++_lastNumber);
        PlaceOf(peer).LastHeard = _listened;
        // The library gives up on a peer who misses some acknowledgements, however much else he sends.
        enet_peer_timeout(&peer, 0, Never, Never);
        peer.mtu = SafePayload;
        // The library would drop unreliable packets by itself when the road slows down.
        enet_peer_throttle_configure(&peer, ENET_PEER_PACKET_THROTTLE_INTERVAL,
                                     ENET_PEER_PACKET_THROTTLE_ACCELERATION, 0);
        _events.push_back({.What = Kind::Connected, .Peer = NumberOf(peer)});
        break;
    case ENET_EVENT_TYPE_RECEIVE: {
        std::shared_ptr<ENetPacket> packet(event.packet, &enet_packet_destroy);
        PlaceOf(peer).HasSpoken = true;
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
    if (peer.data) _events.push_back({.What = Kind::Disconnected, .Peer = NumberOf(peer), .Reason = reason});
    peer.data = nullptr;
    PlaceOf(peer) = {};
}

ENetPeer* UdpHost::Find(int number) const {
    for (ENetPeer& peer : PeersOf(*_host))
        if (peer.data && NumberOf(peer) == number) return &peer;
    return nullptr;
}

int UdpHost::Connect(const std::string& name, int port) {
    std::lock_guard lock(_lock);
    int number = ++_lastNumber;
    ENetAddress address{};
    if (enet_address_set_host_ip(&address, name.c_str()) == 0) {
        ConnectTo(address.host, port, number);
        return number;
    }
    std::packaged_task<std::optional<std::uint32_t>()> lookUp([name, address]() mutable {
        return enet_address_set_host(&address, name.c_str()) == 0 ? std::optional(address.host)
                                                                  : std::nullopt;
    });
    _lookup = std::make_unique<Lookup>(number, port, lookUp.get_future());
    std::thread(std::move(lookUp)).detach();
    return number;
}

int UdpHost::Port() const {
    ENetAddress address{};
    enet_socket_get_address(_host->socket, &address);
    return address.port;
}

void UdpHost::ConnectTo(std::optional<std::uint32_t> host, int port, int number) {
    if (!host) {
        _events.push_back({.What = Kind::NetworkError, .Error = EHOSTUNREACH});
        _events.push_back(
            {.What = Kind::Disconnected, .Peer = number, .Reason = DisconnectReason::HostUnreachable});
        return;
    }
    ENetAddress address{*host, static_cast<enet_uint16>(port)};
    enet_socket_connect(_host->socket, &address);
    ENetPeer* peer = enet_host_connect(_host.get(), &address, ChannelCount, 0);
    auto timeout = static_cast<std::uint32_t>(_settings.DisconnectTimeout);
    enet_peer_timeout(peer, 0, timeout, timeout);
    SetNumber(*peer, number);
    PlaceOf(*peer) = {.LastHeard = _listened, .HasSpoken = true}; // the place is for him alone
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
    if (_lookup && _lookup->Peer == number) {
        _lookup.reset();
        _events.push_back({.What = Kind::Disconnected, .Peer = number, .Reason = DisconnectReason::Closed});
    }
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

std::string UdpHost::AddressOf(int number) {
    std::lock_guard lock(_lock);
    ENetPeer* peer = Find(number);
    char name[64] = "?";
    if (peer) enet_address_get_host_ip(&peer->address, name, sizeof(name));
    return fmt::format("{0}:{1}", name, peer ? peer->address.port : 0);
}

} // namespace Quarvel
