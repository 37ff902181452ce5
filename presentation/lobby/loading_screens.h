// The two windows that cover the screen while scenes change.
#pragma once

#include "client/gui/window_model.h"
#include "foundation/contracts/start_data.h"

namespace Quarvel {

class IMatchMetaProvider;

/// At the start, on the way to the lobby, and before the tutorial's match.
class LoadingViewModel final : public BaseWindowModel {
public:
    /// Lets go of what it has kept for the loading, before it is hidden.
    void Clear() { Disposables.Dispose(); }
};

/// Before every other match: where it is played, and who meets whom.
class LoadingMatchViewModel final : public BaseWindowModel {
public:
    /// Before it is shown. Throws when the design lacks the match's preset or modifier.
    void Init(const IMatchMetaProvider& match);
    void Init(const StartData& match);

    int MyPlayer = 0; ///< his id in the match
    int LevelId = 0;
    int GameModeId = 0;
    int MatchModifierId = 0;
    MatchModifierType ModifierType = MatchModifierType::None;
    bool IsPractice = false;
    std::vector<StartPlayerData> Allies, Enemies;
};

} // namespace Quarvel
