// Hands every line of the engine's log but warnings to the sender plug-in, with the player and session that
// it belongs to.
#pragma once

#include <optional>

#include "foundation/logging/lazy_log_storage.h"

namespace Quarvel {

class ProviderFactory;

class SendLogService {
public:
    SendLogService();
    SendLogService(const SendLogService&) = delete;
    ~SendLogService() { Dispose(); }

    /// Ships what the storage has kept, and takes its place. The service is disposed before the factory goes.
    void Init(ProviderFactory& providerFactory, LazyLogStorage& storage);
    void SetClientParams(std::string playerId, std::string sessionId);
    void StartSession(std::string sessionId);
    void StopSession();
    void Dispose();

private:
    // Shared with the listener, which another thread may still be calling while this is destroyed.
    struct Shipping;
    std::shared_ptr<Shipping> _shipping;
    std::optional<int> _listener;
};

} // namespace Quarvel
