/*
 * Runs an HTTP request and hands its outcome to the action, turning an unsuccessful reply and an
 * exception alike into the result's error.
 */
#include "network/transport/network_data_loader.h"

#include <fmt/format.h>

namespace Quarvel {

namespace {

IError LoadError(std::string message) {
    return {.Message = std::move(message), .Text = [](const IError& error) {
                return fmt::format("Code = {0}, Name = {1}, Message = {2}, Data = , StackTrace = \n{3}",
                                   error.Code, error.Name, error.Message, error.StackTrace);
            }};
}

Engine::Task<> Download(Engine::Http::Request request, NetworkDataLoader::Action action) {
    NetworkDataLoader::Result result;
    try {
        auto loading = Engine::Http::Send(request);
        Engine::Http::Response reply = co_await std::move(loading);
        if (!reply.IsSuccess()) throw std::runtime_error(reply.Error);
        result.Message = std::move(reply.Body);
        result.FileName = request.File;
    } catch (const std::exception& error) {
        result.Error = LoadError(error.what());
    }
    // Outside the try, so that an exception from the action isn't taken for a failed download,
    // which would call it again.
    action(result);
}

} // namespace

Engine::Task<> NetworkDataLoader::DownloadToDisk(const std::string& uri, std::filesystem::path tempPath,
                                                 Progress progress, Action action) const {
    // No coroutine itself: uri and settings are read before it returns, and Download holds its
    // arguments by value, so neither has to outlive the call.
    return Download({.Url = _settings.BasePath + uri,
                     .Timeout = static_cast<double>(_settings.LoadTimeout),
                     .File = std::move(tempPath),
                     .Progress = std::move(progress)},
                    std::move(action));
}

} // namespace Quarvel
