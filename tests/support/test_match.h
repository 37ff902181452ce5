// A match over an imitated network, driven by hand: one server, clients, and between them packets that are
// lost, doubled and late.
#pragma once

#include <deque>

#include "engine/random/random.h"
#include "replication/core/sync_factory.h"

namespace Quarvel {

struct NetworkFaults {
    float Lost = 0;
    float Doubled = 0;
    float Damaged = 0; // with one bit flipped
    int MinDelay = 0;  // steps
    int MaxDelay = 0;
};

class TestMatch : ILogicSyncListener {
public:
    struct Client : IPresentationSyncListener {
        Client(TestMatch& match, int playerId);

        void Send(Datagram datagram) override;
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

    explicit TestMatch(NetworkFaults faults = {}, int seed = 1);

    /// The players' entities are 1001, 1002...
    static int PlayerEntity(int playerId) { return 1000 + playerId; }
    Client& AddClient(int playerId);
    void Connect(Client& client);
    /// Nothing gets through any more.
    void Cut(Client& client);

    template<class Component>
    Component& Output(int networkId) {
        return Server->Output().GetSync(networkId).template GetOutput<Component>();
    }

    /// One step of the simulation, which sets what it likes in `simulate`, and one frame of every client.
    void Step(Engine::FunctionRef<void()> simulate);
    void BeginStep();
    void Frame();
    void Steps(int count);

    SharedMatchSettings Settings;
    Engine::FrameClock Clock;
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

    void Post(Packet packet);
    void Deliver(Client* client);

    void Send(int playerId, Datagram datagram) override;
    void Finish(const ResultData&) override { Results++; }
    void GetReceive() override;
    void ForceDisconnect(int playerId) override { Dropped.push_back(playerId); }

    Engine::Random::Generator _random;
    std::deque<Packet> _packets;
    int _step = 0;
};

} // namespace Quarvel
