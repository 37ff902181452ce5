/*
 * Drives the connection of a match through joining, loss, retry, result and leaving, with a
 * scripted transport below it and a diary of calls above it. The test plays the server by raising
 * the transport's events, directly or through polls, and the connection turns them into calls on
 * the presentation manager and into status changes. Retries and time limits run on the shared main
 * loop, so a test must step it to see them. The last test puts the whole match processor on top,
 * with a real snapshot.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/time/frame_loop.h"
#include "foundation/contracts/result_data.h"
#include "network/match/match_presentation_processor.h"
#include "tests/log_lines.h"
#include "tests/support/test_match.h"

using namespace Quarvel;
using Engine::MainLoop;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// A server that answers as it is told.
struct Transport : ITransportClientConnection {
    void SendData(PacketView packet, bool) override { Sent.emplace_back(packet.begin(), packet.end()); }
    void Connect(const std::string&, int, std::function<void()> callback) override {
        // Noted even when nobody answers, so tests can check how many attempts were made and how
        // far apart.
        Attempts.push_back(MainLoop().Clock.Time);
        if (IsUp) callback();
    }
    void Disconnect() override { IsLeft = true; }
    void GetReserveEvents() override {
        // The loss is reported again on every such poll, not just once. A replay keeps silent
        // about having left, so whoever waits for that report needs a time limit.
        if (!IsUp || (IsLeft && !IsReplay)) OnDisconnect();
    }
    void Restore(std::string_view snapshot) {
        // A snapshot may take several packets; they are handed over in order, as the wire would
        // bring them.
        for (const auto& packet : TransportMessageParser::PackRestore(
                 {reinterpret_cast<const std::uint8_t*>(snapshot.data()), snapshot.size()}))
            OnInDataReceived(packet);
    }
    void Finish(std::string_view result) {
        OnInDataReceived(TransportMessageParser::Pack(
            TransportMessage::SendResult,
            {reinterpret_cast<const std::uint8_t*>(result.data()), result.size()}));
    }

    bool IsUp = true, IsLeft = false, IsReplay = false;
    std::vector<double> Attempts;
    std::vector<std::string> Sent;
};

/// It lets everybody in at once, with this snapshot.
struct WillingTransport : Transport {
    void Connect(const std::string& address, int port, std::function<void()> callback) override {
        // IsLeft is cleared first, or later polls would go on reporting a loss. The snapshot waits
        // for the next poll and isn't delivered inside Connect.
        IsLeft = false;
        _isAsked = true;
        Transport::Connect(address, port, callback);
    }
    void GetReserveEvents() override {
        // The exchange clears the flag before restoring, so each Connect brings the snapshot once
        // and later polls behave as in Transport.
        std::exchange(_isAsked, false) ? Restore(Snapshot) : Transport::GetReserveEvents();
    }

    std::string Snapshot;

private:
    bool _isAsked = false;
};

struct Manager : IPresentationSyncManager {
    void Init(IPresentationSyncListener& listener) override {
        Listener = &listener;
        Diary.push_back("init");
    }
    bool Connect(PacketView snapshot) override {
        Diary.emplace_back(snapshot.begin(), snapshot.end());
        return true;
    }
    void Disconnect() override { Diary.push_back("disconnect"); }
    void Receive(PacketView) override { Diary.push_back("data"); }
    // Polling runs through here: the manager asks its listener for the network's events. Init must
    // have set Listener before.
    void Update() override { Listener->GetReserveEvents(); }
    void UpdateFixed() override {}
    void SetResult(const ResultData& result) override { Diary.push_back("result of " + result.MatchId); }

    IPresentationSyncListener* Listener = nullptr;
    std::vector<std::string> Diary;
};

struct MatchConnection : testing::Test {
    void Step(double seconds) {
        // The clock moves first, so that the update already sees the new time and whatever the
        // loop has resumed.
        MainLoop().Step(seconds);
        Connection.Update();
    }
    std::vector<std::string> Take() { return std::exchange(Views.Diary, {}); }
    void Join() {
        // Binding ends when the snapshot is there, but the manager gets it only from FirstConnect,
        // hence "init" and "first" come after that call. The last argument, 0, allows no retries.
        Engine::Task<bool> binding = Connection.BindConnection("host", 1, 0);
        Road.Restore("first");
        EXPECT_TRUE(binding.Done());
        Connection.FirstConnect();
        EXPECT_THAT(Take(), ElementsAre("init", "first"));
    }

    LogLines Log;
    Transport Road;
    Manager Views;
    PercentilesCalculator Ping{1000, 0, 1};
    MatchConnectionMechanic Connection{Views, Road, Ping, 3};
};

} // namespace

TEST_F(MatchConnection, AServerThatNeverAnswersIsTriedSixTimes) {
    // The steps of 0.25 are longer than the usual limit of 0.1 that is put back at the end. The
    // loop is shared by all tests, so the limit must not stay changed.
    MainLoop().Clock.MaximumDeltaTime = 1;
    Road.IsUp = false;
    // One attempt and 5 retries make the 6 expected below. At least a second lies between them, so
    // they need 5 seconds or more; 40 steps of 0.25 give 10.
    Engine::Task<bool> binding = Connection.BindConnection("host", 1, 5);
    for (int i = 0; i < 40; i++)
        Step(0.25);
    ASSERT_TRUE(binding.Done());
    ASSERT_EQ(Road.Attempts.size(), 6u);
    for (std::size_t i = 1; i < 6; i++)
        EXPECT_GE(Road.Attempts[i] - Road.Attempts[i - 1], 1);
    EXPECT_EQ(Connection.Status(), ConnectStatus::Wait);
    EXPECT_THAT(Take(), IsEmpty());
    MainLoop().Clock.MaximumDeltaTime = 0.1;
}

TEST_F(MatchConnection, AfterALossTheNextSnapshotGoesOn) {
    Join();
    // A message is a type byte, here zero, followed by its JSON. The 3 is the player id given to
    // the connection in the fixture.
    EXPECT_EQ(Road.Sent, std::vector<std::string>{std::string(1, '\0') + R"({"PlayerMatchId":3})"});
    EXPECT_EQ(Connection.Status(), ConnectStatus::Connect);

    Road.OnDisconnect();
    EXPECT_EQ(Connection.Status(), ConnectStatus::Disconnect);
    // Whoever watches the status may ask anew at once.
    Engine::Subscription policy = Connection.OnStatus.Subscribe([&](ConnectStatus status) {
        if (status == ConnectStatus::Disconnect) Connection.Reconnect();
    });
    Connection.Reconnect();
    Road.OnDisconnect();
    // Join made the first attempt, the call above the second, and the subscriber the third, from
    // inside the status change that the new loss caused.
    EXPECT_EQ(Road.Attempts.size(), 3u);
    Road.Restore("second");
    EXPECT_EQ(Connection.Status(), ConnectStatus::Connect);
    // One "disconnect" for each of the two losses; then the new snapshot starts the views afresh
    // with "init".
    EXPECT_THAT(Take(), ElementsAre("disconnect", "disconnect", "init", "second"));

    Road.Finish(R"({"MatchId":"seven"})");
    EXPECT_THAT(Take(), IsEmpty()) << "not inside the poll";
    // The result is kept when its packet arrives and handed to the views by the next update.
    Step(0.02);
    EXPECT_THAT(Take(), ElementsAre("result of seven"));
}

TEST_F(MatchConnection, AResultThatWasDamagedOnTheWayIsAskedForAgain) {
    Join();
    // Forgets the request sent on joining, so that what is found after 1.5 seconds is exactly one
    // repeat of it.
    Road.Sent.clear();
    Road.Finish(R"({"MatchId":"seven"y)");
    for (int i = 0; i < 15; i++)
        Step(0.1);
    EXPECT_EQ(Road.Sent, std::vector<std::string>{std::string(1, '\0') + R"({"PlayerMatchId":3})"});
    Road.Finish(R"({"MatchId":"seven"})");
    Step(0.1);
    EXPECT_THAT(Take(), ElementsAre("result of seven"));
}

TEST_F(MatchConnection, ASnapshotThatNeverComesIsAskedForAnew) {
    Join();
    Road.OnDisconnect();
    Connection.Reconnect();
    // The transport connects but no snapshot follows. Within 12 seconds the connection must give
    // up by itself; the loop stops as soon as it does.
    for (int i = 0; i < 120 && Connection.Status() != ConnectStatus::Disconnect; i++)
        Step(0.1);
    ASSERT_EQ(Connection.Status(), ConnectStatus::Disconnect);
    // Transport::Connect doesn't clear this flag, and with it set each poll would report another
    // loss.
    Road.IsLeft = false;
    Connection.Reconnect();
    Road.Restore("second");
    EXPECT_EQ(Connection.Status(), ConnectStatus::Connect);
}

TEST_F(MatchConnection, LeavingAlwaysComesToAnEnd) {
    Join();
    Engine::Task<> leaving = Connection.ClearBind();
    // No step is needed here, because this transport reports that it has left.
    EXPECT_TRUE(leaving.Done());
    EXPECT_THAT(Take(), ElementsAre("disconnect", "disconnect"));

    // A replay's transport doesn't say that it has disconnected, nor asks to connect anew.
    Road.IsReplay = true;
    Join();
    Road.Restore("second");
    EXPECT_THAT(Take(), ElementsAre("init", "second"));
    leaving = Connection.ClearBind();
    EXPECT_FALSE(leaving.Done());
    // Without that report only the time limit can end the wait. Stepping the loop alone is enough,
    // with no update of the connection.
    MainLoop().Step(3);
    EXPECT_TRUE(leaving.Done());
    EXPECT_THAT(Take(), ElementsAre("disconnect", "disconnect"));

    // Before the server has answered
    Engine::Task<bool> binding = Connection.BindConnection("host", 1, 5);
    leaving = Connection.ClearBind();
    // Five seconds must end both tasks: the leaving, and the binding it cuts short although
    // retries were left.
    for (int i = 0; i < 50; i++)
        Step(0.1);
    EXPECT_TRUE(leaving.Done());
    EXPECT_TRUE(binding.Done());
}

TEST_F(MatchConnection, ARetryDoesNotReachIntoTheNextMatch) {
    Road.IsUp = false;
    Engine::Task<bool> old = Connection.BindConnection("host", 1, 5);
    Step(0.1);
    Engine::Task<> leaving = Connection.ClearBind();
    EXPECT_TRUE(leaving.Done());
    Take();

    Road.IsUp = true;
    Join();
    // Three seconds are longer than the pause between attempts, so a retry left over from the old
    // binding would show up as a third attempt. The two expected are the failed one and that of
    // Join.
    for (int i = 0; i < 30; i++)
        Step(0.1);
    EXPECT_TRUE(old.Done());
    EXPECT_EQ(Road.Attempts.size(), 2u);
    EXPECT_EQ(Connection.Status(), ConnectStatus::Connect);
}

TEST(MatchPresentation, GivesUpAMatchThatItCantReadButNotOneWhoseLineDropsAgainAndAgain) {
    LogLines log;
    TestMatch server;
    server.AddClient(3);
    // Taken from a real match, so the processor can read it; the transport delivers the same bytes
    // after every reconnect.
    const std::vector<std::uint8_t> snapshot = server.Server->Connect(3);
    WillingTransport road;
    road.Snapshot = {snapshot.begin(), snapshot.end()};
    PercentilesCalculator pings{1000, 0, 1};
    EngineCallsProvider calls;
    const ClientMatchSettings settings;
    MatchPresentationProcessor match(server.Factory.CreatePresentation(3, false, 0.02f, {}),
                                     {ConnectType::Server, road, pings, 3}, calls, settings);
    auto run = [&](double seconds) {
        for (double time = 0; time < seconds; time += 0.1) {
            MainLoop().Step(0.1);
            match.Update();
        }
    };
    const Engine::Task<bool> binding = match.BindConnection("host", 1);
    run(0.5);
    ASSERT_TRUE(binding.Done());
    match.StartConnect();
    // Twice as many losses as the limit of tries, each followed by 2 seconds to recover. The state
    // stays Idle only if a successful return starts the count anew.
    for (int loss = 0; loss < 2 * settings.MaxTryReconnect; loss++) {
        road.OnDisconnect();
        run(2);
        ASSERT_EQ(match.State().Peek(), MatchState::Idle) << loss;
    }

    road.Snapshot = std::string(40, '\xff'); // as of a newer version
    // From here each reconnect succeeds but brings bytes that can't be read. That must count as a
    // failed try, or the match would go on reconnecting instead of ending in ErrorReconnect.
    road.OnDisconnect();
    run(30);
    EXPECT_EQ(match.State().Peek(), MatchState::ErrorReconnect);
}
