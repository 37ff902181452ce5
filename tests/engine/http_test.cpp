/*
 * Sends requests to a test server and checks both what arrived there and what came back. Most
 * tests set the server's reply first, then call Ask, which runs the loop until the response is
 * there. A reply stays in force until it is replaced, and the server notes requests in the order
 * of their arrival. The fixture is built anew for each test, so the first request of a test is at
 * index 0.
 */
#include "engine/net/http.h"

#include <fstream>

#include <gmock/gmock.h>
#include <unistd.h>

#include "tests/support/http_server.h"

namespace Engine::Http {
namespace {

using Tests::HttpServer;
using enum HttpServer::Manner;

struct HttpTest : testing::Test {
    // Removing a file that isn't there is no error, so tests without a download need no special
    // case.
    ~HttpTest() override { std::filesystem::remove(File); }

    // An empty Url stands for the server's own address. If the wait runs out, the expectation
    // fails and an empty response is returned.
    Response Ask(Request request) {
        if (request.Url.empty()) request.Url = Server.Url();
        Task<Response> task = Send(request);
        Response response;
        // The coroutine holds references to both across co_await. They are declared before keeping
        // and are therefore destroyed after it.
        auto keep = [](Task<Response>& from, Response& to) -> Task<> { to = co_await from; };
        Task<> keeping = keep(task, response);
        EXPECT_TRUE(HttpServer::RunUntil([&] { return keeping.Done(); }));
        return response;
    }
    void Answer(HttpServer::Reply reply) {
        // The reply is captured by value, because requests come in after this method has returned.
        Server.Answer = [reply](const auto&) { return reply; };
    }

    HttpServer Server;
    std::filesystem::path File = testing::TempDir() + "download" + std::to_string(getpid());
};

TEST_F(HttpTest, MethodQueryHeadersAndBodyGoOutAsTheyStand) {
    // The length is given because a plain literal would end at the zero byte.
    Answer({201, std::string("a\0b", 3)});
    std::string body(2 << 20, 'x');
    body[5] = 0;
    // The target has an escape and a plus sign, which must be neither decoded nor escaped once
    // more.
    Response response = Ask({"PATCH", Server.Url() + "/a?q=%7B+1", {{"X-Key", "k"}}, body});

    EXPECT_TRUE(response.IsSuccess());
    EXPECT_EQ(response.Body, std::string("a\0b", 3));
    ASSERT_EQ(Server.Requests.size(), 1u);
    EXPECT_EQ(Server.Requests[0].Method, "PATCH");
    EXPECT_EQ(Server.Requests[0].Target, "/a?q=%7B+1");
    EXPECT_EQ(Server.Requests[0].Headers["x-key"], "k");
    // Compared inside EXPECT_TRUE so that a failure doesn't print two bodies of 2 MiB.
    EXPECT_TRUE(Server.Requests[0].Body == body);
}

TEST_F(HttpTest, FailuresTellHowFarTheRequestGot) {
    Answer({503, "busy"});
    Response refused = Ask({});
    // A status such as 503 is a complete answer: no Failure is set, the body is kept and Error
    // names the status.
    EXPECT_EQ(refused.Failure, Failure::None);
    EXPECT_EQ(refused.Error, "HTTP status 503");
    EXPECT_EQ(refused.Body, "busy");

    Answer({.Manner = HangUp});
    EXPECT_EQ(Ask({}).Failure, Failure::Receive);
    Answer({.Manner = Silent});
    EXPECT_EQ(Ask({.Timeout = 0.05}).Failure, Failure::Timeout);
    // Cutting off "http" leaves "://" and the address, so TLS is spoken to a server that answers
    // in plain text.
    EXPECT_EQ(Ask({.Url = "https" + Server.Url().substr(4)}).Failure, Failure::Handshake);
    EXPECT_EQ(Ask({.Url = "file:///etc/passwd"}).Failure, Failure::Other);
    // A line break in a value would start a second header, so the request is refused.
    EXPECT_EQ(Ask({.Headers = {{"A", "b\r\nC: d"}}}).Failure, Failure::Other);
    EXPECT_EQ(Ask({.File = "/no/such/folder"}).Failure, Failure::File);
    Server.Stop();
    EXPECT_EQ(Ask({}).Failure, Failure::Connect);
}

TEST_F(HttpTest, OnlyAWholeDownloadLeavesAFile) {
    Server.Answer = [](const HttpServer::Request& request) -> HttpServer::Reply {
        if (request.Target == "/old") return {.Status = 302, .Location = "/new"};
        return {request.Target == "/new" ? 200 : 404, "text"};
    };
    EXPECT_TRUE(Ask({.Url = Server.Url() + "/old", .File = File}).IsSuccess());
    std::string text;
    std::ifstream(File) >> text;
    EXPECT_EQ(text, "text");

    // The file of the first download still exists here, so this also shows that a failed download
    // removes an older one.
    EXPECT_EQ(Ask({.File = File}).Status, 404);
    EXPECT_FALSE(std::filesystem::exists(File));
}

TEST_F(HttpTest, ProgressIsToldUntilTheTaskIsDropped) {
    Answer({200, std::string(1000, 'x'), Stall});
    float share = 0;
    Task<Response> task =
        Send({.Url = Server.Url(), .File = File, .Progress = [&](float now) { share = now; }});
    // The stalled reply never gets past half, so the task is certainly unfinished when it is
    // dropped.
    EXPECT_TRUE(HttpServer::RunUntil([&] { return share == 0.5f; }));
    task.Drop();
    EXPECT_FALSE(std::filesystem::exists(File));
}

TEST_F(HttpTest, ASignedRequestNamesTheKeyButNotItsSecret) {
    Ask({.Method = "POST", .Body = "{}", .Signing = Signing{"us-east-1", "sqs", "ID", "secret"}});
    // The pattern must match the whole header, so there is no room in it for the secret.
    EXPECT_THAT(Server.Requests.at(0).Headers["authorization"],
                testing::MatchesRegex("AWS4-HMAC-SHA256 Credential=ID/[0-9]{8}/us-east-1/sqs/aws4_request, "
                                      "SignedHeaders=[-a-z;]+, Signature=[0-9a-f]{64}"));
}

TEST_F(HttpTest, EscapingLeavesOnlyWhatMeansNothingInAQuery) {
    // The last letter is two bytes in UTF-8, C3 and A9, and each is escaped by itself.
    EXPECT_EQ(Escape("a-Z_0 &=\"é"), "a-Z_0%20%26%3D%22%C3%A9");
}

} // namespace
} // namespace Engine::Http
