/*
 * Runs the UDP client and server connections against each other on the loopback address, inside
 * one process and mostly from one test thread. Until is the motor: each round it polls the server
 * and then every joined player, and the subscriptions turn what arrives into counters and vectors
 * that the test conditions read. Where the network has to misbehave, a player joins through a
 * relay's port instead of the server's, and the test sets the relay's flags. Time is real here, so
 * the waiting limits only make sense next to the timeouts that a test puts into Settings.
 */
#include <numeric>
#include <thread>

#include <gtest/gtest.h>

#include "network/transport/net_transport_connection.h"
#include "network/transport/udp_host.h"
#include "tests/log_lines.h"
#include "tests/support/udp_relay.h"

using namespace Quarvel;
using namespace std::chrono_literals;

namespace {

using Bytes = std::vector<std::uint8_t>;

// A client together with a record of what happened to it. The handlers capture this, so a Player
// must stay where it was built. The constructor connects in its body, after the subscriptions have
// been made, so no early event is missed.
struct Player {
    Player(const SharedMatchSettings& settings, int port) : Connection(settings) { Connect(port); }
    void Connect(int port) {
        // Callbacks adds up over all attempts of the same Player, because a test may call Connect
        // again after a rejection.
        Connection.Connect("127.0.0.1", port, [this] { Callbacks++; });
    }

    NetTransportClientConnection Connection;
    int Callbacks = 0;
    int Disconnects = 0;
    std::vector<Bytes> Received;
    // Declared last, so it is built after the connection and the counters it refers to, and is
    // destroyed before them.
    std::vector<Engine::Subscription> Subscriptions{
        Connection.OnDisconnect.Subscribe([this] { Disconnects++; }),
        Connection.OnInDataReceived.Subscribe(
            [this](PacketView packet) { Received.emplace_back(packet.begin(), packet.end()); }),
    };
};

struct UdpTransport : testing::Test {
    UdpTransport() {
        Settings.Client.UpdateTime = Settings.Server.UpdateTime = 2;
        Server.Start(Port);
    }
    Player& Join(int port = 0) {
        // Port 0 stands for the server's own port. The vector holds pointers, so the returned
        // reference stays valid when later joins make it grow.
        return *Players.emplace_back(std::make_unique<Player>(Settings, port ? port : Port));
    }
    /// Polls everybody until the condition holds.
    bool Until(const std::function<bool()>& condition, std::chrono::milliseconds limit = 10s) {
        // The condition is tested before the first poll and once per round after that, about a
        // millisecond apart. A condition with side effects therefore acts as a steady sender, and
        // one that is constantly false simply polls for the whole limit.
        auto end = std::chrono::steady_clock::now() + limit;
        while (!condition()) {
            if (std::chrono::steady_clock::now() > end) return false;
            Server.GetReceiveEvents();
            for (auto& player : Players)
                player->Connection.GetReserveEvents();
            std::this_thread::sleep_for(1ms);
        }
        return true;
    }

    SharedMatchSettings Settings;
    // The temporary socket is gone when this initialiser ends, which leaves its port number free
    // for Server.Start in the constructor body.
    int Port = UdpSocket().Port;
    NetTransportServerConnection Server{Settings};
    std::vector<int> Connected, Disconnected;
    std::vector<Bytes> Received;
    std::vector<Engine::Subscription> Subscriptions{
        Server.OnConnectPlayer.Subscribe([this](int id) { Connected.push_back(id); }),
        Server.OnDisconnectPlayer.Subscribe([this](int id) { Disconnected.push_back(id); }),
        Server.OnDataReceived.Subscribe(
            [this](int, PacketView packet) { Received.emplace_back(packet.begin(), packet.end()); }),
    };
    // Declared last, so the clients are destroyed while the server and the vectors its handlers
    // write to still exist.
    std::vector<std::unique_ptr<Player>> Players;
};

} // namespace

