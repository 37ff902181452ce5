// A socket of reliable UDP and the peers behind it. A thread of its own keeps the peers alive, so a long
// frame, as when a level loads, loses nobody. What happened is told by Poll only.
//
// Anybody can take a place by asking for a connection. Who says nothing more loses it after the disconnect
// timeout, or to the next who asks, when there is no other.
#pragma once

#include <condition_variable>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <vector>

#include "foundation/contracts/transport.h"
#include "foundation/settings/match_settings.h"

// The library's own names for them.
struct _ENetEvent;
struct _ENetHost;
struct _ENetPacket;
struct _ENetPeer;

namespace Quarvel {

enum class DisconnectReason : std::uint32_t {
    Closed, // on this side, or nobody answered the attempt to connect
    ClosedByPeer,
    Rejected,
    Timeout,
    HostUnreachable
};
ENUM_NAMES(DisconnectReason, Closed, ClosedByPeer, Rejected, Timeout, HostUnreachable);

class UdpHost {
public:
    enum class Kind { Connected, Disconnected, Received, Latency, NetworkError };

    struct Event {
        Kind What;
        int Peer = 0; // a number that nobody else gets
        DisconnectReason Reason = {};
        int Latency = 0; // a new estimate of the mean time there and back, in milliseconds
        int Error = 0;   // errno
        std::shared_ptr<_ENetPacket> Packet;

        PacketView Bytes() const;
    };

    /// Listens on the port, or only connects, with port 0. When the port is taken it throws, or, with
    /// `onlyLoopback`, takes a free one.
    UdpHost(const SharedMatchSettings::NetSettings& settings, int port, std::size_t maxPeers,
            bool onlyLoopback = false);
    /// Tells the peers.
    ~UdpHost();

    /// Gives the number of the peer that this server will be. The outcome comes as an event.
    int Connect(const std::string& address, int port);
    /// On which it listens.
    int Port() const;
    /// Does nothing, and says so, for a peer that isn't connected.
    bool Send(int peer, PacketView packet, bool isReliable);
    /// The event follows. The reason is for the other side.
    void Disconnect(int peer, DisconnectReason reason = DisconnectReason::ClosedByPeer);
    std::vector<Event> Poll();

    std::string AddressOf(int peer);

private:
    struct Lookup;
    /// What we know of one of the library's peers. Times are by `_listened`.
    struct Place {
        std::optional<std::uint32_t> TakenAt;
        std::uint32_t LastHeard = 0;
        std::uint32_t LastEstimate = 0; // of the latency
        bool HasSpoken = false;         // by a packet
    };

    void Run(std::stop_token stop);
    void Service();
    void NoteArrival();
    void Watch(_ENetPeer& peer);
    Place& PlaceOf(const _ENetPeer& peer);
    void ConnectTo(std::optional<std::uint32_t> host, int port, int number);
    void Keep(const _ENetEvent& event);
    void Lose(_ENetPeer& peer, DisconnectReason reason);
    void KeepDisconnected(_ENetPeer& peer, DisconnectReason reason);
    _ENetPeer* Find(int number) const;

    const SharedMatchSettings::NetSettings _settings;
    std::unique_ptr<_ENetHost, void (*)(_ENetHost*)> _host;
    int _lastNumber = 0;
    /// ms. A process that stood still, or a clock that was set, says nothing of how long others were silent.
    std::uint32_t _listened = 0;
    std::uint32_t _lastLook = 0; // by the library's clock
    std::unique_ptr<Lookup> _lookup;
    std::vector<Place> _places;
    std::vector<Event> _events;          // for the next poll
    std::map<int, std::size_t> _waiting; // how many bytes of them each peer has sent
    std::mutex _lock;                    // of all that stands above
    std::condition_variable_any _wake;
    std::jthread _thread;
};

} // namespace Quarvel
