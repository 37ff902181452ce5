// The road of match packets over UDP. A server takes up to 10 clients, who must know its key. Both sides hear
// of a connection once the key is accepted.
//
// On the wire it is ENet with two channels, 0 for reliable packets and 1 for the others. A client's first
// packet is the key, and the server answers with the same.
#pragma once

#include <memory>
#include <set>

#include "foundation/contracts/transport.h"
#include "foundation/logging/repeats.h"
#include "foundation/settings/match_settings.h"

namespace Quarvel {

class UdpHost;
enum class DisconnectReason : std::uint32_t; // udp_host.h

class NetTransportClientConnection : public ITransportClientConnection {
public:
    explicit NetTransportClientConnection(const SharedMatchSettings& settings) : _settings(settings) {}
    /// Raises OnDisconnect, connected or not.
    ~NetTransportClientConnection() override;

    /// Nothing is sent, and nothing raised, without a connection.
    void SendData(PacketView packet, bool isReliable) override;
    /// Leaves an older connection without an event.
    void Connect(const std::string& address, int port, std::function<void()> callback) override;
    void Disconnect() override;
    void GetReserveEvents() override;
    /// Of the last OnDisconnect.
    DisconnectReason Reason() const { return _reason; }

private:
    void Clear();
    void EndAttempt();

    const SharedMatchSettings& _settings;
    std::shared_ptr<UdpHost> _host;
    int _peer = 0; // the server
    std::string _address;
    std::function<void()> _callback; // until the attempt to connect has ended
    bool _isAccepted = false;
    DisconnectReason _reason{};
};

class NetTransportServerConnection : public ITransportServerConnection {
public:
    static constexpr std::size_t MaxClients = 10;

    /// A client's own host is for this machine only: its key is no secret. Several may run here, so it takes
    /// another port when its own is taken.
    enum class Reach { Everybody, ThisMachine };

    explicit NetTransportServerConnection(const SharedMatchSettings& settings, Reach reach = Reach::Everybody)
        : _settings(settings), _reach(reach) {}
    ~NetTransportServerConnection() override { Finish(); }

    void SendBroadcast(PacketView packet) override;
    void SendPeer(int connectionId, PacketView packet, bool isReliable) override;
    /// Throws when the port is taken, see Reach.
    int Start(int port) override;
    void Finish() override;
    void GetReceiveEvents() override;
    void ForceDisconnect(int connectionId) override;

private:
    void Answer(int peer, PacketView key);

    const SharedMatchSettings& _settings;
    Reach _reach;
    std::shared_ptr<UdpHost> _host;
    std::set<int> _peers; // who have shown the key
    Repeats _rejections;
};

} // namespace Quarvel
