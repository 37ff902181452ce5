/*
 * Drives two kinds of match session, the local one and the one run by GameLift, against
 * hand-written listeners and services. Before a match starts, the local session asks its listener
 * to clear the last one and waits on the signal it gets back. The tests complete such signals
 * themselves, so they can look at the state before and after each wait. Calls to the fleet, the
 * queue, the frame rate meter and the analytics land as text in one diary, which makes their order
 * across services part of the check.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/time/frame_loop.h"
#include "foundation/analytics/analytic_event.h"
#include "network/match/game_lift_session_logic.h"
#include "network/match/local_session_logic.h"
#include "tests/log_lines.h"

using namespace Quarvel;
using Engine::MainLoop;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

struct TestHost : IServerSessionListener {
    void StartSession(StartData data, int port) override {
        Started.push_back(data.MatchId + " on " + std::to_string(port));
    }
    Engine::Signal<> TerminateSession() override {
        Terminations++;
        // The session waits on what is returned here, so a test releases it by completing Free.
        return Free;
    }

    std::vector<std::string> Started;
    int Terminations = 0;
    Engine::Signal<> Free;
};

} // namespace

TEST(LocalSession, AMatchWaitsUntilTheLastOneIsCleared) {
    ServerMatchSettings settings;
    LocalSessionLogic session(settings);
    TestHost host;
    session.SetListener(host);
    double before = MainLoop().Clock.MaximumDeltaTime;

    session.StartMatch({.MatchId = "a"}, 5000, true, {0.02f, 0.5f, true}, false);
    EXPECT_THAT(host.Started, ElementsAre());
    EXPECT_EQ(MainLoop().Clock.MaximumDeltaTime, before);
    host.Free.Complete();
    EXPECT_THAT(host.Started, ElementsAre("a on 5000"));
    // 0.5 is exact in binary, so the float given to StartMatch compares equal to this double.
    EXPECT_EQ(MainLoop().Clock.MaximumDeltaTime, 0.5);
    EXPECT_TRUE(session.IsLocalProtocol);
    EXPECT_FALSE(session.InitData.IsEnableCheats) << "only the settings can allow them";

    (void)session.Clear();
    EXPECT_EQ(MainLoop().Clock.MaximumDeltaTime, before);
    (void)session.Clear();
    // Clearing twice must leave the clock as the first Clear restored it.
    EXPECT_EQ(MainLoop().Clock.MaximumDeltaTime, before);

    // The old signal has completed and would let the next match start at once, so "b" gets a fresh
    // one to wait on.
    host.Free = {};
    session.StartMatch({.MatchId = "b"}, 5000, true, {}, false);
    session.ForceFinishMatch();
    host.Free.Complete();
    EXPECT_THAT(host.Started, ElementsAre("a on 5000")) << "it was given up before it began";
}

TEST(FleetSession, TheQueueGetsTheResultWithTheHumansAndAnalystsHearHowItWent) {
    struct Fleet : IGameLiftProvider, ISqsProvider, IFramerateAnalyzer, IAnalyticSystem {
        void InitSDK(int port, const std::string& logFilePath, SessionCallback callback) override {
            Diary.push_back(fmt::format("port {0} log {1}", port, logFilePath));
            Callback = callback;
        }
        void ActivateGameSession() override { Diary.push_back("active"); }
        void TerminateSession() override { Diary.push_back("terminated"); }
        void Destroy() override { Diary.push_back("destroyed"); }
        Engine::Task<> Send(std::string url, std::string data) override {
            Diary.push_back(url + " gets " + data);
            // Keeps the result message unsent until the test completes Sent, which is how Clear
            // can be caught waiting for it.
            co_await Sent;
            Diary.push_back("sent");
        }
        void StartNew() override { Diary.push_back("measuring"); }
        void Stop() override { Diary.push_back("measured"); }
        int GetFps(float) override { return 0; }
        // Turns each percentile into a recognisable number, so the event shows which ones were
        // asked for: 95 gives 950.
        int GetAvgFps(float percentile) override { return static_cast<int>(percentile * 10); }
        void SendEvent(const AnalyticEvent& event) override {
            const AnalyticEvent::Params& params = *event.Lists;
            std::vector<int> rates;
            for (auto [key, value] : params.ParamsInt)
                rates.push_back(value);
            Diary.push_back(fmt::format("{0} {1} {2} s {3}", Engine::EnumText(event.Type),
                                        *params.ParamsObject.at(0).second.As<std::string>(),
                                        params.ParamsFloat.at(0).second, fmt::join(rates, " ")));
        }
        SessionCallback Callback;
        Engine::Signal<> Sent;
        std::vector<std::string> Diary;
    };
    Fleet fleet;
    AnalyticHandler::DropWaiting();
    auto analysts = AnalyticHandler::SetAnalyticSystem(fleet);
    LogLines log;
    ServerMatchSettings settings;
    TestHost host;
    {
        // The session lives in a block of its own, so that whatever its destruction writes is in
        // the diary before the comparison.
        GameLiftSessionLogic session(settings, {}, fleet, fleet, fleet, {7777, "here.log"});
        session.SetListener(host);
        // Start data that can't be parsed starts nothing, and the session still accepts the next
        // callback.
        fleet.Callback("g", "{\"start_data_json\":\"nonsense\"}");
        EXPECT_THAT(host.Started, ElementsAre());
        // The start data is a string that itself holds JSON, hence the escaped quotes. Player y is
        // a bot, so only x and z appear in the player_ids sent to the queue.
        fleet.Callback(
            "g", R"({"result_queue_url":"queue","start_data_json":"{\"MatchId\":\"m\",\"Players\":[)"
                 R"({\"PlayerId\":\"x\"},{\"PlayerId\":\"y\",\"IsBot\":true},{\"PlayerId\":\"z\"}]}"})");
        EXPECT_THAT(host.Started, ElementsAre("m on 7777"));
        session.InitComplete();
        // This single step is the whole length of the match and comes back as "90.5 s" in the
        // event.
        MainLoop().Step(90.5);
        session.FinishMatch({});
        Engine::Task<> clearing = session.Clear();
        EXPECT_FALSE(clearing.Done());
        fleet.Sent.Complete();
        EXPECT_TRUE(clearing.Done());
    }
    // The queue message is matched by its beginning only, which leaves the match result open. The
    // event stands before "sent", so the analysts hear of the match without waiting for the queue.
    EXPECT_THAT(fleet.Diary,
                ElementsAre("port 7777 log here.log", "active", "measuring",
                            HasSubstr(R"(queue gets {"player_ids":["x","z"],"match_result_json":"{)"),
                            "measured", "MatchFinish m 90.5 s 800 900 950 990 999", "sent", "terminated",
                            "destroyed"));
}
