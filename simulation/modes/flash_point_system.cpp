/*
 * Runs a match over several places by moving the same point entity on. A full score adds to the
 * owner's captured places; below PointsToWin the point's state is reset and it goes through
 * activation again, otherwise the game is finished. The sum of both teams' captures is the index
 * of the current place, so no other record of it is kept.
 */
#include "engine/random/random.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/modes/capture_point_base_system.h"

namespace Quarvel::Gameplay::Core::Logic {

/// The point is fought for at one place after the other. Whoever has the full score at one place has captured
/// it; the first team with enough of them wins.
class FlashPointSystem : public CapturePointFinishBaseSystem {
    void InitializeInternal() override {
        for (auto [entity, places] : Entities().Each<FlashPointData>())
            Random::Shuffle(places.PointsPositions);
    }

    void OnUpdate() override {
        auto* places = Entities().FindSingleton<FlashPointData>();
        auto* captured = Entities().FindSingleton<FlashPointScoreData>();
        if (!places || !captured || IsBattleFinished()) return;
        for (auto [entity, point, score, output, overtime] :
             Entities()
                 .Each<CapturePointData, CapturePointScoreData, CapturePointOutputData,
                       CapturePointOvertimeData>()) {
            // Captures of 2 and 1 give index 3. With PointsToWin at 3 the sum can reach 4 before
            // somebody wins, so PointsPositions then needs five entries.
            UpdateCapturePointPosition(*places,
                                       captured->Team1CapturedPoints + captured->Team2CapturedPoints);
            Team owner = point.OwnerTeam;
            if (point.IsFirstCapture ||
                CapturePointUtils::GetTeamScore(score, owner) < CapturePointScoreData::MaxScore)
                continue;
            int& count = CapturePointUtils::OfTeam(owner, captured->Team1CapturedPoints,
                                                   captured->Team2CapturedPoints);
            if (++count >= captured->PointsToWin) {
                FinishGame(owner);
                continue;
            }
            Restart(point);
            Restart(score);
            Restart(overtime);
            output = {};
            // This takes the point out of CapturePointSystem until the activation systems remove
            // the component again.
            CreateCommandBuffer().Add(entity, CapturePointActivationDynamicData{.IsActivationStarted = true});
        }
    }

    void UpdateCapturePointPosition(const FlashPointData& places, int index) {
        for (auto [point] : Entities().Each<With<CapturePointScoreData, LocalTransform>>())
            QuarTransformAspect(Entities(), point).SetWorldPosition(places.PointsPositions[index]);
    }

    // What the rules say of the point stays.

    static void Restart(CapturePointData& point) {
        // Below 0, so that CapturePointSystem sets the capture time anew.
        point.CaptureProgress = -1;
        point.TimeSinceActivation = 0;
        point.LastCapturerTeam = point.OwnerTeam = Team::Unknown;
        point.IsFirstCapture = true;
    }
    static void Restart(CapturePointScoreData& score) {
        score.Team1Score = score.Team2Score = 0;
        // At the next capture CapturePointScoreSystem sees a new owner and zeroes
        // TimeSinceLastTick, which is left alone here.
        score.LastOwnerTeam = Team::Unknown;
    }
    static void Restart(CapturePointOvertimeData& overtime) {
        // Members not named here fall back to their defaults, visit times and totals included.
        overtime = {.OvertimeBurnoutTime = overtime.OvertimeBurnoutTime};
    }
};
REGISTER_SYSTEM(FlashPointSystem);

} // namespace Quarvel::Gameplay::Core::Logic
