/*
 * Gives the owner of a captured point one score per TickDuration held, and finishes the game at
 * MaxScore outside flash point mode. A change of owner starts the tick anew, and overtime keeps
 * the score from rising past its threshold.
 */
#include "simulation/modes/capture_point_base_system.h"
#include "simulation/modes/game_mode.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Whoever holds a point scores as time goes by.
class CapturePointScoreSystem : public CapturePointBaseSystem {
    void OnUpdate() override {
        if (IsBattleFinished()) return;
        for (auto [entity, point, overtime, score] :
             Entities()
                 .Each<const CapturePointData, const CapturePointOvertimeData, CapturePointScoreData>()) {
            if (point.IsFirstCapture) continue;
            if (score.LastOwnerTeam == point.OwnerTeam) {
                score.TimeSinceLastTick += DeltaTime();
            } else {
                score.LastOwnerTeam = point.OwnerTeam;
                // A new owner waits a whole TickDuration for his first score; the time the former
                // one had gathered is lost.
                score.TimeSinceLastTick = 0;
            }
            if (score.TimeSinceLastTick < score.TickDuration) continue;
            int& ownerScore = CapturePointUtils::OfTeam(point.OwnerTeam, score.Team1Score, score.Team2Score);
            if (overtime.IsOvertimeActive && ownerScore >= CapturePointScoreData::OvertimeThreshold) continue;
            ownerScore++;
            // The rest carries over, so uneven steps don't slow the scoring: at a tick of 1
            // second, 1.05 leaves 0.05 for the next.
            score.TimeSinceLastTick -= score.TickDuration;
        }
    }
};
REGISTER_SYSTEM(CapturePointScoreSystem);

/// The first team with the full score wins. Where points are fought for one after the other, FlashPointSystem
/// decides instead.
class CapturePointFinishSystem : public CapturePointFinishBaseSystem {
    void OnUpdate() override {
        if (FindGameMode(Entities()) == GameModeType::FlashPoint || IsBattleFinished()) return;
        for (auto [entity, point, score] :
             Entities().Each<const CapturePointData, const CapturePointScoreData>()) {
            // This also keeps GetTeamScore from being asked for an Unknown owner, for whom it
            // throws.
            if (point.IsFirstCapture) continue;
            if (CapturePointUtils::GetTeamScore(score, point.OwnerTeam) >= CapturePointScoreData::MaxScore)
                FinishGame(point.OwnerTeam);
        }
    }
};
REGISTER_SYSTEM(CapturePointFinishSystem);

} // namespace Quarvel::Gameplay::Core::Logic