TEST_F(UdpTransport, LongDatagramsArriveWholeOrNotAtAll) {
    UdpRelay relay(Port);
    Player& player = Join(relay.Port());
    ASSERT_TRUE(Until([&] { return player.Callbacks == 1; }));

    // No packet is lost by ourselves, however long it is.
    Bytes datagram(1000);
    // The values wrap after 255, so byte 256 is 0 again. A piece that is missing or put in the
    // wrong place nearly always shows in the comparison.
    std::iota(datagram.begin(), datagram.end(), 0);
    for (int i = 0; i < 100; i++) {
        Server.SendPeer(Connected[0], datagram, false);
        // Waiting for each datagram before sending the next means that a burst can't be blamed for
        // a loss: with i = 0 one must have arrived, with i = 99 a hundred.
        ASSERT_TRUE(Until([&] { return player.Received.size() > static_cast<std::size_t>(i); })) << i;
    }
    EXPECT_EQ(player.Received, std::vector<Bytes>(100, datagram));
    // 576 bytes is what every IPv4 host must accept; 20 bytes of IP header and 8 of UDP header
    // leave 548. A datagram of 1000 bytes therefore has to travel in several pieces.
    EXPECT_LE(relay.Longest, 576u - 28u) << "too long for a host that accepts only what it must";

    // What gets lost is only sent again if it must arrive.
    player.Received.clear();
    relay.IsCut = true;
    Server.SendPeer(Connected[0], datagram, false);
    Server.SendPeer(Connected[0], Bytes{1}, true);
    // Nobody needs the result, the call only keeps both sides polled while the line is cut, so
    // that the first transmission of both packets is lost.
    Until([] { return false; }, 50ms);
    relay.IsCut = false;
    EXPECT_TRUE(Until([&] { return !player.Received.empty(); }));
    // The reliable packet has arrived by now. These 100 ms give the unreliable one time to turn up
    // too, which the exact comparison below would reveal.
    Until([] { return false; }, 100ms);
    EXPECT_EQ(player.Received, std::vector<Bytes>{{1}});
}

TEST_F(UdpTransport, ADamagedNumberKeepsNoOtherPacketOut) {
    UdpRelay relay(Port);
    Player& player = Join(relay.Port());
    ASSERT_TRUE(Until([&] { return player.Callbacks == 1; }));
    for (int round = 0; round < 20; round++) {
        relay.DamagedByte = 5; // behind the number come two bytes of length and the packet's only one
        player.Connection.SendData(Bytes{1}, false);
        // The relay sets the field back to 0 once it has done its damage, so the next packet is
        // certain to pass unharmed.
        Until([&] { return relay.DamagedByte == 0; });
        Received.clear();
        player.Connection.SendData(Bytes{2}, false);
        // Only the last packet is compared, because the damaged one may still be delivered after
        // the clearing. The short limit matters: the packet is unreliable and is sent just once
        // per round.
        EXPECT_TRUE(Until([&] { return !Received.empty() && Received.back() == Bytes{2}; }, 500ms)) << round;
    }
}

TEST_F(UdpTransport, ReliablePacketsArriveInOrder) {
    Player& player = Join();
    player.Connection.SendData(Bytes{1}, true); // too early: dropped
    ASSERT_TRUE(Until([&] { return player.Callbacks == 1; }));
    EXPECT_EQ(Connected.size(), 1u);

    int sent = 0;
    // Subscribed after the early packet, so the hundred sends below are what it counts.
    auto counting = player.Connection.OnOutDataReceived.Subscribe([&](PacketView) { sent++; });
    std::vector<Bytes> toServer, toClient;
    for (std::uint8_t i = 0; i < 100; i++) {
        // Packet i consists of 1 + i bytes of the value i, so lengths run from 1 to 100 and a
        // swapped, cut or merged packet differs from its neighbours.
        toServer.push_back(Bytes(1 + i, i));
        player.Connection.SendData(toServer.back(), true);
        toClient.push_back(Bytes(509, i));
        Server.SendPeer(Connected[0], toClient.back(), true);
    }
    EXPECT_TRUE(Until([&] { return Received.size() == 100 && player.Received.size() == 100; }));
    // This also proves that the early packet was dropped and not queued, since a queued {1} would
    // stand in front of {0}.
    EXPECT_EQ(Received, toServer);
    EXPECT_EQ(player.Received, toClient);
    EXPECT_EQ(sent, 100);
    EXPECT_EQ(player.Callbacks, 1);
}

TEST_F(UdpTransport, WhoeverHasNoKeyIsTurnedAwayAndDisturbsNobody) {
    Player& friendly = Join();
    ASSERT_TRUE(Until([&] { return friendly.Callbacks == 1; }));

    // A copy, because the friendly client and the server keep using the fixture's settings.
    SharedMatchSettings wrong = Settings;
    wrong.ConnectionKey = "another-match-key";
    Player stranger(wrong, Port);
    UdpSocket garbage;
    // Lengths start at 0, so an empty datagram is among them. The filling byte changes with the
    // length: 9 * 31 = 279 becomes 23.
    for (std::size_t length = 0; length < 300; length++)
        garbage.Send(Bytes(length, static_cast<std::uint8_t>(length * 31)), Port);
    EXPECT_TRUE(Until([&] {
        // The stranger isn't in Players, so Until doesn't poll it and the condition has to.
        stranger.Connection.GetReserveEvents();
        return stranger.Disconnects == 1;
    }));
    EXPECT_EQ(stranger.Callbacks, 0);
    EXPECT_EQ(Connected.size(), 1u);

    friendly.Connection.SendData(Bytes{7}, true);
    // The whole list is compared, so anything of the garbage that got through as data would fail
    // here.
    EXPECT_TRUE(Until([&] { return Received == std::vector<Bytes>{{7}}; }));
    EXPECT_EQ(friendly.Disconnects, 0);
}

