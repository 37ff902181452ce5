// Requests over HTTP and HTTPS. They advance with the frames of the main loop, and end on the main thread:
//
//     Http::Request request{.Method = "POST", .Url = address, .Body = text};
//     Http::Response response = co_await Http::Send(request);
//     if (!response.IsSuccess()) Log::Error("{0}", response.Error);
//
// Certificates are always checked. Dropping the task aborts its request.
#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/tasks/task.h"

namespace Engine::Http {

using Headers = std::vector<std::pair<std::string, std::string>>;

/// The key with which a request is signed for a cloud service (signature version 4).
struct Signing {
    std::string Region;
    std::string Service;
    std::string AccessId;
    std::string AccessKey;
};

struct Request {
    std::string Method = "GET"; ///< only a GET follows redirections
    std::string Url;            ///< goes out as it stands: see Escape
    Http::Headers Headers;
    std::string Body;
    /// Seconds of the wall clock for the whole exchange; 0 sets no limit.
    double Timeout = 30;
    /// The reply's body is written here in place of Response::Body. A failed request leaves no file.
    std::filesystem::path File;
    std::optional<Http::Signing> Signing;
    /// Each frame until the end: the share of the reply that has come, 0 while its length is unknown.
    std::function<void(float share)> Progress;
};

/// How far a request got that has no whole reply.
enum class Failure {
    None,
    Resolve,
    Connect,
    Handshake,
    Certificate,
    Send,
    Receive,
    Timeout,
    File,  ///< Request::File can't be written
    Other, ///< a malformed request or reply
};

struct Response {
    Http::Failure Failure = Http::Failure::None;
    int Status = 0;
    std::string Body;
    /// Why it is no success, for people: the failure, or the status.
    std::string Error;

    bool IsSuccess() const { return Failure == Http::Failure::None && Status >= 200 && Status < 300; }
};

/// Takes a frame at least, and throws nothing but what Request::Progress throws.
Task<Response> Send(Request request);

/// A text as it may stand in a query or a form.
std::string Escape(std::string_view text);

} // namespace Engine::Http
