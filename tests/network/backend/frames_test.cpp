/*
 * Checks how protocol messages become bytes and come back, first in memory and then through a real
 * local socket. A FrameServer pushes frames to a TcpConnectionSystem; the fixture notes what
 * arrives in Heard and how connections end in Disconnects, and the tests compare both lists in
 * order. Nothing arrives by itself: after a push a test has to let the main loop run through
 * Until. The last test puts the state machine on top, to time its attempts to reconnect.
 */
#include <gmock/gmock.h>

#include "engine/random/random.h"
#include "foundation/logging/handler_settings.h"
#include "network/backend/protocol/match_messages.h"
#include "network/backend/protocol/social_messages.h"
#include "network/backend/tcp_connection_system.h"
#include "tests/network/backend/scripted_backend.h"
#include "tests/support/frame_server.h"
#include "tests/support/http_server.h"

using namespace Quarvel;
using namespace Quarvel::Protocol;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

using Bytes = std::vector<std::uint8_t>;

// Builds by hand what CreateMessage should give: two bytes of header length, four of body length,
// low byte first, then both texts. A body of 300 bytes is announced as 0x2c 0x01 0 0. The zeros
// are fixed, so the header must stay below 256 bytes and the body below 65536.
Bytes FrameOf(std::string_view header, std::string_view body) {
    Bytes frame{std::uint8_t(header.size()),    0, std::uint8_t(body.size()),
                std::uint8_t(body.size() >> 8), 0, 0};
    for (std::string_view text : {header, body})
        frame.insert(frame.end(), text.begin(), text.end());
    return frame;
}

// An event answers no request, hence the id -1. The text comes back unchanged in Heard, which lets
// a test tell its frames apart.
Bytes Done(const std::string& text) {
    return TcpMessageParser::CreateMessage(-1, MatchDoneEvent{text});
}

bool Until(const std::function<bool()>& condition) {
    return Tests::HttpServer::RunUntil(condition);
}

// Client needs the port of Server, and Events writes to Heard, so the order of the members
// matters. Events stands last and is therefore ended first, before the lists and the client go.
struct BackendSocket : testing::Test {
    BackendSocket() { Connect(); }
    void Connect() {
        // Sessions of an earlier connection would fulfil the wait below before the new one is
        // accepted.
        Server.Sessions.clear();
        auto attempt = Client.Connect(
            [this](const MaybeError& error) { Disconnects.push_back(error ? error->Message : ""); });
        ASSERT_TRUE(Until([&] { return attempt.Done() && !Server.Sessions.empty(); }));
        ASSERT_FALSE(Tests::ValueOf(attempt));
    }
    void Push(Bytes bytes) { Server.Sessions.back().Socket->Send(std::move(bytes)); }

    LogLines Log;
    Tests::FrameServer Server;
    TcpConnectionSystem Client{"localhost", Server.Port()};
    std::vector<std::string> Disconnects, Heard;
    // The text is noted before the throw, so a message that makes the handler fail is still found
    // in Heard.
    Engine::Subscription Events = Client.OnMessage.Subscribe([this](const Message& message) {
        auto* done = std::any_cast<MatchDoneEvent>(&message);
        Heard.emplace_back(done ? done->MatchResultJson : HeaderMapping::NameOf(message));
        if (Heard.back() == "throw") throw std::length_error("thrown");
    });
};

} // namespace

