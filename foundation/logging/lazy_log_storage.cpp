/*
 * Collects log lines through a listener and gives out copies of them.
 */
#include "foundation/logging/lazy_log_storage.h"

namespace Quarvel {

LazyLogStorage::LazyLogStorage() {
    _listener = Engine::Log::AddListener([lines = _lines](const Engine::Log::Line& line) {
        std::lock_guard lock(lines->Lock);
        lines->Messages.push_back(line);
    });
}

std::vector<Engine::Log::Line> LazyLogStorage::GetMessages() const {
    // The copy is made under the lock, because a line may arrive from another thread meanwhile.
    std::lock_guard lock(_lines->Lock);
    return _lines->Messages;
}

void LazyLogStorage::Dispose() {
    Engine::Log::RemoveListener(_listener);
}

} // namespace Quarvel
