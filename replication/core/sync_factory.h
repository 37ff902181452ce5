// Makes the two sides of every match: over the network, or within this process.
#pragma once

#include "engine/time/frame_loop.h"
#include "replication/core/logic_handler.h"
#include "replication/core/presentation_handler.h"

namespace Quarvel {

struct LocalMatch;

class SyncFactory {
public:
    /// Settings and clock must outlive the factory and what it makes. The clock must be the one that also
    /// feeds the simulation's steps: with another one, the views of a local match would leave it behind after
    /// a hitch.
    explicit SyncFactory(const SharedMatchSettings& settings,
                         const Engine::FrameClock& clock = Engine::MainLoop().Clock)
        : _settings(settings), _clock(clock) {}

    std::unique_ptr<LogicHandler> CreateLogic(bool localProtocol, StartData data);
    /// `playerId` is the player's id inside the match.
    std::unique_ptr<PresentationHandler> CreatePresentation(int playerId, bool localProtocol, float fixedTime,
                                                            StartData data);

    // At the end of a match within this process, each side says that it is done. The next match begins with
    // nothing of it.
    void ClearLocalLogic();
    void ClearLocalPresentation();

private:
    const SharedMatchSettings& _settings;
    const Engine::FrameClock& _clock;
    std::shared_ptr<LocalMatch> _local; // the handlers keep it, too
};

} // namespace Quarvel
