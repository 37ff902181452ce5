// Stands in a level, and records the match that is played there.
#pragma once

#include "devtools/replays/replay_write_processor.h"
#include "engine/scenes/scene_component.h"

namespace Quarvel {

class MatchDependencyStorage;

class ReplayCoreWidget final : public Engine::SceneComponent {
public:
    /// Before the match connects; it needn't exist yet. Without a storage nothing is recorded.
    void Init(IReplayWriteStorage* writeStorage, const MatchDependencyStorage& matches);

private:
    void OnDestroy() override;

    std::optional<ReplayWriteProcessor> _processor;
    Engine::Subscription _matches;
};

} // namespace Quarvel
