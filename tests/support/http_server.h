// A web server on the loopback address that records what it is asked and answers as the test says. It works
// in the frames of the main loop, so a test needs no lock.
#pragma once

#include <functional>
#include <list>
#include <map>
#include <string>
#include <vector>

#include "engine/core/event.h"

namespace Tests {

class HttpServer {
public:
    struct Request {
        std::string Method;
        std::string Target;                         ///< path and query, as they came
        std::map<std::string, std::string> Headers; ///< by their names in lower case
        std::string Body;
        double Time = 0; ///< the main loop's real time
    };

    enum class Manner {
        Whole,
        Silent, ///< never answers
        HangUp, ///< closes the connection in place of an answer
        Stall,  ///< sends the first half of the body and nothing more
    };
    struct Reply {
        int Status = 200;
        std::string Body;
        HttpServer::Manner Manner = HttpServer::Manner::Whole;
        std::string Location;
    };

    HttpServer();
    ~HttpServer();

    /// "http://127.0.0.1:PORT"
    const std::string& Url() const { return _url; }
    /// From now on connections are refused.
    void Stop();

    /// 200 without a body, until a test says otherwise.
    std::function<Reply(const Request&)> Answer = [](const Request&) { return Reply{}; };
    std::vector<Request> Requests;

    /// Runs frames of this length until the condition holds; false after a minute of the wall clock. With
    /// the length 0 the loop's clocks stand still, however long the network takes.
    static bool RunUntil(const std::function<bool()>& condition, double frameLength = 0);

private:
    struct Connection {
        int Socket;
        std::string In, Out;
        bool IsAsked = false;
        bool StaysOpen = true;
    };

    void Serve();
    /// False when the connection is over.
    bool Serve(Connection& connection);
    void AnswerIfAsked(Connection& connection);

    int _listener;
    std::string _url;
    std::list<Connection> _connections;
    Engine::Subscription _frames;
};

} // namespace Tests
