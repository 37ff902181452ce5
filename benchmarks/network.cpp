// Whether players stay on a bad road: a server and ten clients exchange a datagram each step for a minute (or
// as many seconds as the first word says), with 20 % lost each way and 200 ms there and back, while a
// stranger sends 1,000 oversized datagrams a second.
#include <list>

#include "benchmarks/measure.h"
#include "network/transport/net_transport_connection.h"
#include "tests/support/udp_relay.h"

using namespace Quarvel;
using namespace std::chrono_literals;

namespace {

struct Client {
    Client(const SharedMatchSettings& settings, int serverPort)
        : Road(serverPort, 0.2, 100ms), Connection(settings) {}

    /// Like a player, it tries until it is in.
    void Step(PacketView datagram) {
        if (!std::exchange(HasAsked, true))
            Connection.Connect("127.0.0.1", Road.Port(), [this] { IsIn = true; });
        Connection.GetReserveEvents();
        Connection.SendData(datagram, false);
    }

    UdpRelay Road;
    NetTransportClientConnection Connection;
    bool HasAsked = false, IsIn = false;
    int Drops = 0, Received = 0;
    Engine::Subscription Data = Connection.OnInDataReceived.Subscribe([this](PacketView) { Received++; });
    Engine::Subscription Loss = Connection.OnDisconnect.Subscribe([this] {
        Drops += IsIn;
        HasAsked = IsIn = false;
    });
};

} // namespace

int main(int count, char** words) {
    constexpr auto StepTime = 20ms;
    int steps = (count > 1 ? std::stoi(words[1]) : 60) * 50;
    SharedMatchSettings settings;
    NetTransportServerConnection server(settings, NetTransportServerConnection::Reach::ThisMachine);
    const int port = server.Start(UdpSocket().Port);
    std::list<Client> clients;
    for (int i = 0; i < 10; i++)
        clients.emplace_back(settings, port);

    UdpSocket stranger;
    std::vector<std::uint8_t> datagram(300), oversized(5000);
    auto next = std::chrono::steady_clock::now();
    auto step = [&] {
        for (int i = 0; i < 20; i++)
            stranger.Send(oversized, port);
        server.GetReceiveEvents();
        server.SendBroadcast(datagram);
        for (Client& client : clients)
            client.Step(datagram);
        std::this_thread::sleep_until(next += StepTime);
    };
    for (int i = 0; !std::ranges::all_of(clients, &Client::IsIn); i++) {
        if (i == 3000) return std::puts("not all clients have come in"), 1;
        step();
    }
    for (Client& client : clients)
        client.Received = 0;
    for (int i = 0; i < steps; i++)
        step();

    int drops = 0, received = 0;
    for (const Client& client : clients) {
        drops += client.Drops;
        received += client.Received;
    }
    Report("dropped", drops, "clients");
    Report("arrived", 100.0 * received / steps / clients.size(), "%");
}
