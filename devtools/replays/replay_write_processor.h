// Records the packets of one match, and stores them when its result arrives. A match that is left before
// leaves nothing.
#pragma once

#include "foundation/contracts/transport.h"
#include "network/match/match_meta_provider.h"
#include "network/replay/replay_storage.h"

namespace Quarvel {

class ReplayWriteProcessor {
public:
    /// Before the match connects.
    ReplayWriteProcessor(ITransportClientConnection& transport, const IMatchMetaProvider& meta,
                         IReplayWriteStorage& storage);
    ReplayWriteProcessor(const ReplayWriteProcessor&) = delete;

private:
    void OnReceived(PacketView packet);
    void OnSent(PacketView packet);

    IReplayWriteStorage& _storage;
    ReplayData _replay;
    Engine::Subscription _received, _sent;
};

} // namespace Quarvel
