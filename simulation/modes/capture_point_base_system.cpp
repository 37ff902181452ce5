/*
 * Answers whether the match is decided and whether a point is disputed, and logs the winner before
 * handing on to the inherited FinishGame.
 */
#include "simulation/modes/capture_point_base_system.h"

#include "simulation/shared/battle_timer_data.h"

namespace Quarvel::Gameplay::Core::Logic {

bool CapturePointBaseSystem::IsBattleFinished() const {
    return Entities().Has<FinishBattleData>(Entities().SingletonEntity<BattleTimerData>());
}

bool CapturePointBaseSystem::IsCapturePointContested(const CapturePointContestersData& contesters) {
    auto& list = contesters.Contesters;
    // Comparing with the first contester is enough: if nobody differs from him, there is one team.
    // An empty list has no first.
    return !list.empty() && CapturePointUtils::IsEnemyTeamOnCapturePoint(contesters, list[0].Team);
}

void CapturePointFinishBaseSystem::FinishGame(Team winnerTeam) {
    Log::Plain("<color=green>Win team: {0}</color>", EnumText(winnerTeam));
    CapturePointBaseSystem::FinishGame(winnerTeam);
}

} // namespace Quarvel::Gameplay::Core::Logic
