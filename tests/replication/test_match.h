// A match over an imitated network, driven by hand: one server, clients, and between them packets that are
// lost, doubled and late.
#pragma once

#include <deque>

#include "engine/random/random.h"
#include "replication/core/sync_factory.h"

namespace Quarvel {

// Lost and Doubled are shares from 0 to 1, and Doubled applies only to packets that aren't lost:
// with 0.1 and 0.5, 0.9 * 0.5 = 45 % arrive twice.
struct NetworkFaults {
    float Lost = 0;
    float Doubled = 0;
    int MinDelay = 0; // steps
    int MaxDelay = 0;
};

// Packets move only when a side asks for them: Deliver is called from GetReceive for the server
// and from GetReserveEvents for a client. Both directions share the queue _packets, and _step
// decides what is due.
class TestMatch : ILogicSyncListener {
public:
    struct Client : IPresentationSyncListener {
        Client(TestMatch& match, int playerId) : Match(match), PlayerId(playerId) {
            Handler = match.Factory.CreatePresentation(playerId, false, match.Settings.FixedTime, {});
            Handler->Init(*this);
        }

        // The bytes are copied, as delivery may come steps later. LastInput is set even when Post
        // then drops the packet.
        void Send(Datagram datagram) override {
            Match.LastInput = ToBytes(datagram);
            Match.Post({Match._step, this, true, Match.LastInput});
        }
        void ForceDisconnect() override { ForcedDisconnects++; }
        void GetReserveEvents() override { Match.Deliver(this); }
        void PlayDataInTime(int time, int, int) override { PlayedTime = time; }
        void ReadPackage(int, int) override { Packages++; }

        IPresentationOutput& Output() { return Handler->Output(); }

        TestMatch& Match;
        int PlayerId;
        std::unique_ptr<PresentationHandler> Handler;
        bool IsConnected = false;
        int ForcedDisconnects = 0;
        int PlayedTime = 0;
        int Packages = 0;
    };

    explicit TestMatch(NetworkFaults faults = {}, int seed = 1) : Faults(faults), _random(seed) {
        Settings.PackageBits = 24;
        Settings.TimeBits = 24;
        Server = Factory.CreateLogic(false, {});
        Server->Init(*this);
    }

    /// The players' entities are 1001, 1002...
    static int PlayerEntity(int playerId) { return 1000 + playerId; }
    Client& AddClient(int playerId) {
        Server->Creator().Storage().BindPlayerId(playerId, PlayerEntity(playerId));
        // Held by pointer, because packets keep the address of their client, which must not change
        // when the vector grows.
        return *Clients.emplace_back(std::make_unique<Client>(*this, playerId));
    }
    void Connect(Client& client) {
        // Raised first, since Post drops what goes to or from a client that isn't connected. The
        // snapshot is handed over directly, without loss or delay.
        client.IsConnected = true;
        std::vector<std::uint8_t> snapshot = Server->Connect(client.PlayerId);
        client.Handler->Connect(snapshot);
    }
    /// Nothing gets through any more.
    void Cut(Client& client) {
        // Lowered first, so that anything sent during Disconnect is dropped by Post. Peer is the
        // client in both directions, so its packets to the server go too; the server isn't told.
        client.IsConnected = false;
        std::erase_if(_packets, [&](const Packet& packet) { return packet.Peer == &client; });
        client.Handler->Disconnect();
    }

    template<class Component>
    Component& Output(int networkId) {
        return Server->Output().GetSync(networkId).template GetOutput<Component>();
    }

    /// One step of the simulation, which sets what it likes in `simulate`, and one frame of every client.
    template<class Simulate>
    void Step(Simulate simulate) {
        BeginStep();
        simulate();
        Server->Process().EndCycle();
        // Comes after EndCycle, so that a packet which the server posts without delay can reach
        // the client in the same step.
        Frame();
    }
    void BeginStep() {
        _step++;
        Clock.Advance(Settings.FixedTime);
        Server->Process().StartCycle(Settings.FixedTime);
    }
    void Frame() {
        for (auto& client : Clients)
            if (client->IsConnected) client->Handler->Update();
    }
    void Steps(int count) {
        for (int i = 0; i < count; i++)
            Step([] {});
    }

    SharedMatchSettings Settings;
    Engine::FrameClock Clock;
    // Takes Settings and Clock, which must therefore be declared before it. Server and Clients are
    // declared after it and so are destroyed before it.
    SyncFactory Factory{Settings, Clock};
    std::unique_ptr<LogicHandler> Server;
    std::vector<std::unique_ptr<Client>> Clients;
    NetworkFaults Faults;
    std::vector<std::vector<std::uint8_t>> Sent; // by the server in the last step
    std::vector<std::uint8_t> LastInput;         // of any client
    std::vector<int> Dropped;                    // players whom the server wants gone
    int Results = 0;

private:
    struct Packet {
        int Due;
        Client* Peer;
        bool ToServer;
        std::vector<std::uint8_t> Bytes;
    };

    static std::vector<std::uint8_t> ToBytes(PacketView view) { return {view.begin(), view.end()}; }

    void Post(Packet packet) {
        if (!packet.Peer->IsConnected) return;
        int copies = _random.NextDouble() < Faults.Lost ? 0 : _random.NextDouble() < Faults.Doubled ? 2 : 1;
        for (int i = 0; i < copies; i++) {
            _packets.push_back(packet);
            // Each copy draws its own delay, so the two can arrive apart, and later packets can
            // overtake earlier ones.
            _packets.back().Due += _random.Next(Faults.MinDelay, Faults.MaxDelay + 1);
        }
    }
    void Deliver(Client* client) {
        // The index stays put after an erase, since the next packet moves into its place. A packet
        // is taken out before Receive, which may lead to new posts: an index survives those, an
        // iterator into the deque wouldn't.
        for (std::size_t i = 0; i < _packets.size();) {
            bool isMine = client ? !_packets[i].ToServer && _packets[i].Peer == client : _packets[i].ToServer;
            if (!isMine || _packets[i].Due > _step) {
                i++;
                continue;
            }
            Packet packet = std::move(_packets[i]);
            _packets.erase(_packets.begin() + i);
            if (client)
                client->Handler->Receive(packet.Bytes);
            else
                Server->Receive(packet.Peer->PlayerId, packet.Bytes);
        }
    }

    void Send(int playerId, Datagram datagram) override {
        // Kept whether or not the packet gets through, and emptied when the server next asks for
        // input.
        Sent.push_back(ToBytes(datagram));
        for (auto& client : Clients)
            if (client->PlayerId == playerId) Post({_step, client.get(), false, ToBytes(datagram)});
    }
    void Finish(const ResultData&) override { Results++; }
    void GetReceive() override {
        Sent.clear();
        Deliver(nullptr);
    }
    // Only noted: the connection stays up until the test calls Cut.
    void ForceDisconnect(int playerId) override { Dropped.push_back(playerId); }

    Engine::Random::Generator _random;
    std::deque<Packet> _packets;
    int _step = 0;
};

} // namespace Quarvel
