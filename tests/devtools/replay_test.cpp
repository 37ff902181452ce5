/*
 * Records matches from a connection into storage and plays stored ones back through the same
 * connection, with the main loop stepped by hand. The write processor collects the packets going
 * both ways and stores them once the result arrives. For playback a replay is loaded, its clock
 * starts at Connect, and packets that are due are handed over when the reserve events are fetched.
 * After a snapshot that clock stands still until the client answers.
 */
#include <gmock/gmock.h>

#include "devtools/replays/replay_write_processor.h"
#include "engine/time/calendar.h"
#include "network/replay/replay_service.h"
#include "tests/memory_storage.h"

using namespace Engine;
using namespace Quarvel;
using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

namespace {

using Bytes = std::vector<std::uint8_t>;

class ReplayTest : public testing::Test {
protected:
    MemoryStorage Texts{JsonSerializator(Json::Defaults::LeaveOut)};
    ReplayLocalStorage Storage{Texts};
    EngineCallsProvider Calls;
    ReplayTransportConnection Line;
    ReplayService Service{Line, Calls, Storage};

    /// What has come when that time has passed.
    std::vector<Bytes> After(int sixteenths) {
        // Packets that fell due reach the handler in GetReserveEvents, so After(0) collects them
        // without letting time pass. A sixteenth is exact in binary, so the steps add up to times
        // such as 0.5 without rounding.
        std::vector<Bytes> heard;
        Subscription hearing = Line.OnInDataReceived.Subscribe(
            [&](PacketView packet) { heard.emplace_back(packet.begin(), packet.end()); });
        for (int frame = 0; frame < sixteenths; frame++)
            MainLoop().Step(1.0 / 16);
        Line.GetReserveEvents();
        return heard;
    }
};

TEST_F(ReplayTest, AMatchIsStoredWithItsResultAndNotBefore) {
    EXPECT_EQ(Texts.Texts.at(""), "[]");
    // The clock stands still, so both matches get the same id and the second replaces the first,
    // which leaves one replay in the list.
    Subscription date = Calendar::Follow([] { return 1'797'743'167; });
    const ReplayReadProcessor match(Calls, Line, {.PlayerId = 3});
    for (int matches = 0; matches < 2; matches++) {
        ReplayWriteProcessor recorder(Line, match, Storage);
        MainLoop().Step(0.05);
        Line.SendData(Bytes{0, 7}, true);
        MainLoop().Step(0.05);
        Line.SendData(Bytes{4, 7}, false);
        Line.OnInDataReceived(Bytes{4, 1});
        EXPECT_EQ(std::ssize(Storage.GetReplays()), matches);
        Line.OnInDataReceived(Bytes{3, 2});
        Line.OnInDataReceived(Bytes{3, 3});
    }
    const std::string id = "replay_12/20/2026_05_06_07";
    EXPECT_THAT(ReplayLocalStorage(Texts).GetReplays(), ElementsAre(id));
    // InData ends with Bytes{3, 2}, whose arrival closed the recording; Bytes{3, 3} came after it
    // and isn't kept.
    EXPECT_THAT(Texts.Texts.at(id), HasSubstr(R"("Data":"AwI=","Length":2}],"OutData":[{)"));
    const ReplayData replay = Storage.GetReplayData(id).value();
    EXPECT_EQ(replay.PlayerId, 3);
    EXPECT_EQ(replay.ConnectTime, replay.OutData.at(0).Time);

    Service.DeleteReplay(Service.GetReplays().front());
    EXPECT_THAT(ReplayLocalStorage(Texts).GetReplays(), IsEmpty());
    EXPECT_THROW(Service.LoadReplay(id), std::runtime_error);
}

TEST_F(ReplayTest, PacketsComeAsLongAfterTheConnectAsTheyFirstDid) {
    // The third value of a packet is its length: 1 cuts {1, 9} to {1}, while 500 is held to the
    // one byte there is. Both are due 10.5 - 10 = 0.5 s after the connect, the 7 + 1 sixteenths
    // below.
    Storage.SetReplayData("r", {.InData = {{10.5f, {1, 9}, 1}, {10.5f, {2}, 500}, {12, {3}, 1}, {13, {4}, 1}},
                                .ConnectTime = 10});
    auto replay = Service.LoadReplay("r");
    EXPECT_TRUE(replay->WaitCreateMatch().Done());
    EXPECT_THAT(After(32), IsEmpty());
    Line.Connect("", 0, [] {});
    EXPECT_THAT(After(7), IsEmpty());
    EXPECT_THAT(After(1), ElementsAre(Bytes{1}, Bytes{2}));
    EXPECT_THAT(After(24), ElementsAre(Bytes{3}));

    // Ending the match drops the packet of 13, so another connect plays nothing more.
    EXPECT_TRUE(replay->WaitFinishMatch().Done());
    Line.Connect("", 0, [] {});
    EXPECT_THAT(After(64), IsEmpty());

    // Of a match that had reconnected, only the last connect is known.
    Storage.SetReplayData("r", {.InData = {{10, {1}, 1}, {11, {2}, 1}, {13, {3}, 1}}, .ConnectTime = 12.5});
    replay = Service.LoadReplay("r");
    EXPECT_TRUE(replay->WaitCreateMatch().Done());
    Line.Connect("", 0, [] {});
    // The first packet is older than ConnectTime, so time counts from that packet: {2} is due
    // after 11 - 10 = 1 s, the 1 + 15 sixteenths here.
    EXPECT_THAT(After(1), ElementsAre(Bytes{1}));
    EXPECT_THAT(After(15), ElementsAre(Bytes{2}));
    MainLoop().Step(2); // a slow picture
    EXPECT_THAT(After(0), ElementsAre(Bytes{3}));
}

TEST_F(ReplayTest, WhatFollowsASnapshotWaitsUntilTheClientShowsIt) {
    const Bytes snapshot{1, 0, 0, 0, 0}, early{4, 1}, first{4, 2}, second{4, 3};
    Storage.SetReplayData("r", {.InData = {{10, early, 2},
                                           {10.5f, snapshot, 5},
                                           {10.5f, first, 2},
                                           {11.5f, second, 2},
                                           {12, snapshot, 5}, // it had reconnected
                                           {12, first, 2}},
                                .ConnectTime = 10});
    auto replay = Service.LoadReplay("r");
    EXPECT_TRUE(replay->WaitCreateMatch().Done());
    Line.Connect("", 0, [&] { Line.SendData(Bytes{0}, true); });
    MainLoop().Step(3); // in which the views are made
    EXPECT_THAT(After(0), ElementsAre(early, snapshot));
    EXPECT_THAT(After(32), IsEmpty());
    Line.SendData(Bytes{4}, false);
    // The answer restarts the clock at the snapshot's 10.5: the first packet is due at once and
    // the second 1 s later, after 15 + 1 sixteenths.
    EXPECT_THAT(After(15), ElementsAre(first));
    EXPECT_THAT(After(1), ElementsAre(second));
    // The snapshot of 12 stops the clock again, so the packet recorded at the same time waits for
    // another answer.
    EXPECT_THAT(After(16), ElementsAre(snapshot));
    Line.SendData(Bytes{4}, false);
    EXPECT_THAT(After(1), ElementsAre(first));
}

} // namespace
