/*
 * Follows the current match and keeps a write processor on its connection, unless it is a replay
 * or local.
 */
#include "devtools/replays/replay_core_widget.h"

#include "network/match/match_dependency_storage.h"

namespace Quarvel {

REGISTER_CONTENT(ReplayCoreWidget);

void ReplayCoreWidget::Init(IReplayWriteStorage* writeStorage, const MatchDependencyStorage& matches) {
    if (writeStorage == nullptr) return;
    _matches = matches.MatchProcessor().Subscribe([this, writeStorage, &matches](const auto& match) {
        // The old recording ends before the next can begin, and also when there is no match.
        _processor.reset();
        if (!match) return;
        const IMatchMetaProvider& meta = *matches.CurrentMeta();
        // Within one process nothing of the match goes into packets.
        if (meta.Type() != ConnectType::Replay && !meta.StartData().IsLocal)
            _processor.emplace(match->Connection().TransportConnection(), meta, *writeStorage);
    });
}

void ReplayCoreWidget::OnDestroy() {
    // First, so that no new match can start another processor.
    _matches.reset();
    _processor.reset();
}

} // namespace Quarvel