TEST_F(UdpTransport, WhoeverKeepsHisKeyOrFloodsTheServerIsDropped) {
    Settings.Server.DisconnectTimeout = 300;
    // Started again so that it runs with the shorter timeout.
    Server.Start(Port);
    // A bare host connects on the transport level but sends no key, which a
    // NetTransportClientConnection couldn't leave out.
    UdpHost silent(Settings.Client, 0, 1);
    int server = silent.Connect("127.0.0.1", Port);
    std::vector<UdpHost::Event> heard;
    EXPECT_TRUE(Until([&] {
        for (auto& event : silent.Poll())
            if (event.What != UdpHost::Kind::Latency) heard.push_back(std::move(event));
        return heard.size() == 2;
    }));
    EXPECT_EQ(heard.back().Reason, DisconnectReason::Rejected);
    EXPECT_FALSE(silent.Send(server, Bytes{1}, true));

    Player& player = Join();
    ASSERT_TRUE(Until([&] { return player.Callbacks == 1; }));
    // The server isn't polled in this loop, so nothing takes the packets off its hands. Up to
    // 10000 packets of 10000 bytes are tried, and the first disconnection ends the loop.
    for (int i = 0; i < 10000 && player.Disconnects == 0; i++) {
        player.Connection.SendData(Bytes(10000), true);
        player.Connection.GetReserveEvents();
        std::this_thread::sleep_for(1ms);
    }
    EXPECT_EQ(player.Disconnects, 1);
    Server.GetReceiveEvents();
    // Equal lists mean that the flooding player was reported on both sides, while the silent
    // host's end wasn't reported without a beginning.
    EXPECT_EQ(Disconnected, Connected);
}

TEST_F(UdpTransport, StrangersWhoOnlyKnockKeepNobodyOut) {
    Player& inside = Join();
    ASSERT_TRUE(Until([&] { return inside.Callbacks == 1; }));

    UdpSocket ear; // hears how a client knocks
    Join(ear.Port).Connection.GetReserveEvents();
    Bytes knock(100);
    // recv returns the length of the datagram, which trims the buffer to exactly what the client
    // sent.
    knock.resize(recv(ear.Handle, knock.data(), knock.size(), 0));
    std::vector<std::unique_ptr<UdpSocket>> strangers;
    // The sockets are kept in the vector so that each of the 600 goes on holding a port of its own
    // and looks like a different client.
    for (int i = 0; i < 600; i++)
        strangers.emplace_back(std::make_unique<UdpSocket>())->Send(knock, Port);

    Player& late = Join();
    std::size_t next = 0;
    // Until calls this once per round, so the strangers keep knocking in turn, starting over after
    // the 600th, while the late client tries to get in.
    auto isIn = [&] {
        strangers[next++ % strangers.size()]->Send(knock, Port); // a thousand a second
        return late.Callbacks == 1;
    };
    EXPECT_TRUE(Until(isIn, 2500ms));
    EXPECT_EQ(inside.Disconnects, 0);
}

TEST_F(UdpTransport, EachEstimateOfTheLatencyIsToldOnce) {
    UdpRelay relay(Port, 0, 20ms);
    Player& player = Join(relay.Port());
    std::vector<int> estimates;
    auto latency =
        player.Connection.OnNetworkLatencyUpdate.Subscribe([&](int ping) { estimates.push_back(ping); });
    // Some 1500 ms of polling at about one round per millisecond: if an estimate were repeated at
    // each poll, far more than ten would be counted.
    Until([] { return false; }, 1500ms);
    EXPECT_GE(estimates.size(), 3u);
    EXPECT_LE(estimates.size(), 10u);
    // The relay's delay of 20 ms applies on the way there and on the way back, so no honest round
    // trip is below 40.
    for (int ping : estimates)
        EXPECT_TRUE(ping >= 40 && ping < 200) << ping;
}

