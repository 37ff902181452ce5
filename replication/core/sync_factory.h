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

    // At the end of a match within this process, each side says that it is done; for another handler these do
    // nothing. The next match begins with nothing of it.
    static void ClearLocalLogic(LogicHandler& handler);
    static void ClearLocalPresentation(PresentationHandler& handler);

private:
    /// The match that waits for this side, or a new one.
    std::shared_ptr<LocalMatch> JoinLocal(bool LocalMatch::*hasSide);

    const SharedMatchSettings& _settings;
    const Engine::FrameClock& _clock;
    std::weak_ptr<LocalMatch> _local;              // the newest; its handlers keep it
    std::weak_ptr<const std::string> _hostedMatch; // over the network, by its id
};

} // namespace Quarvel
