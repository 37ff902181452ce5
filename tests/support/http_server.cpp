/*
 * Serves HTTP on non-blocking sockets from the Update phase of the main loop, without a thread.
 * Each pass accepts waiting connections, then reads, answers and writes on each as far as that
 * goes without blocking. Input gathers until Parse finds a whole request, and the reply waits in
 * Out until it is sent. A connection gets one answer at most. Nothing moves unless the loop is
 * stepped, which RunUntil does.
 */
#include "tests/support/http_server.h"

#include <chrono>
#include <sstream>
#include <thread>

#include <arpa/inet.h>
#include <fmt/format.h>
#include <sys/socket.h>
#include <unistd.h>

#include "engine/time/frame_loop.h"

namespace Tests {

namespace {

/// Nothing while the text isn't a whole request yet.
std::optional<HttpServer::Request> Parse(const std::string& text) {
    std::size_t headEnd = text.find("\r\n\r\n");
    if (headEnd == std::string::npos) return std::nullopt;
    HttpServer::Request request;
    // The two extra characters keep the line break of the last header, so that every header line
    // ends in the "\r" removed below.
    std::istringstream head(text.substr(0, headEnd + 2));
    std::string line;
    head >> request.Method >> request.Target;
    // Drops the rest of the request line, which is the protocol version.
    std::getline(head, line);
    while (std::getline(head, line)) {
        line.pop_back();
        std::string name = line.substr(0, line.find(':'));
        for (char& letter : name)
            letter = static_cast<char>(std::tolower(letter));
        // Skips the colon and the space: in "Host: a" the name has 4 letters and the value starts
        // at 6. The minimum keeps substr in range when nothing follows the name.
        request.Headers[name] = line.substr(std::min(line.size(), name.size() + 2));
    }
    request.Body = text.substr(headEnd + 4);
    auto length = request.Headers.find("content-length");
    // The body is still on its way; the text is parsed again from its beginning in the next pass.
    if (length != request.Headers.end() && request.Body.size() < std::stoul(length->second))
        return std::nullopt;
    return request;
}

} // namespace

HttpServer::HttpServer() : _listener(socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0)) {
    sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    socklen_t size = sizeof address;
    auto* general = reinterpret_cast<sockaddr*>(&address);
    // The address names no port, so the system picks a free one, and getsockname writes it back
    // for the URL.
    if (bind(_listener, general, size) != 0 || listen(_listener, 64) != 0 ||
        getsockname(_listener, general, &size) != 0)
        throw std::runtime_error("the test's web server can't listen");
    _url = fmt::format("http://127.0.0.1:{0}", ntohs(address.sin_port));
    _frames = Engine::MainLoop().On(Engine::Phase::Update, [this] { Serve(); });
}

HttpServer::~HttpServer() {
    Stop();
}

void HttpServer::Stop() {
    // The frames go first, so that Serve doesn't run on closed sockets.
    _frames = {};
    for (Connection& connection : std::exchange(_connections, {}))
        close(connection.Socket);
    // The -1 lets the destructor call Stop again after a test has done so.
    if (_listener >= 0) close(std::exchange(_listener, -1));
}

void HttpServer::Serve() {
    for (int socket; (socket = accept4(_listener, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC)) >= 0;)
        _connections.push_back({socket});
    _connections.remove_if([this](Connection& connection) {
        bool isOver = !Serve(connection);
        if (isOver) close(connection.Socket);
        return isOver;
    });
}

bool HttpServer::Serve(Connection& connection) {
    char bytes[1 << 14];
    ssize_t count;
    while ((count = recv(connection.Socket, bytes, sizeof bytes, 0)) > 0)
        connection.In.append(bytes, count);
    // Comes before the check for the end, so a request is still recorded if the client closed its
    // side right after sending it.
    if (!connection.IsAsked) AnswerIfAsked(connection);
    if (count == 0 || connection.In.starts_with('\x16')) return false; // it speaks no TLS
    if (!connection.Out.empty()) {
        // Without MSG_NOSIGNAL, writing to a connection that the client has closed would raise
        // SIGPIPE and could end the process.
        count = send(connection.Socket, connection.Out.data(), connection.Out.size(), MSG_NOSIGNAL);
        // EAGAIN means that the socket's buffer is full, so the rest is tried in the next pass;
        // any other error ends the connection.
        if (count < 0) return errno == EAGAIN;
        connection.Out.erase(0, count);
    }
    // StaysOpen is true until there is an answer. After that a whole reply ends the connection
    // once Out is empty, and HangUp ends it at once.
    return connection.StaysOpen || !connection.Out.empty();
}

void HttpServer::AnswerIfAsked(Connection& connection) {
    std::optional<Request> request = Parse(connection.In);
    if (!request) return;
    request->Time = Engine::MainLoop().Clock.RealTime;
    // Recorded before Answer is called, so Answer already finds this request at the end of the
    // list.
    Requests.push_back(*request);
    connection.IsAsked = true;

    Reply reply = Answer(*request);
    connection.StaysOpen = reply.Manner == Manner::Silent || reply.Manner == Manner::Stall;
    if (reply.Manner == Manner::Silent || reply.Manner == Manner::HangUp) return;
    connection.Out = fmt::format("HTTP/1.1 {0} Test\r\nConnection: close\r\nContent-Length: {1}\r\n",
                                 reply.Status, reply.Body.size());
    if (!reply.Location.empty()) connection.Out += "Location: " + reply.Location + "\r\n";
    // A stalled reply still announces the full length: of 10 bytes the client gets 5 and waits for
    // the others.
    connection.Out += "\r\n" + reply.Body.substr(0, reply.Body.size() / (connection.StaysOpen ? 2 : 1));
}

bool HttpServer::RunUntil(const std::function<bool()>& condition, double frameLength) {
    using namespace std::chrono;
    // The condition is checked first, so one that already holds runs no frame.
    for (auto end = steady_clock::now() + minutes(1); !condition();) {
        if (steady_clock::now() > end) return false;
        Engine::MainLoop().Step(frameLength);
        std::this_thread::sleep_for(microseconds(50));
    }
    return true;
}

} // namespace Tests
