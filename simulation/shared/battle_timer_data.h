// The clock of a match and how it ends; all on the level's entity.
#pragma once

#include "foundation/contracts/match_types.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

struct BattleTimerData {
    bool Progress = false; ///< the match runs; never true again once it is over
    float TimeRemain = 0;  ///< in seconds; goes on below 0
    int MatchTime = 0;     ///< the whole length in seconds
    Team WinnerTeam = Team::Unknown;
};

/// The match is decided.
struct FinishBattleData {
    Team WinnerTeam = Team::Unknown;
};

/// The pause between the decision and the end, in seconds.
struct BattleFinishTimeoutImmutableData {
    float Value = 0;
};
/// What is left of the pause.
struct BattleFinishTimeoutDynamicData {
    float Value = 0;
};

} // namespace Quarvel::Gameplay::Core::Logic
