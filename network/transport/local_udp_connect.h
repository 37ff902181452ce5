// The road of match packets to a server inside this process. The hub queues every packet until the other side
// polls, and imitates a poor network on the way: unreliable packets get lost, late and doubled, as the
// settings say. Reliable ones only take the longest delay.
#pragma once

#include <map>
#include <optional>
#include <set>
#include <vector>

#include "engine/random/random.h"
#include "foundation/contracts/transport.h"
#include "foundation/settings/match_settings.h"

namespace Quarvel {

/// Outlives the connections that use it. All of them belong to the main thread.
class LocalUdpConnect {
public:
    using Packet = std::vector<std::uint8_t>;

    explicit LocalUdpConnect(const SharedMatchSettings& settings);

    void BindServer(ITransportServerConnection& server) { _server = &server; }
    void UnbindServer(ITransportServerConnection& server);
    void SendAll(PacketView packet);
    void SendToPeer(int connectionId, PacketView packet, bool isReliable);
    /// What has arrived from the clients, by connection id.
    std::vector<std::pair<int, Packet>> GetServerEvents();

    /// Gives the connection id, which is never used again.
    int BindClient();
    void UnbindClient(int connectionId);
    bool IsBound(int connectionId) const { return _clients.contains(connectionId); }
    void SendToServer(int connectionId, PacketView packet, bool isReliable);
    std::vector<Packet> GetClientEvents(int connectionId);

private:
    struct Data {
        int Tick; // polls until it arrives
        Quarvel::LocalUdpConnect::Packet Packet;
        bool IsReliable;
    };
    using Queue = std::vector<Data>;

    /// None for a packet that gets lost.
    std::optional<int> DrawDelay(bool isReliable);
    std::vector<Packet> TakeArrived(Queue& queue, int arrivalTick, int percentNoDouble);

    const SharedMatchSettings& _settings;
    Engine::Random::Generator _rand; // its own, so that the road doesn't change what a match draws
    ITransportServerConnection* _server = nullptr;
    std::set<int> _clients;
    int _index = 0;
    std::map<int, Queue> _clientMessages; // from the client, who may have left since
    std::map<int, Queue> _serverMessages; // to the client
};

class LocalTransportClientConnection : public ITransportClientConnection {
public:
    explicit LocalTransportClientConnection(LocalUdpConnect& connect) : _connect(connect) {}
    ~LocalTransportClientConnection() override { Disconnect(); }

    void SendData(PacketView packet, bool isReliable) override;
    /// Done when it returns. There is only one server, so the address says nothing.
    void Connect(const std::string& address, int port, std::function<void()> callback) override;
    void Disconnect() override;
    void GetReserveEvents() override;

private:
    LocalUdpConnect& _connect;
    std::optional<int> _connectId;
};

class LocalTransportServerConnection : public ITransportServerConnection {
public:
    explicit LocalTransportServerConnection(LocalUdpConnect& connect) : _connect(connect) {}
    ~LocalTransportServerConnection() override { Finish(); }

    void SendBroadcast(PacketView packet) override { _connect.SendAll(packet); }
    void SendPeer(int connectionId, PacketView packet, bool isReliable) override {
        _connect.SendToPeer(connectionId, packet, isReliable);
    }
    /// Must come before the first client connects. The port is only logged.
    int Start(int port) override;
    void Finish() override { _connect.UnbindServer(*this); }
    void GetReceiveEvents() override;
    /// The client hears of it at its next poll.
    void ForceDisconnect(int connectionId) override { _connect.UnbindClient(connectionId); }

private:
    LocalUdpConnect& _connect;
};

} // namespace Quarvel
