// Which match comes next. After each one, what was played drops to priority 0 and all else rises by chance,
// so that what has waited longest is preferred.
#pragma once

#include "meta/rules/container.h"

namespace Quarvel::Meta {

class MatchAccessor {
public:
    explicit MatchAccessor(Container& rules)
        : _rules(rules), _static(rules.Static.MatchStatic), _state(*rules.State.MatchState) {}

    /// The preset that the design gives a game mode now.
    const Design::LevelConfig& GetCurrentConfig(int gameModeId) const;
    PlayerMatchStartParams GetMatchParamData() const;
    bool IsLocalMatchmaking() const;
    /// Matches before the last 32 count as lost. 1 for none.
    double LastMatchesWinRate(int consideredMatchesCount) const;

    void UpdateModeAndLevelPriorities(int lastGameModeId, int lastLevelId, LogicRandom& random);
    void UpdateModifierPriorities(int lastMatchModifierId, LogicRandom& random);

private:
    Container& _rules;
    const Design::MatchStatic& _static;
    MatchState& _state;
};

} // namespace Quarvel::Meta
