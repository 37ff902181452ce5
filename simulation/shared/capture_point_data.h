// A capture point: the place that both teams fight for, who stands on it and who holds it.
#pragma once

#include "foundation/contracts/match_types.h"
#include "simulation/basics/time_based_float.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Times in seconds.
struct CapturePointData {
    float ActivationTime = 0;
    int LinkObjectId = 0;                 ///< the object of the level that is the point
    TimeBasedFloatData FirstCaptureBoost; ///< scales the capture time while nobody has ever held the point
    float CaptureTimeDecrementPerPlayer = 0;
    float BasicCaptureTime = 0;
    float UncaptureTime = 0; ///< in which a whole progress is lost
    float ControlTimeForWin = 0;
    float VisitTreshold = 0; ///< how recent an enemy's visit must be for overtime
    float TimeSinceActivation = 0;
    bool IsFirstCapture = true;
    Team LastCapturerTeam = Team::Unknown; ///< whose progress it is
    Team OwnerTeam = Team::Unknown;
    float TotalCaptureTime = 0;
    float CaptureProgress = -1; ///< 0 to 1; below 0 before the capture time is known
};

/// On a point that can't be captured yet. Times in seconds.
struct CapturePointActivationDynamicData {
    bool IsActivationStarted = false;
    bool IsActivationDelayActive = false;
    float ActivationDelayTime = 0;
    float Timer = 0;
};

struct ContesterInfo {
    Quarvel::Team Team = Quarvel::Team::Unknown;
    Engine::Entity Entity;
};
/// The heroes on the point in this step.
struct CapturePointContestersData {
    FixedList<ContesterInfo, 42> Contesters;
};

struct CapturePointScoreData {
    static constexpr int OvertimeThreshold = 99; ///< an owner may be held here
    static constexpr int MaxScore = 100;         ///< wins
    float TickDuration = 0;                      ///< seconds for one point
    float TimeSinceLastTick = 0;
    int Team1Score = 0;
    int Team2Score = 0;
    Team LastOwnerTeam = Team::Unknown;
};

/// Times in seconds.
struct CapturePointOvertimeData {
    TimeBasedFloatData OvertimeBurnoutTime; ///< by the overtime that the owner has had
    bool IsOvertimeActive = false;
    float Team1OvertimeTotal = 0;
    float Team2OvertimeTotal = 0;
    float OvertimeProgress = 0; ///< from 1 down to 0
    float Team1CapturepointVisitTime = 0;
    float Team2CapturepointVisitTime = 0;
};

/// What the players see.
struct CapturePointOutputData {
    bool IsPointActive = false;
    Team OwnerTeam = Team::Unknown;
    Team CapturingTeam = Team::Unknown;
    float Progress = 0;
    int Team1ContestersAmount = 0;
    int Team2ContestersAmount = 0;
    bool IsOvertimeActive = false;
    float OvertimeProgress = 0;
};

/// Points that are fought for one after the other.
struct FlashPointData {
    FixedList<glm::vec3, 5> PointsPositions;
};
struct FlashPointScoreData {
    int PointsToWin = 0;
    int Team1CapturedPoints = 0;
    int Team2CapturedPoints = 0;
};

/// The way of a point that moves.
struct MovableCapturePointData {
    FixedList<glm::vec3, 341> Points;
    FixedList<float, 1023> Distances; ///< from each point to the next
    float Length = 0;
};

} // namespace Quarvel::Gameplay::Core::Logic
