/*
 * Posts a body under the base path, repeats the request while replies are unsuccessful, and reads
 * the JSON of the successful one into the caller's object. An unsuccessful last reply or a
 * std::exception on the way comes back as an error instead of being thrown. The type and the
 * response are not copied, so both must live until the task has ended.
 */
#include "network/transport/web_message_sender.h"

#include <fmt/format.h>

#include "engine/core/log.h"

namespace Quarvel {

namespace Http = Engine::Http;

namespace {

IError WebError(std::string message) {
    return ErrorHandler::Create(std::move(message), 440000);
}

/// A scheme, and something behind it.
bool IsAbsolute(std::string_view url) {
    std::size_t colon = url.find("://");
    return colon != url.npos && colon > 0 && colon + 3 < url.size();
}

} // namespace

Engine::Task<std::optional<IError>> WebMessageSender::Exchange(WebMessageSettings settings,
                                                               std::string localPath, std::string body,
                                                               const Engine::Type& type, void* response) {
    // The body is copied, not moved, since the error texts below quote it.
    Http::Request request{.Method = "POST",
                          .Url = settings.BasePath + localPath,
                          .Body = body,
                          .Timeout = static_cast<double>(settings.Timeout)};
    Http::Response reply;
    int triesLeft = settings.CountTryes;
    try {
        if (!IsAbsolute(request.Url)) throw std::invalid_argument("Invalid URI: " + request.Url);
        // A count of 3 allows up to three sends, 0 or less still one. An exception ends the loop
        // at once, without another try.
        do {
            // Asked anew for each try, so the headers may differ between them.
            if (settings.GetHeader) request.Headers = settings.GetHeader(localPath);
            Engine::Task<Http::Response> attempt = Http::Send(request);
            reply = co_await attempt;
        } while (!reply.IsSuccess() && --triesLeft > 0);
    } catch (const std::exception& error) {
        co_return WebError(fmt::format("{0}\n{1}", error.what(), Engine::Log::StackTrace()));
    }
    if (!reply.IsSuccess())
        co_return WebError(
            fmt::format("No connect in server. count try = {0} \n request = {1} \n error = {2} {3}",
                        triesLeft, body, reply.Body, reply.Error));
    try {
        Engine::Json::Read(reply.Body, type, response);
    } catch (const std::exception&) {
        co_return WebError(
            fmt::format("No parse server response. \nrequest = {0} \nresponse = {1}", body, reply.Body));
    }
    co_return std::nullopt;
}

} // namespace Quarvel
