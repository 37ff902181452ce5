// What a dedicated server tells the outside, against a web server on the loopback address.
#include <gmock/gmock.h>

#include "engine/core/base64.h"
#include "engine/json/json.h"
#include "network/match/amazon_sqs_sender.h"
#include "network/match/server_analytic_system.h"
#include "tests/log_lines.h"
#include "tests/support/http_server.h"

namespace Quarvel {
namespace {

using namespace testing;
using Tests::HttpServer;

// Hands over a session with match data from within InitSDK, so the logic has its match as soon as
// the call returns.
struct OneMatchFleet : IGameLiftProvider {
    void InitSDK(int, const std::string&, SessionCallback callback) override {
        callback("session", Engine::Json::Write(Protocol::MatchData{R"({"MatchId":"m7"})", ""}));
    }
    void ActivateGameSession() override {}
    void TerminateSession() override {}
    void Destroy() override {}
};

struct IdleHost : IServerSessionListener {
    void StartSession(StartData, int) override {}
    Engine::Signal<> TerminateSession() override { return {}; }
};

struct ServerServices : Test {
    ServerServices() {
        Match.Credentials = {"ID", "secret"};
        Match.UseHttp = true;
    }

    /// The first record that is shipped while the body runs.
    std::string Shipped(const std::function<void()>& body) {
        PluginSettings settings;
        settings.Providers.push_back({{}, ProviderType::Analytic, {{{}, PluginType::Amazon}}});
        settings.Settings.Amazon.Common = {{}, Match.Credentials, true, "", Server.Url().substr(7)};
        ProviderFactory plugins(settings, {});
        Engine::Task<> building = plugins.Build();
        // Waiting events are shared by the whole process. Leftovers of an earlier test would
        // otherwise be shipped first and be taken for this one's record.
        AnalyticHandler::DropWaiting();
        ServerAnalyticSystem analytics(plugins);
        body();
        Engine::Task<> draining = plugins.Drain(1e9);
        EXPECT_TRUE(HttpServer::RunUntil([&] { return draining.Done(); }, 0.05));
        std::string data = Server.Requests.at(0).Body;
        // The 8 characters skipped are "Data" with its quotes, the colon and the opening quote of
        // the value; the base64 text then reaches to the next quote.
        data.erase(0, data.find(R"("Data":")") + 8);
        auto bytes = Engine::FromBase64(data.substr(0, data.find('"'))).value();
        return {bytes.begin(), bytes.end()};
    }

    LogLines Log;
    HttpServer Server;
    ServerMatchSettings Match;
};

TEST_F(ServerServices, TheEndOfAMatchIsShipped) {
    OneMatchFleet fleet;
    IdleHost host;
    AmazonSqsSender queue(Match);
    EngineCallsProvider frames;
    FramerateAnalyzer framerate(frames);
    GameLiftSessionLogic session(Match, {0.02f, 0.1f}, queue, fleet, framerate, {});
    std::string record = Shipped([&] {
        session.SetListener(host);
        session.InitComplete();
        // 64 steps of 1/32 s are exactly 2 s, without rounding in binary. At 32 frames a second
        // each of the five fps values has to lie in the thirties.
        for (int i = 0; i < 64; i++)
            Engine::MainLoop().Step(1.0 / 32);
        Engine::Task<> clearing = session.Clear();
    });
    EXPECT_THAT(
        record,
        ContainsRegex(
            R"re(^\{"event_id":"match_finish","duration":2(\.0)?,("fps(80|90|95|99|999)":3[0-9],){5})re"
            R"("match_id":"m7","source_concat":"",)"));
}

TEST_F(ServerServices, TheLastValueOfANameWinsAndEnumsGoByName) {
    AnalyticEvent event(AnalyticEventType::Income);
    event.AddParam(AnalyticDynamicParamInt::Value, 2).AddParam(AnalyticDynamicParamFloat::Value, 1.5f);
    event.AddParam(AnalyticDynamicParamBool::MVP, false).AddSources(AnalyticSource::PerkSlot, {3101});
    // Fields aren't in the order of adding: mvp came after value but stands before it. The enum
    // names appear as text, and source_concat joins the sources with an underscore.
    EXPECT_THAT(
        Shipped([&] { AnalyticHandler::Send(event); }),
        StartsWith(R"({"event_id":"income","mvp":false,"value":2,"source1":"PerkSlot","source2":"3101",)"
                   R"("source_concat":"PerkSlot_3101",)"));
}

TEST_F(ServerServices, TheQueueGetsASignedFormAfterAHiccup) {
    // The number of requests so far decides: the first ones fail with 500 and a later one
    // succeeds, so the sender must try again by itself.
    Server.Answer = [&](const auto&) { return HttpServer::Reply{Server.Requests.size() < 3 ? 500 : 200}; };
    AmazonSqsSender queue(Match);
    Engine::Task<> sending = queue.Send(Server.Url() + "/1/results", R"({"a":"b&c"})");
    ASSERT_TRUE(HttpServer::RunUntil([&] { return sending.Done(); }));

    EXPECT_NO_THROW(sending.Result().ThrowIfFailed());
    // The last request is the one that succeeded.
    auto& request = Server.Requests.back();
    EXPECT_EQ(request.Target, "/1/results");
    // The ampersand inside the message must become %26, or it would end the MessageBody field
    // there.
    EXPECT_EQ(request.Body, "Action=SendMessage&Version=2012-11-05&MessageBody=%7B%22a%22%3A%22b%26c%22%7D");
    EXPECT_THAT(request.Headers["authorization"], HasSubstr("/sqs/aws4_request"));
}

TEST_F(ServerServices, TheQueueIsGivenUpAfterGrowingWaits) {
    Server.Answer = [](const auto&) { return HttpServer::Reply{403}; };
    Match.MaxAttempts = 3;
    Match.MinTimeout = 1;
    Match.MaxTimeout = 5;
    AmazonSqsSender queue(Match);
    Engine::Task<> sending = queue.Send(Server.Url(), "result");
    // The wait doubles from attempt to attempt, 2 and then 4, and the third would be 8 but is
    // capped at MaxTimeout, 5.
    for (std::size_t attempts = 1; double wait : {2, 4, 5}) {
        // Each failed attempt writes one log line, which shows that the answer has been dealt with
        // and the wait has begun.
        ASSERT_TRUE(HttpServer::RunUntil([&] { return Log.Texts.size() == attempts; }));
        // Stops an eighth of a second short of the wait; the step of 0.25 below then ends an
        // eighth beyond it.
        Engine::MainLoop().Step(wait - 0.125);
        int frames = 0;
        // Ten rounds in which a request sent too early would reach the server and be counted.
        HttpServer::RunUntil([&] { return ++frames > 10; });
        EXPECT_EQ(Server.Requests.size(), attempts++);
        EXPECT_FALSE(sending.Done());
        Engine::MainLoop().Step(0.25);
    }
    // The third wait follows the last attempt too, and only after it does the task fail.
    EXPECT_THROW(sending.Result().ThrowIfFailed(), std::runtime_error);
}

} // namespace
} // namespace Quarvel