TEST_F(UdpTransport, AClientIsAcceptedAtTheFirstPollAfterItsKeyArrived) {
    Player& player = Join();
    auto end = std::chrono::steady_clock::now() + 300ms;
    // Until would poll the server as well. Here only the client is polled, so that its key has
    // arrived long before the server looks for the first time.
    while (std::chrono::steady_clock::now() < end) {
        player.Connection.GetReserveEvents();
        std::this_thread::sleep_for(1ms);
    }
    EXPECT_TRUE(Connected.empty());
    Server.GetReceiveEvents();
    EXPECT_EQ(Connected.size(), 1u);
}

TEST_F(UdpTransport, TheEleventhClientIsRejectedUntilSomebodyLeaves) {
    for (int i = 0; i < 10; i++)
        Join();
    ASSERT_TRUE(Until([&] { return Connected.size() == 10; }));
    Player& late = Join();
    ASSERT_TRUE(Until([&] { return late.Disconnects == 1; }));
    EXPECT_EQ(late.Callbacks, 0);

    Players[3]->Connection.Disconnect();
    // Leaving has to be known to the server before the next attempt, or the place would still
    // count as taken.
    ASSERT_TRUE(Until([&] { return Players[3]->Disconnects == 1 && Disconnected.size() == 1; }));
    late.Connect(Port);
    // Connected only ever grows, so the newcomer makes it 11 although just ten are inside.
    EXPECT_TRUE(Until([&] { return late.Callbacks == 1 && Connected.size() == 11; }));

    int kicked = Connected[0];
    Server.ForceDisconnect(kicked);
    EXPECT_TRUE(Until([&] { return Disconnected.back() == kicked; }));
    Server.Finish();
    EXPECT_TRUE(Until([&] {
        // More than zero instead of exactly one, because the late client had been rejected once
        // before it got in.
        return std::all_of(Players.begin(), Players.end(),
                           [](auto& player) { return player->Disconnects > 0; });
    }));
}

TEST_F(UdpTransport, AnAttemptEndsWhenNobodyListensOrItIsGivenUp) {
    Player& lost = Join(UdpSocket().Port);
    EXPECT_TRUE(Until([&] { return lost.Disconnects == 1; }, 1s))
        << "the system says at once that nobody listens";
    // The callback has run although no connection came about, while after a rejection or a timeout
    // it has not. Callbacks alone is thus no proof of success.
    EXPECT_EQ(lost.Callbacks, 1);

    // An open socket that never answers: the system has nothing to report, so only giving up or
    // the timeout can end the attempt.
    UdpSocket silent;
    Player& impatient = Join(silent.Port);
    impatient.Connection.Disconnect();
    // Disconnect doesn't call the handlers itself, they hear of it at a later poll.
    EXPECT_EQ(impatient.Disconnects, 0);
    EXPECT_TRUE(Until([&] { return impatient.Disconnects == 1; }, 1s));

    Settings.Client.DisconnectTimeout = 200;
    Player& patient = Join(silent.Port);
    EXPECT_TRUE(Until([&] { return patient.Disconnects == 1; }, 2s));
    EXPECT_EQ(impatient.Callbacks + patient.Callbacks, 0);
}

TEST_F(UdpTransport, OnlySilenceEndsAConnectionNotALongFrame) {
    Settings.Client.DisconnectTimeout = Settings.Server.DisconnectTimeout = 700;
    Server.Start(Port);
    UdpRelay relay(Port);
    Player& player = Join(relay.Port());
    ASSERT_TRUE(Until([&] { return player.Callbacks == 1; }));
    // Nobody polls for more than twice the timeout, as in a very long frame, and the connection
    // must survive it.
    std::this_thread::sleep_for(1500ms);
    EXPECT_FALSE(Until([&] { return player.Disconnects + Disconnected.size() > 0; }, 300ms));

    relay.IsCut = true;
    auto cut = std::chrono::steady_clock::now();
    EXPECT_TRUE(Until([&] { return player.Disconnects == 1 && Disconnected.size() == 1; }));
    EXPECT_LT(std::chrono::steady_clock::now() - cut, 1000ms);
    // Both ends have been told once, which makes 2. A sum above that would be a repeated report.
    EXPECT_FALSE(Until([&] { return player.Disconnects + Disconnected.size() > 2; }, 300ms));
}

