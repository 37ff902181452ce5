/*
 * Lets clients talk to the server's transport logic through a local hub, without sockets. The
 * fixture is itself the listener of the logic and keeps a diary: "+3" for a player who joined,
 * "-3" for one who left, and "3 says ..." for his data. Messages only move when Poll is called, so
 * a test sends, polls, and then takes what the clients heard and what the diary says. Taking also
 * empties the record, which keeps the steps of a test apart.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/time/frame_loop.h"
#include "network/match/server_transport_logic.h"
#include "network/transport/local_udp_connect.h"
#include "tests/log_lines.h"

using namespace Quarvel;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// Only a view: the text has to outlive the use of the result.
PacketView BytesOf(std::string_view text) {
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}

/// Knows what a client may send, and writes down what it gets.
struct Client {
    explicit Client(LocalUdpConnect& hub) : Connection(hub) {
        Connection.Connect("", 0, [] {});
    }

    void Send(TransportMessage kind, std::string_view payload) {
        Connection.SendData(TransportMessageParser::Pack(kind, BytesOf(payload)), true);
    }
    void Join(std::string_view player) { Send(TransportMessage::Connect, player); }
    std::vector<std::string> Take() { return std::exchange(Heard, {}); }

    LocalTransportClientConnection Connection;
    TransportMessageParser Parser;
    std::vector<std::string> Heard;
    Engine::Subscription Packets = Connection.OnInDataReceived.Subscribe([this](PacketView packet) {
        // A packet that doesn't yield a message leaves no trace in Heard.
        if (auto message = Parser.Parse(packet))
            Heard.emplace_back(message->Payload.begin(), message->Payload.end());
    });
};

/// The humans 3 and 5, and the bot 7.
struct ServerTransport : testing::Test, IServerTransportListener {
    ServerTransport() {
        Shared.PercentNoSync = Shared.PercentNoDouble = 100;
        Start.IsLocal = true;
        Start.Players = {{.PlayerMatchId = 3}, {.PlayerMatchId = 5}, {.PlayerMatchId = 7, .IsBot = true}};
        Logic.Init(0, Start, *this);
    }

    std::vector<std::uint8_t> ConnectPlayer(int id) override {
        Diary.push_back("+" + std::to_string(id));
        // For a player with one digit this is 13 + 900 = 913 characters, long enough to show
        // whether a big message arrives in full.
        std::string snapshot = "snapshot of " + std::to_string(id) + std::string(900, '.');
        return {snapshot.begin(), snapshot.end()};
    }
    void DisconnectPlayer(int id) override { Diary.push_back("-" + std::to_string(id)); }

    void Poll(std::initializer_list<Client*> clients) {
        // Several rounds, the server first in each, so that a message and the answer to it get
        // through within one call.
        for (int i = 0; i < 4; i++) {
            Logic.GetReceiveEvents();
            for (Client* client : clients)
                client->Connection.GetReserveEvents();
        }
    }
    std::vector<std::string> TakeDiary() { return std::exchange(Diary, {}); }

    SharedMatchSettings Shared;
    ServerMatchSettings Settings;
    // The order of the members matters: the hub refers to Shared, the server connection to the hub
    // and the logic to the server, so each is destroyed before what it uses.
    LocalUdpConnect Hub{Shared};
    LocalTransportServerConnection Server{Hub};
    ServerTransportLogic Logic{{{true, &Server}}, Settings};
    StartData Start;
    std::vector<std::string> Diary;
    Engine::Subscription Data = Logic.OnDataReceived.Subscribe([this](int player, PacketView packet) {
        // The packet has one more byte in front of what the client sent, which is skipped: "early"
        // comes out whole. An empty packet would break this line.
        Diary.push_back(fmt::format("{0} says {1}", player, std::string(packet.begin() + 1, packet.end())));
    });
    LogLines Log;
};

} // namespace

TEST_F(ServerTransport, TheMatchBeginsWhenTheLastHumanHasHisSnapshot) {
    Client first(Hub), second(Hub);
    first.Join(R"({"PlayerMatchId":3})");
    // Sent right behind the joining and before any poll, so the server finds both at once and has
    // to handle them in order.
    first.Send(TransportMessage::Data, "early");
    Poll({&first, &second});
    ASSERT_THAT(first.Heard, ElementsAre(HasSubstr("snapshot of 3")));
    EXPECT_EQ(first.Take()[0].size(), 913u);
    // Player 5 is still missing. The bot 7 never connects and isn't waited for.
    EXPECT_FALSE(Logic.AllPlayersConnected().Done());

    // Data from somebody who hasn't joined is dropped, so the diary below has no entry for it.
    second.Send(TransportMessage::Data, "nobody knows me");
    // A field the server doesn't know must not keep a player out.
    second.Join(R"({"PlayerMatchId":5,"Later":[1]})");
    second.Send(TransportMessage::Data, "hello");
    Poll({&first, &second});
    EXPECT_TRUE(Logic.AllPlayersConnected().Done());
    EXPECT_THAT(TakeDiary(), ElementsAre("+3", "3 says early", "+5", "5 says hello"));

    std::vector<std::uint8_t> datagram{0, 'x'};
    Logic.Send(5, datagram);
    // Drops the snapshot, so that the datagram is all that remains to be heard.
    second.Take();
    Poll({&first, &second});
    EXPECT_THAT(first.Heard, IsEmpty());
    EXPECT_THAT(second.Heard, ElementsAre(HasSubstr("x")));
}

TEST_F(ServerTransport, WhoMakesNoSenseDisturbsNobody) {
    Client player(Hub);
    player.Join(R"({"PlayerMatchId":3})");
    Poll({&player});
    player.Take();
    TakeDiary();
    struct Case {
        TransportMessage Kind;
        std::string_view Payload;
        std::string_view Complaint;
    };
    // In turn: a number that isn't in this match, no number at all, which reads as 0 and isn't in
    // it either, text that is no JSON, a kind that clients may not send, and a kind that doesn't
    // exist. An empty complaint means that the log isn't checked.
    std::vector<Case> cases{
        {TransportMessage::Connect, R"({"PlayerMatchId":9})", ""},
        {TransportMessage::Connect, "{}", ""},
        {TransportMessage::Connect, "\xff{", ""},
        {TransportMessage::SendResult, "{}", "packet of kind 3"},
        {TransportMessage(77), "?", ""},
    };
    for (const Case& bad : cases) {
        Client client(Hub);
        client.Send(bad.Kind, bad.Payload);
        Poll({&client, &player});
        EXPECT_THAT(client.Heard, IsEmpty()) << bad.Payload;
        EXPECT_THAT(TakeDiary(), IsEmpty()) << bad.Payload;
        if (!bad.Complaint.empty()) {
            EXPECT_THAT(Log.Take(), Contains(HasSubstr(std::string(bad.Complaint))));
        }
        client.Connection.Disconnect();
        // Thrown away, so that the next check sees only what the proper player says.
        TakeDiary();
        player.Send(TransportMessage::Data, "still here");
        Poll({&player});
        EXPECT_THAT(TakeDiary(), ElementsAre("3 says still here"));
    }
}

TEST_F(ServerTransport, AReturningPlayerTakesThePlaceOfHisDeadConnection) {
    Client dead(Hub), alive(Hub);
    dead.Join(R"({"PlayerMatchId":3})");
    Poll({&dead});
    // The old connection is still open at this point, as when a client has crashed and the server
    // hasn't noticed yet.
    alive.Join(R"({"PlayerMatchId":3})");
    Poll({&alive});
    EXPECT_THAT(alive.Take(), ElementsAre(HasSubstr("snapshot of 3")));
    dead.Send(TransportMessage::Data, "ghost");
    Poll({&alive});
    dead.Connection.Disconnect();
    // Neither the ghost's data nor his leaving is passed on, and the change of connection isn't
    // reported as a departure.
    EXPECT_THAT(TakeDiary(), ElementsAre("+3", "+3"));
    alive.Connection.Disconnect();
    // No poll is needed here: on the local hub the server hears of a disconnection at once.
    EXPECT_THAT(TakeDiary(), ElementsAre("-3"));
}

TEST_F(ServerTransport, EverybodyGetsTheResultAndSomeTimeToLeave) {
    Client player(Hub), stranger(Hub);
    player.Join(R"({"PlayerMatchId":3})");
    Poll({&player, &stranger});
    player.Take();
    TakeDiary();
    ResultData result;
    result.MatchId = "seven";
    Logic.SendFinish(result);
    Poll({&player, &stranger});
    EXPECT_THAT(player.Take(), ElementsAre(HasSubstr(R"("MatchId":"seven")")));
    // The result also goes to a connection that never said who it is.
    EXPECT_THAT(stranger.Take(), ElementsAre(HasSubstr(R"("MatchId":"seven")")));

    Client late(Hub);
    late.Join(R"({"PlayerMatchId":5})");
    Poll({&late});
    // Whoever joins after the end gets the result in place of a snapshot.
    EXPECT_THAT(late.Take(), ElementsAre(HasSubstr(R"("MatchId":"seven")"))) << "it ended while he was away";
    late.Connection.Disconnect();

    Engine::Task<> clearing = Logic.Clear();
    player.Connection.Disconnect();
    // Clear waits until the last connection is gone, and the stranger counts as well.
    EXPECT_FALSE(clearing.Done());
    stranger.Connection.Disconnect();
    EXPECT_TRUE(clearing.Done());
    EXPECT_THAT(TakeDiary(), IsEmpty()) << "the host isn't told any more";

    Logic.Init(0, Start, *this);
    // Never leaves by himself, so only the time limit can end the clearing. It is still running
    // after 4.9 s and over after 5.1 s.
    Client stubborn(Hub);
    clearing = Logic.Clear();
    Engine::MainLoop().Step(4.9);
    EXPECT_FALSE(clearing.Done());
    Engine::MainLoop().Step(0.2);
    EXPECT_TRUE(clearing.Done());

    // The next match knows nothing of who has stayed.
    Logic.Init(0, Start, *this);
    clearing = Logic.Clear();
    // The stubborn client is still connected, but he belongs to the match before, so there is
    // nobody to wait for.
    EXPECT_TRUE(clearing.Done());
}

TEST_F(ServerTransport, APlayerZeroIsNotMistakenForWhoHasntSaidWhoHeIs) {
    Start.Players[0].PlayerMatchId = 0;
    Logic.Init(0, Start, *this);
    Client zero(Hub), silent(Hub);
    // A missing number reads as 0, which is a valid player in this match.
    zero.Join("{}");
    Poll({&zero});
    std::vector<std::uint8_t> datagram{0, 'x'};
    Logic.Send(0, datagram);
    Poll({&zero, &silent});
    silent.Connection.Disconnect();
    // The silent client is connected too but has no number yet. If that were stored as 0, he would
    // get the datagram here and his leaving would write "-0".
    EXPECT_THAT(silent.Heard, IsEmpty());
    EXPECT_THAT(TakeDiary(), ElementsAre("+0"));
}
