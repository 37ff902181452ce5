#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/time/frame_loop.h"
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
    EXPECT_EQ(MainLoop().Clock.MaximumDeltaTime, 0.5);
    EXPECT_TRUE(session.IsLocalProtocol);
    EXPECT_FALSE(session.InitData.IsEnableCheats) << "only the settings can allow them";

    (void)session.Clear();
    EXPECT_EQ(MainLoop().Clock.MaximumDeltaTime, before);
    (void)session.Clear();
    EXPECT_EQ(MainLoop().Clock.MaximumDeltaTime, before);

    host.Free = {};
    session.StartMatch({.MatchId = "b"}, 5000, true, {}, false);
    session.ForceFinishMatch();
    host.Free.Complete();
    EXPECT_THAT(host.Started, ElementsAre("a on 5000")) << "it was given up before it began";
}

TEST(FleetSession, TheQueueGetsTheResultWithTheHumans) {
    struct Fleet : IGameLiftProvider, ISqsProvider {
        void InitSDK(int port, const std::string& logFilePath, SessionCallback callback) override {
            Diary.push_back(fmt::format("port {0} log {1}", port, logFilePath));
            Callback = callback;
        }
        void ActivateGameSession() override { Diary.push_back("active"); }
        void TerminateSession() override { Diary.push_back("terminated"); }
        void Destroy() override { Diary.push_back("destroyed"); }
        Engine::Task<> Send(std::string url, std::string data) override {
            Diary.push_back(url + " gets " + data);
            co_await Sent;
            Diary.push_back("sent");
        }
        SessionCallback Callback;
        Engine::Signal<> Sent;
        std::vector<std::string> Diary;
    } fleet;
    LogLines log;
    ServerMatchSettings settings;
    TestHost host;
    {
        GameLiftSessionLogic session(settings, {}, fleet, fleet, {7777, "here.log"});
        session.SetListener(host);
        fleet.Callback("g", "{\"start_data_json\":\"nonsense\"}");
        EXPECT_THAT(host.Started, ElementsAre());
        fleet.Callback(
            "g", R"({"result_queue_url":"queue","start_data_json":"{\"MatchId\":\"m\",\"Players\":[)"
                 R"({\"PlayerId\":\"x\"},{\"PlayerId\":\"y\",\"IsBot\":true},{\"PlayerId\":\"z\"}]}"})");
        EXPECT_THAT(host.Started, ElementsAre("m on 7777"));
        session.InitComplete();
        session.FinishMatch({});
        Engine::Task<> clearing = session.Clear();
        EXPECT_FALSE(clearing.Done());
        fleet.Sent.Complete();
        EXPECT_TRUE(clearing.Done());
    }
    EXPECT_THAT(fleet.Diary,
                ElementsAre("port 7777 log here.log", "active",
                            HasSubstr(R"(queue gets {"player_ids":["x","z"],"match_result_json":"{)"), "sent",
                            "terminated", "destroyed"));
}
