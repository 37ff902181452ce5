/*
 * Runs the message sender and the download loader against a small HTTP server inside the test. The
 * server answers from a script and records its requests, so both the outcome and the number of
 * tries can be checked. Sending and loading are tasks that advance while RunUntil runs, so results
 * are read only after it.
 */
#include <fstream>

#include <gmock/gmock.h>

#include "network/match/connect_data.h"
#include "network/transport/network_data_loader.h"
#include "network/transport/web_message_sender.h"
#include "tests/network/backend/scripted_backend.h"
#include "tests/support/http_server.h"

using namespace Quarvel;
using testing::StartsWith;
using Tests::HttpServer;

TEST(WebMessageSender, RepeatsWhatFailsButNotWhatMakesNoSense) {
    struct Case {
        std::vector<HttpServer::Reply> Replies;
        int Tries;
        std::string Error;
    };
    // A failed status is tried again while tries are left, and the last body ends up in the error.
    // With 0 tries there is still one request, and the count in the message reads -1. A reply that
    // arrives but can't be parsed is not asked for again.
    for (const Case& test : std::vector<Case>{
             {{{500}, {500}, {200, R"({"PlayerMatchId":8})"}}, 3, ""},
             {{{500}, {500}, {503, "busy"}},
              3,
              "No connect in server. count try = 0 \n request = {\"PlayerMatchId\":3} \n error = busy "},
             {{{500}}, 0, "No connect in server. count try = -1"},
             {{{200, "<html>"}},
              3,
              "No parse server response. \nrequest = {\"PlayerMatchId\":3} \nresponse = <html>"}}) {
        HttpServer server;
        // The request being answered is already in the list, hence the - 1. One request more than
        // the script has replies makes at() throw.
        server.Answer = [&](auto&) { return test.Replies.at(server.Requests.size() - 1); };
        auto headers = [](const std::string& path) { return Engine::Http::Headers{{"Path", path}}; };
        // The sender is a temporary that is gone after this statement, so the task has to finish
        // without it.
        auto sending = WebMessageSender({server.Url(), 60, test.Tries, headers},
                                        JsonSerializator(Engine::Json::Defaults::Write))
                           .Send<ConnectData>("/join", ConnectData{3});
        ASSERT_TRUE(HttpServer::RunUntil([&] { return sending.Done(); }));
        WebResult<ConnectData> result = Tests::ValueOf(sending);
        EXPECT_EQ(server.Requests.size(), test.Replies.size());
        EXPECT_EQ(server.Requests[0].Headers["path"], "/join");
        if (test.Error.empty()) {
            EXPECT_EQ(result.Response.value().PlayerMatchId, 8);
        } else {
            EXPECT_THAT(result.Error.value().Message, StartsWith(test.Error));
            EXPECT_EQ(result.Error->Code, 440000);
        }
    }
    // This address is refused before anything is sent, so no server has to run for it.
    WebMessageSender lost({"nowhere"}, JsonSerializator(Engine::Json::Defaults::Write));
    EXPECT_THAT(Tests::ValueOf(lost.Send<int>("", 1)).Error.value().Message, StartsWith("Invalid URI"));
}

TEST(NetworkDataLoader, EveryDownloadThatIsKeptEndsWithAResult) {
    HttpServer server;
    server.Answer = [](const HttpServer::Request& request) {
        return HttpServer::Reply{request.Target == "/here" ? 200 : 404, "text"};
    };
    NetworkDataLoader loader({server.Url(), 60});
    auto file = std::filesystem::temp_directory_path() / fmt::format("download_{0}", getpid());
    std::map<int, NetworkDataLoader::Result> results;
    // The index is captured by value because the callback outlives the call that makes it; the map
    // is declared before the jobs and outlives them.
    auto into = [&](int index) { return [&results, index](const auto& result) { results[index] = result; }; };
    // The path under /proc can't be created, which makes the download itself succeed and the
    // writing fail.
    Engine::Task<> jobs[]{loader.DownloadToMem("/here", {}, into(0)),
                          loader.DownloadToMem("/gone", {}, into(1)),
                          loader.DownloadToDisk("/here", file, {}, into(2)),
                          loader.DownloadToDisk("/here", "/proc/no/file", {}, into(3)),
                          loader.DownloadToMem("/here", {}, into(4))};
    jobs[4].Drop();
    // Four results are expected from five jobs, since a dropped one must not report. If it did so
    // among the first four, one of the lookups below would throw.
    ASSERT_TRUE(HttpServer::RunUntil([&] { return results.size() == 4; }));
    EXPECT_EQ(results.at(0).Message, "text");
    EXPECT_THAT(results.at(1).Error.value().Message, testing::HasSubstr("404"));
    EXPECT_EQ(std::filesystem::file_size(results.at(2).FileName), 4u);
    EXPECT_TRUE(results.at(3).Error);
    std::filesystem::remove(file);
}
