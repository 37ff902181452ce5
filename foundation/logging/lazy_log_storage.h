// Keeps every line of the engine's log from the first moments of the start until somebody ships them.
#pragma once

#include <memory>
#include <mutex>
#include <vector>

#include "engine/core/log.h"

namespace Quarvel {

class LazyLogStorage {
public:
    LazyLogStorage();
    ~LazyLogStorage() { Dispose(); }
    LazyLogStorage(const LazyLogStorage&) = delete;
    LazyLogStorage& operator=(const LazyLogStorage&) = delete;

    std::vector<Engine::Log::Line> GetMessages() const;
    /// Stops listening; the lines stay readable.
    void Dispose();

private:
    // Shared with the listener, which another thread may still be calling while this is destroyed.
    struct Lines {
        std::mutex Lock;
        std::vector<Engine::Log::Line> Messages;
    };
    std::shared_ptr<Lines> _lines = std::make_shared<Lines>();
    int _listener;
};

} // namespace Quarvel
