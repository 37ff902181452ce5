// Which hint about the objective is due.
#pragma once

#include "foundation/contracts/match_types.h"

namespace Quarvel {

enum class Tooltip {
    None,
    CaptureCenterZone,
    Active,
    CaptureByAllies,
    CaptureByEnemies,
    CloseToVictoryAllies,
    CloseToVictoryEnemies,
    Overtime,
    CaptureZone,
    MoveToNextZone,
    CollectGems,
    AllyGemTimerStarted,
    EnemyGemTimerStarted
};
ENUM_NAMES(Tooltip, None, CaptureCenterZone, Active, CaptureByAllies, CaptureByEnemies, CloseToVictoryAllies,
           CloseToVictoryEnemies, Overtime, CaptureZone, MoveToNextZone, CollectGems, AllyGemTimerStarted,
           EnemyGemTimerStarted);

/// Both questions are answered with None where the last hint should stay.
class ObjectiveHints {
public:
    struct Point {
        bool IsActive = false;
        Team Owner = Team::Unknown;
        float Progress = 0;
        int Team1Score = 0, Team2Score = 0;
        bool IsOvertime = false;
        bool IsMultiPoints = false;
        int Team1Points = 0, Team2Points = 0;
    };

    Team AllyTeam = Team::Unknown;
    int CloseToVictoryThreshold = 80;
    int PointsToMatchPoint = 1; ///< of several points, so many are won when the next one decides
    /// The end of a gem timer is announced so many seconds ahead, if it has started from at least the second.
    int GemTimerToCloseToVictory = 5, GemMinTimerToShowCloseToVictory = 20;

    Tooltip OfPoint(const Point& point, Tooltip last);
    /// Once a frame.
    Tooltip OfGems(Team dominating, float timeToWin);

private:
    Team _overtimeTeam = Team::Unknown;
    float _curMaxTimeToWin = 0;
};

} // namespace Quarvel
