/*
 * Delivers one message through two nested loops. Attempt repeats a request at once while the
 * failure may pass, and Send waits after each failed Attempt before the next, until one succeeds
 * or the limit of the settings is reached. A success ends Send quietly, and running out of
 * attempts ends it with an exception.
 */
#include "network/match/amazon_sqs_sender.h"

#include "engine/core/log.h"
#include "engine/time/frame_loop.h"

namespace Quarvel {

namespace Http = Engine::Http;

Engine::Task<> AmazonSqsSender::Send(std::string url, std::string data) {
    const CloudCredentials& key = _settings.Credentials;
    if (!key.IsConfigured()) throw std::runtime_error("There are no credentials for the queue");
    if (std::size_t scheme = url.find("://"); scheme != std::string::npos) url.erase(0, scheme + 3);
    url.insert(0, _settings.UseHttp ? "http://" : "https://");
    Http::Request request{.Method = "POST",
                          .Url = url,
                          .Body = "Action=SendMessage&Version=2012-11-05&MessageBody=" + Http::Escape(data),
                          .Timeout = static_cast<double>(_settings.TimeoutSeconds)};
    request.Headers.emplace_back("Content-Type", "application/x-www-form-urlencoded");
    request.Signing.emplace(std::string(CloudRegion), "sqs", key.AccessId, key.AccessKey);

    for (int attempt = 1; attempt <= _settings.MaxAttempts; attempt++) {
        Http::Response response = co_await Attempt(request);
        if (response.IsSuccess()) co_return;
        Engine::Log::Exception(std::runtime_error("The queue didn't take the message: " + response.Error));
        // Doubles with each attempt up to the maximum: a MinTimeout of 0.5 and a MaxTimeout of 5
        // give waits of 1, 2, 4, 5 and 5 seconds.
        float wait = std::min(std::ldexp(_settings.MinTimeout, attempt), _settings.MaxTimeout);
        co_await Engine::MainLoop().AfterRealTime(std::floor(wait * 1000) / 1000.0);
    }
    throw std::runtime_error("The queue can't be reached");
}

Engine::Task<Http::Response> AmazonSqsSender::Attempt(Http::Request request) const {
    for (int retries = 0;; retries++) {
        Http::Response response = co_await Http::Send(request);
        bool mayPass = response.Failure != Http::Failure::None || response.Status >= 500;
        // An answer below 500 goes back at once, even a refusal. With a MaxErrorRetry of 2 a
        // lasting failure costs three requests.
        if (!mayPass || retries >= _settings.MaxErrorRetry) co_return response;
    }
}

} // namespace Quarvel
