// How two teams stand to each other.
#pragma once

#include "foundation/contracts/match_types.h"

namespace Quarvel::TeamHelper {

constexpr Team GetEnemyTeam(Team team) {
    return team == Team::Team1 ? Team::Team2 : team == Team::Team2 ? Team::Team1 : Team::Unknown;
}
// Unknown is on no side: it is neither ally nor enemy of any team, itself included, so a false
// answer here doesn't mean that IsEnemy is true.
constexpr bool IsAlly(Team team, Team otherTeam) {
    return team == otherTeam && team != Team::Unknown;
}
constexpr bool IsEnemy(Team team, Team otherTeam) {
    return team != otherTeam && team != Team::Unknown && otherTeam != Team::Unknown;
}

} // namespace Quarvel::TeamHelper
