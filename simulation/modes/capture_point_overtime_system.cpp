/*
 * Runs overtime for owned points: it starts when the owner's score stands at the threshold soon
 * after an enemy visit, refills while enemies are on the point and burns down while they aren't.
 * CapturePointScoreSystem holds the owner's score meanwhile. Each step first decides whether
 * overtime runs, then notes visits, then burns; the match totals go to the players' stats at the
 * end.
 */
#include "engine/time/frame_loop.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/modes/capture_point_base_system.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Holds back the last point of an owner for as long as the other team keeps coming.
class CapturePointOvertimeSystem : public CapturePointBaseSystem {
    // Of the whole match; a flash point begins anew at each place.
    int _count = 0;
    float _duration = 0;

    void InitializeInternal() override {
        _count = 0;
        _duration = 0;
    }

    void OnUpdate() override {
        bool isFinished = IsBattleFinished();
        for (auto [entity, point, contesters, score, overtime] :
             Entities()
                 .Each<const CapturePointData, const CapturePointContestersData, const CapturePointScoreData,
                       CapturePointOvertimeData>()) {
            // Before its first capture a point may have no owner, and OfTeam throws for Unknown.
            if (point.IsFirstCapture) continue;
            if (isFinished) {
                overtime = {};
                continue;
            }
            UpdateActivity(overtime, point, CapturePointUtils::GetTeamScore(score, point.OwnerTeam));
            UpdateCapturepointVisitTimes(overtime, contesters); // a visit counts from the next step on
            if (overtime.IsOvertimeActive)
                Burn(overtime, point.OwnerTeam,
                     CapturePointUtils::IsEnemyTeamOnCapturePoint(contesters, point.OwnerTeam));
        }
        for (auto [player, stats] : Entities().Each<PlayerBattleStatsData>()) {
            stats.OvertimesCount = _count;
            stats.OvertimeDuration = Math::ToInt(_duration);
        }
    }

    // Starting needs the exact threshold, so a score already past it starts nothing, while running
    // on needs at least the threshold. If the point changes hands, the new owner's score is
    // tested, and one below the threshold ends the overtime.
    void UpdateActivity(CapturePointOvertimeData& overtime, const CapturePointData& point, int ownerScore) {
        if (overtime.IsOvertimeActive) {
            overtime.IsOvertimeActive = ownerScore >= CapturePointScoreData::OvertimeThreshold;
        } else if (ownerScore == CapturePointScoreData::OvertimeThreshold &&
                   GetTimeSinceEnemyVisit(overtime, point.OwnerTeam) <= point.VisitTreshold) {
            overtime.IsOvertimeActive = true;
            overtime.OvertimeProgress = 1;
            _count++;
        }
    }

    void Burn(CapturePointOvertimeData& overtime, Team ownerTeam, bool isEnemyOnPoint) {
        float& total =
            CapturePointUtils::OfTeam(ownerTeam, overtime.Team1OvertimeTotal, overtime.Team2OvertimeTotal);
        // The total picks the burnout time from the curve, so the pace can change the longer this
        // team's overtimes last.
        total += DeltaTime();
        _duration += DeltaTime();
        if (isEnemyOnPoint) {
            overtime.OvertimeProgress = 1;
            return;
        }
        // With a burnout time of 2 seconds and steps of 0.5, each step takes 0.25, so full
        // progress lasts four steps without enemies. Before the curve's first time nothing burns.
        if (std::optional<float> time = CapturePointUtils::GetValue(overtime.OvertimeBurnoutTime, total))
            overtime.OvertimeProgress -= 1 / *time * DeltaTime();
        if (overtime.OvertimeProgress <= 0) overtime.IsOvertimeActive = false;
    }

    static float GetTimeSinceEnemyVisit(const CapturePointOvertimeData& overtime, Team ownerTeam) {
        // The two visit times are passed the other way round, so that the owner's team selects its
        // enemy's.
        return Now() - CapturePointUtils::OfTeam(ownerTeam, overtime.Team2CapturepointVisitTime,
                                                 overtime.Team1CapturepointVisitTime);
    }

    static void UpdateCapturepointVisitTimes(CapturePointOvertimeData& overtime,
                                             const CapturePointContestersData& contesters) {
        for (const ContesterInfo& contester : contesters.Contesters) {
            if (contester.Team == Team::Team1) overtime.Team1CapturepointVisitTime = Now();
            if (contester.Team == Team::Team2) overtime.Team2CapturepointVisitTime = Now();
        }
    }

    static float Now() { return static_cast<float>(MainLoop().Clock.Time); }
};
REGISTER_SYSTEM(CapturePointOvertimeSystem);

} // namespace Quarvel::Gameplay::Core::Logic