TEST(BackendFrames, AreWrittenAndReadAsTheBackendDoes) {
    // The "é" takes two bytes in UTF-8, so the body length has to count bytes and not characters.
    EXPECT_EQ(TcpMessageParser::CreateMessage(0, RespondToSquadInviteRequest{"é", false}),
              FrameOf(R"({"request_id":0,"type":"respond_to_squad_invite"})",
                      R"({"player_id":"é","accept":false})"));
    EXPECT_EQ(HeaderMapping::Write(LoginBySocialIdRequest{JsonSocialPlatform::GooglePlayServices, "t"}),
              R"({"social_platform":"google_play_services","social_id":"t"})");
    // A squad id that isn't set is written as null and not left out.
    EXPECT_EQ(HeaderMapping::Write(LeaveSquadRequest()), R"({"squad_id":null})");
    // PlayerStats is only a part of messages and has no type name for a header, so it can't be
    // sent by itself.
    EXPECT_THROW(TcpMessageParser::CreateMessage(0, PlayerStats()), std::out_of_range);

    // The reader has to cope with another order of the header's keys, an explicit null and a key
    // that it doesn't know.
    Bytes check = FrameOf(
        R"({"type":"check_matchmaking","request_id":0})",
        R"({"state":"match_ready","potential_match_created":null,"new":1,"match_ready":{"ip_address":"::1","port":7}})");
    auto frame = TcpMessageParser::Parse(check, Sender::Backend);
    EXPECT_EQ(frame.RequestId, 0);
    auto response = std::any_cast<CheckMatchmakingResponse>(frame.Body);
    EXPECT_EQ(response.State, JsonState::MatchReady);
    EXPECT_EQ(response.MatchReady.value().Port, 7);

    Bytes changed = FrameOf(
        R"({"request_id":-1,"type":"squad_changed"})",
        R"({"squad_with_membership_version":{"squad":{"invites":"two_or_more"},"membership_version":4}})");
    frame = TcpMessageParser::Parse(changed, Sender::Backend);
    // The id -1 on the wire is read as no id at all, whereas 0 above is a real one.
    EXPECT_FALSE(frame.RequestId);
    EXPECT_EQ(std::any_cast<SquadChangedEvent>(frame.Body).SquadWithMembershipVersion.Squad.value().Invites,
              SquadInvites::TwoOrMore);
}

TEST_F(BackendSocket, AStreamMayBeCutAtEveryByte) {
    Bytes stream;
    for (const Bytes& frame : {Done("a"), Done("b"), Done("c")})
        stream.insert(stream.end(), frame.begin(), frame.end());
    for (std::size_t cut = 1; cut < stream.size(); cut++) {
        Push({stream.begin(), stream.begin() + cut});
        // False at first and true when asked again, so the loop runs between the two pushes and
        // the client can meet the first part alone.
        Until([frames = 0]() mutable { return frames++ > 0; });
        Push({stream.begin() + cut, stream.end()});
        ASSERT_TRUE(Until([&] { return Heard.size() >= 3; }));
        // Taking the list leaves it empty, so the next cut again waits for three messages of its
        // own.
        ASSERT_THAT(std::exchange(Heard, {}), ElementsAre("a", "b", "c"));
    }
    // Three MiB need the third byte of the body length.
    std::string huge(3 << 20, 'x');
    Push(Done(huge));
    ASSERT_TRUE(Until([&] { return !Heard.empty(); }));
    // Compared by hand, as EXPECT_EQ would print both texts on a failure.
    EXPECT_TRUE(Heard[0] == huge);
}

TEST_F(BackendSocket, ABadFrameCostsOnlyItself) {
    Push(FrameOf(R"({"request_id":-1,"type":"unheard_of"})", "{}"));
    Push(Done("throw"));
    // The fixed seed damages the same bytes in each run, so a failure can be repeated.
    Engine::Random::Generator random(1);
    for (int i = 0; i < 500; i++) {
        // The ids go round through -1, 0 and 1. The last two look like responses, though no
        // request was sent.
        Bytes frame =
            TcpMessageParser::CreateMessage(i % 3 - 1, InvitedToSquadEvent{"a", {"s", 1, {{"b", true}}}});
        // One to four bytes are replaced, from offset 6 on. The lengths before it stay intact, so
        // the reader still knows where the next frame begins and finds the good one.
        for (int changes = 1 + i % 4; changes > 0; changes--)
            frame[random.Next(6, static_cast<int>(frame.size()))] =
                static_cast<std::uint8_t>(random.Next(256));
        Push(frame);
        Push(Done("good"));
    }
    ASSERT_TRUE(Until([&] { return std::ranges::count(Heard, "good") == 500; }));
    EXPECT_THAT(Log.Texts,
                Contains(HasSubstr("Error ProcessMessage there is no message type \"unheard_of\"")));
    EXPECT_THAT(Log.Texts, Contains(HasSubstr("Error ProcessMessage thrown")));
    EXPECT_TRUE(Disconnects.empty());
}

