/*
 * Checks a client and a server that talk through a hub inside the process, without a socket.
 * Callbacks of both ends append to one transcript, Heard, and packets move on only when an end is
 * polled, so each expected string fixes both what arrives and at which poll. The fixture turns
 * random loss and doubling off, and single tests turn one of them fully on, which keeps the
 * results exact.
 */
#include <gtest/gtest.h>

#include "network/transport/local_udp_connect.h"

using namespace Quarvel;

namespace {

using Bytes = std::vector<std::uint8_t>;

/// A server and a client, with everything that they hear written down.
struct Loopback : testing::Test {
    Loopback() {
        Settings.PercentNoSync = Settings.PercentNoDouble = 100;
        Server.Start(5000);
    }
    void Connect() {
        Client.Connect("anywhere", 0, [&] { Heard += "connected "; });
    }
    std::string Take() { return std::exchange(Heard, {}); }

    /// What the next polls bring, a word a poll.
    template<class Connection>
    std::string Polls(int count, void (Connection::*poll)(), Connection& connection) {
        // Ends each poll with a space, so the spaces count the polls: "u r   " means u in the
        // first, r in the second and nothing in the third and fourth.
        for (int i = 0; i < count; i++) {
            (connection.*poll)();
            Heard += ' ';
        }
        return Take();
    }

    SharedMatchSettings Settings;
    LocalUdpConnect Hub{Settings};
    LocalTransportServerConnection Server{Hub};
    LocalTransportClientConnection Client{Hub};
    std::string Heard;
    // Declared last, so they are destroyed first, while Heard and both connections that the
    // callbacks use still exist.
    std::vector<Engine::Subscription> Subscriptions{
        Server.OnConnectPlayer.Subscribe([&](int id) { Heard += "+" + std::to_string(id) + " "; }),
        Server.OnDisconnectPlayer.Subscribe([&](int id) { Heard += "-" + std::to_string(id) + " "; }),
        Server.OnDataReceived.Subscribe([&](int, PacketView packet) { Heard += char(packet[0]); }),
        Client.OnInDataReceived.Subscribe([&](PacketView packet) { Heard += char(packet[0]); }),
        Client.OnDisconnect.Subscribe([&] { Heard += "disconnected "; }),
    };
};

} // namespace

TEST_F(Loopback, ConnectingAndLeavingIsDoneAtOnceAndIdsAreNeverUsedAgain) {
    Connect();
    EXPECT_EQ(Take(), "+0 connected ");
    Client.Disconnect();
    EXPECT_EQ(Take(), "-0 disconnected ");
    Client.Disconnect();
    EXPECT_EQ(Take(), "");
    Connect();
    Connect(); // leaves the old connection without a word to the client
    EXPECT_EQ(Take(), "+1 connected -1 +2 connected ");
    // The server hears of it at once, but the client only at its next poll; hence the transcript
    // has just "-2 " and the flag is checked after GetReserveEvents.
    Server.ForceDisconnect(2);
    EXPECT_EQ(Take(), "-2 ");
    bool isTold = false;
    auto told = Client.OnDisconnect.Subscribe([&] { isTold = true; });
    Client.GetReserveEvents();
    EXPECT_TRUE(isTold);
}

TEST_F(Loopback, PacketsArriveAfterTheirDelayOfPolls) {
    Connect();
    Take();
    Bytes packet{'u'};
    Client.SendData(packet, false);
    packet[0] = 'r'; // what was sent stays as it was
    Client.SendData(packet, true);
    // Towards the server an unreliable packet takes one poll and a reliable one two.
    EXPECT_EQ(Polls(4, &LocalTransportServerConnection::GetReceiveEvents, Server), "u r   ");

    Server.SendPeer(0, Bytes{'u'}, false);
    Server.SendPeer(0, Bytes{'r'}, true);
    Server.SendBroadcast(Bytes{'b'});
    // Towards the client each takes a poll longer: u and the broadcast, which travels as
    // unreliable, come in the second poll and r in the third.
    EXPECT_EQ(Polls(4, &LocalTransportClientConnection::GetReserveEvents, Client), " ub r  ");
}

TEST_F(Loopback, OnlyUnreliablePacketsGetLost) {
    Connect();
    Take();
    // At 0 every unreliable packet is lost, the broadcast included. The client still counts both
    // of its packets as sent, since the loss happens after OnOutDataReceived.
    Settings.PercentNoSync = 0;
    int sent = 0;
    auto counting = Client.OnOutDataReceived.Subscribe([&](PacketView) { sent++; });
    for (bool isReliable : {false, true}) {
        Client.SendData(Bytes{'c'}, isReliable);
        Server.SendPeer(0, Bytes{'s'}, isReliable);
    }
    Server.SendBroadcast(Bytes{'b'});
    EXPECT_EQ(sent, 2);
    EXPECT_EQ(Polls(3, &LocalTransportServerConnection::GetReceiveEvents, Server), " c  ");
    EXPECT_EQ(Polls(4, &LocalTransportClientConnection::GetReserveEvents, Client), "  s  ");
}

TEST_F(Loopback, OnlyUnreliablePacketsOfTheServerComeAgain) {
    Connect();
    Take();
    // At 0 every unreliable packet of the server is doubled: u comes in polls 2, 3 and 4, while r
    // comes once, in poll 3. The client's own packets still arrive once each.
    Settings.PercentNoDouble = 0;
    int latency = 0;
    auto measuring =
        Client.OnNetworkLatencyUpdate.Subscribe([&](int milliseconds) { latency += milliseconds; });
    for (bool isReliable : {false, true}) {
        Client.SendData(Bytes{'c'}, isReliable);
        Server.SendPeer(0, Bytes{isReliable ? std::uint8_t('r') : std::uint8_t('u')}, isReliable);
    }
    EXPECT_EQ(Polls(4, &LocalTransportServerConnection::GetReceiveEvents, Server), "c c   ");
    EXPECT_EQ(Polls(4, &LocalTransportClientConnection::GetReserveEvents, Client), " u ur u ");
    EXPECT_EQ(latency, 4 * 2);
}

TEST_F(Loopback, PacketsOfWhoeverLeftAreDropped) {
    Connect();
    Server.SendPeer(0, Bytes{'s'}, true);
    Client.SendData(Bytes{'c'}, true);
    // Packets are under way in both directions when the server stops, and one more is sent after
    // that. None may reach the connection made after the restart.
    Server.Finish();
    Client.SendData(Bytes{'c'}, true);
    Client.Disconnect();
    Server.Start(5000);
    Connect();
    Take();
    // Id 0 belonged to the client that left. Were it given out again, this packet would arrive in
    // the client's third poll.
    Server.SendPeer(0, Bytes{'s'}, true);
    EXPECT_EQ(Polls(3, &LocalTransportServerConnection::GetReceiveEvents, Server), "   ");
    EXPECT_EQ(Polls(4, &LocalTransportClientConnection::GetReserveEvents, Client), "    ");
}
