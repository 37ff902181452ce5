/*
 * Runs a server and its clients in one thread and carries their datagrams through a queue of
 * packets. Both sides send through Post, which applies the faults and sets the step when a packet
 * is due. Deliver hands over what is due when the receiving side asks for it through its listener.
 * Time moves only in BeginStep, and the faults come from a seeded generator, so a test can be
 * repeated.
 */
#include "tests/support/test_match.h"

namespace Quarvel {

namespace {

std::vector<std::uint8_t> ToBytes(PacketView view) {
    return {view.begin(), view.end()};
}

} // namespace

TestMatch::Client::Client(TestMatch& match, int playerId) : Match(match), PlayerId(playerId) {
    Handler = match.Factory.CreatePresentation(playerId, false, match.Settings.FixedTime, {});
    Handler->Init(*this);
}

void TestMatch::Client::Send(Datagram datagram) {
    // Noted before the faults apply, so a test sees the input even if the packet is lost.
    Match.LastInput = ToBytes(datagram);
    Match.Post({Match._step, this, true, Match.LastInput});
}

TestMatch::TestMatch(NetworkFaults faults, int seed) : Faults(faults), _random(seed) {
    Settings.PackageBits = 24;
    Settings.TimeBits = 24;
    Server = Factory.CreateLogic(false, {});
    Server->Init(*this);
}

TestMatch::Client& TestMatch::AddClient(int playerId) {
    Server->Creator().Storage().BindPlayerId(playerId, PlayerEntity(playerId));
    return *Clients.emplace_back(std::make_unique<Client>(*this, playerId));
}

void TestMatch::Connect(Client& client) {
    // Set before the handshake, because Post drops packets of a client that isn't connected.
    client.IsConnected = true;
    std::vector<std::uint8_t> snapshot = Server->Connect(client.PlayerId);
    client.Handler->Connect(snapshot);
}

void TestMatch::Cut(Client& client) {
    // Cleared first, so that whatever the handler sends while disconnecting is dropped too.
    // Packets under way are erased in both directions, or they would turn up after a new Connect.
    client.IsConnected = false;
    std::erase_if(_packets, [&](const Packet& packet) { return packet.Peer == &client; });
    client.Handler->Disconnect();
}

// The server's cycle ends before the clients' frame, so a packet without delay that was sent in
// this step can reach them in the same step.
void TestMatch::Step(Engine::FunctionRef<void()> simulate) {
    BeginStep();
    simulate();
    Server->Process().EndCycle();
    Frame();
}

void TestMatch::BeginStep() {
    _step++;
    Clock.Advance(Settings.FixedTime);
    Server->Process().StartCycle(Settings.FixedTime);
}

void TestMatch::Frame() {
    for (auto& client : Clients)
        if (client->IsConnected) client->Handler->Update();
}

void TestMatch::Steps(int count) {
    for (int i = 0; i < count; i++)
        Step([] {});
}

void TestMatch::Post(Packet packet) {
    if (!packet.Peer->IsConnected) return;
    // The chance of doubling applies only to packets that aren't lost. With Lost 0.1 and Doubled
    // 0.5, 10% vanish, 45% arrive twice and 45% once.
    int copies = _random.NextDouble() < Faults.Lost ? 0 : _random.NextDouble() < Faults.Doubled ? 2 : 1;
    for (int i = 0; i < copies; i++) {
        _packets.push_back(packet);
        // Each copy draws its own delay, so packets can overtake one another. The upper bound is
        // exclusive, hence the 1.
        _packets.back().Due += _random.Next(Faults.MinDelay, Faults.MaxDelay + 1);
        // Without damage no number is drawn, so the other faults of a seed don't depend on this
        // one.
        if (Faults.Damaged == 0 || _random.NextDouble() >= Faults.Damaged) continue;
        auto& bytes = _packets.back().Bytes;
        bytes[_random.Next(static_cast<int>(bytes.size()))] ^= 1 << _random.Next(8);
    }
}

void TestMatch::Deliver(Client* client) {
    // The index stays after an erase, because the next packet has moved into its place.
    for (std::size_t i = 0; i < _packets.size();) {
        bool isMine = client ? !_packets[i].ToServer && _packets[i].Peer == client : _packets[i].ToServer;
        if (!isMine || _packets[i].Due > _step) {
            i++;
            continue;
        }
        // Taken out of the queue before it is handed over, since the receiver may post new packets
        // to it.
        Packet packet = std::move(_packets[i]);
        _packets.erase(_packets.begin() + i);
        if (client)
            client->Handler->Receive(packet.Bytes);
        else
            Server->Receive(packet.Peer->PlayerId, packet.Bytes);
    }
}

void TestMatch::Send(int playerId, Datagram datagram) {
    Sent.push_back(ToBytes(datagram));
    for (auto& client : Clients)
        if (client->PlayerId == playerId) Post({_step, client.get(), false, ToBytes(datagram)});
}

// Sent therefore holds what the server has sent since it last asked for input.
void TestMatch::GetReceive() {
    Sent.clear();
    Deliver(nullptr);
}

} // namespace Quarvel