TEST_F(BackendSocket, AnImpossibleLengthEndsTheConnectionAndTheNextBeginsInStep) {
    // The header length 0xffff is -1 as a signed 16-bit number, and 0x80 in the highest byte makes
    // the body length negative. The third body length is 0x04000001, which is 67108865 or 64 MiB
    // and one byte. The '{' left behind must not be read as the start of the next connection's
    // first frame.
    for (Bytes lengths : {Bytes{0xff, 0xff, 9, 0, 0, 0, '{'}, Bytes{2, 0, 0, 0, 0, 0x80, '{'},
                          Bytes{2, 0, 1, 0, 0, 4, '{'}}) {
        Push(lengths);
        ASSERT_TRUE(Until([&] { return !Client.IsConnected(); }));
        Connect();
    }
    Push(Done("again"));
    ASSERT_TRUE(Until([&] { return !Heard.empty(); }));
    EXPECT_THAT(Heard, ElementsAre("again"));
    EXPECT_THAT(Disconnects, ElementsAre(HasSubstr("negative length"), HasSubstr("negative length"),
                                         HasSubstr("announces 67108865 bytes")));
}

TEST_F(BackendSocket, ARequestGetsItsResponseOrTheErrorOfTheDisconnect) {
    // Only the request with id 1 is answered; 0 and 2 stay open until the line is cut.
    Server.OnRequest = [](auto& session, int id, const Message&) {
        if (id == 1) session.Send(id, PingResponse());
    };
    for (int i = 0; i < 3; i++) {
        auto note = [this, i](AnyResult result) {
            Heard.push_back(fmt::format("{0} {1}", i, result.Error ? result.Error->Message : "answered"));
        };
        EXPECT_EQ(Client.Send(PingRequest(), note), i);
    }
    ASSERT_TRUE(Until([&] { return !Heard.empty(); }));
    // Dropping the sessions ends the connection from the server's side. The open requests then
    // fail in the order in which they were sent.
    Server.Sessions.clear();
    ASSERT_TRUE(Until([&] { return !Disconnects.empty(); }));
    EXPECT_THAT(Heard, ElementsAre("1 answered", "ping", HasSubstr("0 Error OnReceiveCallback"),
                                   HasSubstr("2 Error OnReceiveCallback")));
    Connect();
    // The ids go on counting over a new connection, so 3 follows 2.
    EXPECT_EQ(Client.Send(PingRequest(), [](AnyResult) {}), 3);
}

TEST(BackendConnection, ARefusedAttemptIsFollowedByTwoWaits) {
    LogHandler::SetSettings(Engine::Json::Read<HandlerSettings>(R"({"_defaultTypes": 2})")); // warnings
    Tests::ScriptedBackend parts;
    // The server is a temporary and gone at the end of this statement, so nobody listens on its
    // port and the attempt is refused.
    TcpConnectionSystem socket("127.0.0.1", Tests::FrameServer().Port());
    TcpNetworkStateMachine machine(&socket, parts.Auth);
    machine.Init();
    // Both waits are added up: 1.5, 6 and 10 seconds. The machine must still be disconnected 0.1
    // seconds before that, and connecting at most 0.15 seconds after it.
    for (double waits : {0.5 + 1, 2.0 + 4, 5.0 + 5}) {
        ASSERT_TRUE(Until([&] { return machine.CurrentState().Get() == NetworkState::Disconnected; }));
        Tests::Pass(waits - 0.1);
        EXPECT_EQ(machine.CurrentState().Get(), NetworkState::Disconnected);
        for (int i = 0; i < 5 && machine.CurrentState().Get() == NetworkState::Disconnected; i++)
            Tests::Pass(0.05);
        ASSERT_EQ(machine.CurrentState().Get(), NetworkState::Connecting) << waits;
    }
    EXPECT_THAT(parts.Log.Texts, Contains(HasSubstr("OnConnectCallback Connection refused")));
    EXPECT_THAT(parts.Log.Texts, testing::Not(Contains(HasSubstr("Unhandled trigger"))));
    // The settings are shared by the whole process, so later tests need the defaults back.
    LogHandler::SetSettings(HandlerSettings());
}
