// What a match needs of the road that its packets take: a socket or the way through this process.
//
// Nothing arrives by itself: events are raised inside the polls, on the caller's thread, unless said
// otherwise. A packet's bytes are only valid until the event's handlers have returned.
#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string>

#include "engine/core/event.h"

namespace Quarvel {

using PacketView = std::span<const std::uint8_t>;
/// On its way out: the transport writes into the first byte, which is left free for it.
using Datagram = std::span<std::uint8_t>;

/// The client's end.
class ITransportClientConnection {
public:
    virtual ~ITransportClientConnection() = default;

    Engine::Event<PacketView> OnOutDataReceived; // for every packet that SendData sends
    Engine::Event<PacketView> OnInDataReceived;
    Engine::Event<int> OnNetworkLatencyUpdate; // milliseconds
    Engine::Event<> OnDisconnect;

    virtual void SendData(PacketView packet, bool isReliable) = 0;
    /// The callback runs once, when the attempt has ended.
    virtual void Connect(const std::string& address, int port, std::function<void()> callback) = 0;
    virtual void Disconnect() = 0;
    virtual void GetReserveEvents() = 0;
};

/// The server's end, with a connection for each client.
class ITransportServerConnection {
public:
    virtual ~ITransportServerConnection() = default;

    Engine::Event<int> OnConnectPlayer; // connection id
    Engine::Event<int> OnDisconnectPlayer;
    Engine::Event<int, PacketView> OnDataReceived;

    /// Unreliable, to every client.
    virtual void SendBroadcast(PacketView packet) = 0;
    virtual void SendPeer(int connectionId, PacketView packet, bool isReliable) = 0;
    /// Gives the port at which clients find it.
    virtual int Start(int port) = 0;
    virtual void Finish() = 0;
    virtual void GetReceiveEvents() = 0;
    virtual void ForceDisconnect(int connectionId) = 0;
};

} // namespace Quarvel
