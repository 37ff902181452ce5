// The window over the end scene of a match: first the outcome above both teams, then what the player has
// earned.
#pragma once

#include "client/gui/window_model.h"

namespace Quarvel {

class EndMatchSystem;

class MatchResultScreenModel final : public BaseWindowModel {
public:
    /// Before each showing, once the scene has its result.
    void Init(EndMatchSystem& system);
    /// Moves the scene on from the line-up.
    Engine::Task<> Continue();

    bool Won = false;
    bool SkipTeamsShowing = false;
    int Rating = 0;       ///< gained, or lost
    int SeasonTokens = 0; ///< with those of the doublers

private:
    Engine::Ref<EndMatchSystem> _system;
};

} // namespace Quarvel
