// The providers that really talk to a service, against a server on the loopback address.
#include <thread>

#include "engine/json/json.h"
#include "foundation/logging/handler_settings.h"
#include "foundation/plugins/send_log_service.h"
#include "tests/foundation/plugins/plugins_fixture.h"

namespace Quarvel {
namespace {

using namespace testing;
using Tests::HttpServer;

// The parts of a request's body that the tests read back. Each record is a map whose "Data" entry
// holds the bytes of one JSON line.
struct Batch {
    std::string DeliveryStreamName;
    std::vector<std::map<std::string, std::vector<std::uint8_t>>> Records;
    FIELDS(Batch, DeliveryStreamName, Records);
};

struct Shipping : PluginsTest {
    Shipping() {
        auto& common = Settings.Settings.Amazon.Common;
        common.Credentials = {"ID", "secret"};
        common.UseHttp = true;
        common.Address = Server.Url().substr(7);
        // Reply is read when a request arrives, so a test can change the server's behaviour
        // between two attempts.
        Server.Answer = [this](const auto&) { return Reply; };
    }
    // Server and Reply are destroyed before the base's members, so the providers that talk to them
    // have to go first.
    ~Shipping() override { Factory.reset(); }

    // Collects the records of all requests in order of arrival. A record that was sent again
    // appears once for each attempt.
    std::vector<std::string> Records() const {
        std::vector<std::string> records;
        for (const auto& request : Server.Requests) {
            for (auto& record : Engine::Json::Read<Batch>(request.Body).Records)
                records.emplace_back(record["Data"].begin(), record["Data"].end());
        }
        return records;
    }
    // Waits for at least this many requests; a test that needs the exact number checks it
    // separately.
    void AwaitRequests(std::size_t count) {
        EXPECT_TRUE(HttpServer::RunUntil([&] { return Server.Requests.size() >= count; }, 0.05));
    }