TEST_F(UdpTransport, AProcessThatStoodStillHasLostNobody) {
    // The whole structs are replaced, so the fixture's UpdateTime of 2 goes too.
    Settings.Client = Settings.Server = {.DisconnectTimeout = 700, .UpdateTime = 60'000}; // no thread helps
    Server.Start(Port);
    Player& player = Join();
    ASSERT_TRUE(Until([&] { return player.Callbacks == 1; }));
    Server.GetReceiveEvents(); // nothing is on its way
    std::this_thread::sleep_for(1500ms);
    // The polling lasts longer than the timeout of 700, so a connection that is quietly dead would
    // be noticed as well.
    EXPECT_FALSE(Until([&] { return player.Disconnects + Disconnected.size() > 0; }, 1000ms));
}

TEST_F(UdpTransport, HandlersMayStartAnew) {
    Player& player = Join();
    auto again = player.Connection.OnDisconnect.Subscribe([&] {
        // This relies on the Player's own subscription having counted the disconnection first. The
        // check for 1 keeps it from reconnecting for ever.
        if (player.Disconnects == 1) player.Connect(Port);
    });
    auto restart = Server.OnConnectPlayer.Subscribe([&](int) {
        // The server is restarted from inside its own event, but only for the first client;
        // without the check every accepted client would cause another restart.
        if (Connected.size() == 1) Server.Start(Port);
    });
    EXPECT_TRUE(Until([&] { return player.Callbacks == 1 && Connected.size() == 2; }));
}

TEST_F(UdpTransport, WhoIsStillHeardStaysThoughNoAcknowledgementComes) {
    Settings.Client.DisconnectTimeout = 1000;
    // The server hears nothing from the player below, so its own timeout has to be far away or it
    // would end the connection first.
    Settings.Server.DisconnectTimeout = 60000;
    Server.Start(Port);
    UdpRelay relay(Port);
    Player& player = Join(relay.Port());
    ASSERT_TRUE(Until([&] { return player.Callbacks == 1; }));
    relay.IsCutToServer = true;
    // Broadcasts in every round, so the client hears the server constantly while nothing it sends
    // gets there. After 2500 ms, well over its timeout of 1000, it must still be connected.
    auto talk = [&] {
        Server.SendBroadcast(Bytes{1});
        return player.Disconnects > 0;
    };
    EXPECT_FALSE(Until(talk, 2500ms));
    relay.IsCut = true;
    EXPECT_TRUE(Until(talk));
}

TEST_F(UdpTransport, AStrangersOversizedDatagramsDisturbNobody) {
    LogLines log;
    Player& player = Join();
    UdpSocket stranger;
    ASSERT_TRUE(Until([&] {
        for (int i = 0; i < 5; i++)
            stranger.Send(Bytes(5000), Port);
        player.Connection.SendData(Bytes{1}, true);
        // Packets sent before the player is connected don't count, so reaching 20 takes at least
        // 20 rounds and thus 100 oversized datagrams.
        return Received.size() >= 20;
    }));
    EXPECT_TRUE(log.Texts.empty());
}

TEST_F(UdpTransport, AServerIsFoundByItsName) {
    Player& player = Join();
    // Replaces the attempt that Join began. Assigning 7 instead of counting tells this callback
    // from the first one, which would leave 1, or 8 if it came later.
    player.Connection.Connect("localhost", Port, [&] { player.Callbacks = 7; });
    EXPECT_TRUE(Until([&] { return player.Callbacks == 7 && !Connected.empty(); }));
}

TEST_F(UdpTransport, AClientsOwnHostIsForThisMachineOnly) {
    LogLines log;
    // Frees the port for the server that is to be reachable from this machine only.
    Server.Finish();
    NetTransportServerConnection own(Settings, NetTransportServerConnection::Reach::ThisMachine);
    own.Start(Port);
    Player& player = Join();
    player.Connection.Connect("127.0.0.2", Port, [] {}); // another address of this machine
    ASSERT_TRUE(Until([&] { return player.Disconnects == 1; }));
    EXPECT_EQ(player.Connection.Reason(), DisconnectReason::HostUnreachable);
}

TEST_F(UdpTransport, AClientsOwnHostTakesAnotherPortWhenItsOwnIsTaken) {
    NetTransportServerConnection own(Settings, NetTransportServerConnection::Reach::ThisMachine);
    int joined = 0;
    auto joining = own.OnConnectPlayer.Subscribe([&](int) { joined++; });
    // Start returns the port it really got, and the client needs that one.
    Join(own.Start(Port)); // which another server has
    EXPECT_TRUE(Until([&] {
        // Until polls only the fixture's server, so this one is polled here.
        own.GetReceiveEvents();
        return joined == 1;
    }));
}
