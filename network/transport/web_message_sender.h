// Typed requests over HTTP: a record goes out as the JSON body of a POST, and one comes back. A failed
// exchange is repeated at once.
#pragma once

#include "engine/net/http.h"
#include "foundation/logging/error_handler.h"
#include "foundation/storage/json_serializator.h"

namespace Quarvel {

struct WebMessageSettings {
    std::string BasePath; // a request's path follows it as it stands
    int Timeout = 10;     // seconds of one attempt
    int CountTryes = 1;
    std::function<Engine::Http::Headers(const std::string& localPath)> GetHeader;
};

/// Has one of the two.
template<class TResponse>
struct WebResult {
    std::optional<TResponse> Response;
    std::optional<IError> Error;
};

class WebMessageSender {
public:
    WebMessageSender(WebMessageSettings settings, JsonSerializator serializer)
        : _settings(std::move(settings)), _serializer(serializer) {}

    /// Throws nothing. The task needs the sender no longer than the call does.
    template<class TResponse, class TRequest>
    Engine::Task<WebResult<TResponse>> Send(std::string localPath, TRequest request) const {
        WebResult<TResponse> result;
        result.Response.emplace();
        auto exchange = Exchange(_settings, localPath, _serializer.SerializeString(request),
                                 Engine::TypeOf<TResponse>, &*result.Response);
        result.Error = co_await exchange;
        if (result.Error) result.Response.reset();
        co_return result;
    }

private:
    static Engine::Task<std::optional<IError>> Exchange(WebMessageSettings settings, std::string localPath,
                                                        std::string body, const Engine::Type& type,
                                                        void* response);

    WebMessageSettings _settings;
    JsonSerializator _serializer;
};

} // namespace Quarvel
