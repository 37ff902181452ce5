/*
 * Turns the contester lists into capture progress and ownership, then copies the result into
 * CapturePointOutputData. An empty point loses progress over UncaptureTime, a single team moves it
 * in Capture, and a contested point stands still. At full progress SetOwner hands over the point
 * and ends the first-capture phase, for whose end the scoring and overtime systems wait. Points
 * still being activated are left out.
 */
#include "simulation/combat/match_log.h"
#include "simulation/modes/capture_point_base_system.h"
#include "simulation/shared/match_entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Moves the progress of active points. One team on a point wears down the other's progress, then makes its
/// own; with all of it the point is its. Two teams on a point stop each other.
class CapturePointSystem : public CapturePointBaseSystem {
    void OnUpdate() override {
        bool isFinished = IsBattleFinished();
        for (auto [entity, contesters, overtime, point, output] :
             Entities()
                 .Each<const CapturePointContestersData, const CapturePointOvertimeData, CapturePointData,
                       CapturePointOutputData, Without<CapturePointActivationDynamicData>>()) {
            if (isFinished) {
                output.IsOvertimeActive = false;
                output.OvertimeProgress = 0;
                continue;
            }
            point.TimeSinceActivation += DeltaTime();
            CheckForFirstInitRemainTime(point);
            if (contesters.Contesters.empty())
                point.CaptureProgress -= DeltaTime() / point.UncaptureTime;
            else if (!IsCapturePointContested(contesters))
                Capture(point, contesters);
            // The capture time set here is used by Capture in the next step; a fresh point gets
            // its own in CheckForFirstInitRemainTime.
            ResetCaptureCooldown(point);
            // Wearing down can pass below 0, and a negative progress left standing would mark the
            // point as fresh in the next step.
            point.CaptureProgress = Math::Clamp01(point.CaptureProgress);
            output = {.IsPointActive = true,
                      .OwnerTeam = point.OwnerTeam,
                      .CapturingTeam = point.LastCapturerTeam,
                      .Progress = point.CaptureProgress,
                      .Team1ContestersAmount = GetTeamAmountOnPoint(contesters, Team::Team1),
                      .Team2ContestersAmount = GetTeamAmountOnPoint(contesters, Team::Team2),
                      .IsOvertimeActive = overtime.IsOvertimeActive,
                      .OvertimeProgress = overtime.OvertimeProgress};
        }
    }

    void CheckForFirstInitRemainTime(CapturePointData& point) {
        // Negative progress marks a fresh point, such as FlashPointSystem leaves with -1; its
        // capture time must be set before Capture uses it.
        if (point.CaptureProgress >= 0) return;
        ResetCaptureCooldown(point);
        point.CaptureProgress = 0;
    }

    void ResetCaptureCooldown(CapturePointData& point) {
        std::optional<float> boost;
        if (point.IsFirstCapture)
            boost = CapturePointUtils::GetValue(point.FirstCaptureBoost, point.TimeSinceActivation);
        point.TotalCaptureTime = point.BasicCaptureTime * boost.value_or(1);
    }

    /// All contesters are of one team.
    void Capture(CapturePointData& point, const CapturePointContestersData& contesters) {
        Team team = contesters.Contesters[0].Team;
        float decrement =
            point.CaptureTimeDecrementPerPlayer * static_cast<float>(contesters.Contesters.size());
        // With 10 seconds, 1 less per player and three heroes, a step of 0.7 gives 0.1. The floor
        // of 0.01 keeps many heroes from making the time zero or negative.
        float progress = DeltaTime() / Math::Max(point.TotalCaptureTime - decrement, 0.01f);
        // A rival's progress must reach 0 before the team becomes the capturer, and its own growth
        // starts in a later step. An owner who has worn down a rival gains nothing more, as the
        // point is his already.
        if (point.LastCapturerTeam != team) {
            point.CaptureProgress -= progress;
            if (point.CaptureProgress <= 0) point.LastCapturerTeam = team;
        } else if (point.OwnerTeam != team || team == Team::Unknown) {
            point.CaptureProgress += progress;
        }
        if (point.CaptureProgress < 1) return;
        point.CaptureProgress = 0;
        SetOwner(point, team, contesters);
    }

    void SetOwner(CapturePointData& point, Team team, const CapturePointContestersData& contesters) {
        point.OwnerTeam = team;
        point.IsFirstCapture = false;
        Entity environment = EnvironmentUtils::GetEnvironmentEntity(Entities());
        for (const ContesterInfo& contester : contesters.Contesters)
            MatchLogInfoUtils::AddCapturePointRecord(Entities(), environment, contester.Entity);
    }

    static int GetTeamAmountOnPoint(const CapturePointContestersData& contesters, Team team) {
        auto& list = contesters.Contesters;
        auto isOfTeam = [&](const ContesterInfo& contester) { return contester.Team == team; };
        return static_cast<int>(std::count_if(list.begin(), list.end(), isOfTeam));
    }
};
REGISTER_SYSTEM(CapturePointSystem);

} // namespace Quarvel::Gameplay::Core::Logic