    HttpServer Server;
    HttpServer::Reply Reply;
};

TEST_F(Shipping, AnEventLeavesSignedWithItsPropertiesAndTheBase) {
    auto& provider = Only<IAnalyticProvider>(PluginType::Amazon);
    provider.SetUserProperty("level", 3);
    // The user property set above wins over the event's own "level", so 3 is sent. Zero, false and
    // null are values like others and must not be left out.
    provider.SendEvent("click", {{"level", 1}, {"zero", 0}, {"no", false}, {"none", {}}});
    // "os" is one of the fields added to every event here, so an event may not bring its own.
    EXPECT_THROW(provider.SendEvent("click", {{"os", 1}}), std::invalid_argument);
    AwaitRequests(1);

    EXPECT_THAT(
        Records(),
        ElementsAre(MatchesRegex(
            R"(\{"event_id":"click","level":3,"zero":0,"no":false,"none":null,"ver":"1.2",)"
            R"("timestamp":"[-0-9]{10}T[:0-9]{8}\.[0-9]{7}Z","platform":"Linux","os":".+","model":".+"\})")));
    auto& request = Server.Requests[0];
    EXPECT_EQ(Engine::Json::Read<Batch>(request.Body).DeliveryStreamName, "server_logs");
    EXPECT_EQ(request.Headers["x-amz-target"], "Firehose_20150804.PutRecordBatch");
    EXPECT_THAT(request.Headers["authorization"], HasSubstr("/us-east-1/firehose/aws4_request"));
}

TEST_F(Shipping, LinesFromBeforeTheStartComeFirstAndWarningsNever) {
    // Has to exist before the first line is logged, because it holds the lines until Init hands
    // them to the service.
    LazyLogStorage storage;
    Engine::Log::Plain("one");
    Engine::Log::Warning("never");
    Engine::Log::Error("two");
    Only<ISenderProvider>(PluginType::Amazon);
    SendLogService service;
    service.Init(*Factory, storage);
    service.SetClientParams("P", "7");
    // A line from another thread must be shipped too. Joining at once fixes its place before the
    // end of the session.
    std::thread([] { Engine::Log::Plain("three"); }).join();
    // Ends the session but not the shipping: "four" still leaves with the player's id, though
    // without a session.
    service.StopSession();
    Engine::Log::Plain("four");
    service.Dispose();
    Engine::Log::Plain("too late");
    AwaitRequests(1);

    // The first two lines were logged before SetClientParams and carry neither session nor player.
    // The stack trace of an error becomes part of its message.
    EXPECT_THAT(Records(), ElementsAre(StartsWith(R"({"message":"one","log_type":"Log","ver")"),
                                       AllOf(StartsWith(R"({"message":"two\nStackTrace: )"),
                                             HasSubstr(R"("log_type":"Error")")),
                                       StartsWith(R"({"session":"7","player_id":"P","message":"three")"),
                                       StartsWith(R"({"player_id":"P","message":"four")")));
}

TEST_F(Shipping, TheLogOfFailedAttemptsIsNotShipped) {
    LogHandler::SetSettings(Engine::Json::Read<HandlerSettings>(R"({"_defaultTypes":2})"));
    Settings.Settings.Amazon.Sender.MaxBackOffTimeout = 1;
    LazyLogStorage storage;
    Only<ISenderProvider>(PluginType::Amazon);
    SendLogService service;
    service.Init(*Factory, storage);
    // The server drops the connection, so the attempts fail and get logged. Shipping those log
    // lines as well would produce new records with each failure.
    Reply.Manner = HttpServer::Manner::HangUp;
    Engine::Log::Plain("one");
    AwaitRequests(3);
    Reply.Manner = HttpServer::Manner::Whole;
    AwaitRequests(4);
    // The settings are shared by the whole process, so they are put back for the tests that
    // follow.
    LogHandler::SetSettings(HandlerSettings());
    // Shows that the failures really were logged; otherwise their absence from the records would
    // prove nothing.
    EXPECT_TRUE(IsLogged("[Amazon]"));
    // The failed attempts carried the same record, so just the last request is examined.
    Server.Requests.erase(Server.Requests.begin(), Server.Requests.end() - 1);
    EXPECT_THAT(Records(), ElementsAre(HasSubstr(R"("message":"one")")));
}

TEST_F(Shipping, ABusyServiceGetsARecordFourTimesWithGrowingWaits) {
    Reply.Status = 503;
    auto& sender = Only<ISenderProvider>(PluginType::Amazon);
    sender.Send({{"message", "a"}});
    // Long enough for all waits, 8 + 16 + 32 = 56 seconds, with time left in which a fifth attempt
    // would show up.
    Pass(110);

    ASSERT_EQ(Server.Requests.size(), 4u);
    // A pass applies the result, and one follows the wait.
    for (int i = 0; double wait : {8, 16, 32}) {
        // The waits of 8, 16 and 32 seconds appear as gaps of about 10, 18 and 34.
        EXPECT_NEAR(Server.Requests[i + 1].Time - Server.Requests[i].Time, wait + 2, 1.1);
        i++;
    }
    EXPECT_FALSE(sender.HasUnsent());
}

TEST_F(Shipping, OnlyRecordsThatNeverLeftKeepTheirRetries) {
    auto& amazon = Settings.Settings.Amazon;
    // Keeps the waits short, so that the 25 seconds in isKept are enough for all attempts.
    amazon.Sender.MaxBackOffTimeout = 1;
    auto isKept = [&] {
        auto& sender = Only<ISenderProvider>(PluginType::Amazon);
        sender.Send({{"message", "a"}});
        Pass(25);
        return sender.HasUnsent();
    };
    Reply.Status = 400;
    // Status 400 is final: one request and no retry.
    EXPECT_FALSE(isKept());
    EXPECT_EQ(Server.Requests.size(), 1u);
    Reply.Manner = HttpServer::Manner::HangUp;
    EXPECT_FALSE(isKept());
    // One request from before plus four attempts. The server did receive these, so the record is
    // given up after the fourth.
    EXPECT_EQ(Server.Requests.size(), 5u);
    // With nobody listening no attempt gets through, so the record is still held after the same
    // time.
    Server.Stop();
    EXPECT_TRUE(isKept());
}

TEST_F(Shipping, WhatDoesNotFitTheBufferIsDropped) {
    auto& sender = Only<ISenderProvider>(PluginType::Amazon);
    // No frame runs between the calls, so nothing makes room: records 1 to 25 are accepted, 26 and
    // 27 are dropped.
    for (int i = 1; i <= 27; i++)
        sender.Send({{"n", i}});
    Engine::Task<> draining = Factory->Drain(1e9);
    EXPECT_TRUE(HttpServer::RunUntil([&] { return draining.Done(); }, 0.05));
    ASSERT_EQ(Records().size(), 25u);
    EXPECT_THAT(Records().back(), StartsWith(R"({"n":25,)"));
}

TEST_F(Shipping, TheAnalyticsServiceGetsTheEventsOfAFrameInOrder) {
    auto& amplitude = Settings.Settings.Amplitude;
    amplitude.Common.ApiKey = "key";
    amplitude.Common.ServerUrl = Server.Url() + "/2/httpapi";
    // Names the user property that goes out as "user_id" instead of among the user properties.
    amplitude.Analytic.UserIdKey = "player_id";
    auto& provider = Only<IAnalyticProvider>(PluginType::Amplitude);
    provider.SendEvent("first", {{"value", 0}});
    provider.SendEvent("second", {});
    // Set after both events but in the same frame, and still expected in "first": the events are
    // put together later than SendEvent. The number 42 becomes text.
    provider.SetUserProperty("player_id", 42);
    provider.SetUserProperty("soft", 5);
    AwaitRequests(1);

    EXPECT_THAT(
        Server.Requests[0].Body,
        MatchesRegex(
            R"(\{"api_key":"key","events":\[\{"device_id":"[0-9a-f]{32}","event_type":"session_start".*)"
            R"(\{"user_id":"42",[^{]*"first",[^{]*\{"value":0\},"user_properties":\{"soft":5\}.*"second".*)"));
}

} // namespace
} // namespace Quarvel
