// How many gems each team holds.
#pragma once

#include "simulation/shared/gem_data.h"

namespace Quarvel::Gameplay::Core::Logic::GemGrabScoreUtils {

/// 0 for those who have no team.
inline int GetTeamScore(const GemGrabModeDynamicData& state, Team team) {
    return team == Team::Team1 ? state.Team1Score : team == Team::Team2 ? state.Team2Score : 0;
}

} // namespace Quarvel::Gameplay::Core::Logic::GemGrabScoreUtils
