// Downloads what lies under a base address, into memory or into a file. A download ends with its job:
// dropping that aborts it, and its callback is not called.
#pragma once

#include "engine/net/http.h"
#include "foundation/logging/error_handler.h"

namespace Quarvel {

struct NetworkDataSettings {
    std::string BasePath;
    int LoadTimeout = 30; // seconds
};

class NetworkDataLoader {
public:
    /// With an error it has nothing else.
    struct Result {
        std::optional<IError> Error;
        std::string Message;            // what was loaded into memory
        std::filesystem::path FileName; // or where it was written

        std::vector<std::uint8_t> Bytes() const { return {Message.begin(), Message.end()}; }
    };
    using Progress = std::function<void(float share)>; // each frame
    using Action = std::function<void(const Result& result)>;

    explicit NetworkDataLoader(NetworkDataSettings settings) : _settings(std::move(settings)) {}

    Engine::Task<> DownloadToMem(const std::string& uri, Progress progress, Action action) const {
        return DownloadToDisk(uri, {}, std::move(progress), std::move(action));
    }
    Engine::Task<> DownloadToDisk(const std::string& uri, std::filesystem::path tempPath, Progress progress,
                                  Action action) const;

private:
    NetworkDataSettings _settings;
};

} // namespace Quarvel
