// Questions about a capture point: who is on it, and how the teams stand.
#pragma once

#include <optional>
#include <stdexcept>

#include "simulation/shared/capture_point_data.h"

namespace Quarvel::Gameplay::Core::Logic::CapturePointUtils {

/// The team's one of two values. Throws for a team that has none.
template<class T>
T& OfTeam(Team team, T& team1, T& team2) {
    if (team == Team::Team1) return team1;
    if (team == Team::Team2) return team2;
    throw std::invalid_argument("Unknown value " + EnumText(team));
}

inline int GetTeamScore(const CapturePointScoreData& score, Team team) {
    return OfTeam(team, score.Team1Score, score.Team2Score);
}
inline int GetTeamCapturedPoints(const FlashPointScoreData& score, Team team) {
    return OfTeam(team, score.Team1CapturedPoints, score.Team2CapturedPoints);
}

/// Somebody on the point isn't of the owner's team.
bool IsEnemyTeamOnCapturePoint(const CapturePointContestersData& contesters, Team ownerTeam);

/// None before the curve's first time.
std::optional<float> GetValue(const TimeBasedFloatData& curve, float time);

} // namespace Quarvel::Gameplay::Core::Logic::CapturePointUtils
