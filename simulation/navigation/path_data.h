// A bot asks for a way, and gets the next stretch of it.
#pragma once

#include <limits>
#include <unordered_map>

#include "simulation/navigation/grid_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Beside GridData: what the bodies of this step make of its nodes, by the index of the node.
struct GridModifiersData {
    std::unordered_map<int, NodeModData> Modifiers;
};

// On a bot's agent

enum class GoalType { MoveTowards, MoveAway };
enum class PathfindingRequestStatus { Pending, Processed, Failed };

struct PathfindingRequest {
    glm::vec3 Start{0};
    glm::vec3 Goal{0};
    Logic::GoalType GoalType = Logic::GoalType::MoveTowards;
    int MaxWaypointsCount = 0;
    PathfindingRequestStatus Status = PathfindingRequestStatus::Failed; ///< as if nothing had been asked for
    Engine::Entity Entity;                                              ///< who wants to go
    /// He enters what costs more only if there is no other way, and never what is closed to him.
    float ShunnedCost = std::numeric_limits<float>::infinity();
    std::uint32_t Taste = 0; ///< any number says which ground he likes; 0 is none
};

struct PathFollowData {
    static constexpr int MaxWaypoints = 10;
    bool Debugged = false;
    Entity Target; ///< who goes
    glm::vec3 Start{0};
    glm::vec3 Goal{0};
    glm::vec3 Waypoint{0}; ///< where he steers
    FixedList<glm::vec3, MaxWaypoints> Path;
    glm::vec3 CurrentPositionOnPath{0};
    int NextOnPath = 0;        ///< the point of the path after that place
    glm::vec3 PrevWaypoint{0}; ///< of the last step, as the next one
    glm::vec3 PrevPosition{0};
    int FailCount = 0;        ///< checks in a row in which he got no further
    float FailCheckTimer = 0; ///< seconds
    bool PathIsValid = false;
    bool PathIsComplete = false;
    int FailedWays = 0; ///< that began at the same place and led him nowhere
};

} // namespace Quarvel::Gameplay::Core::Logic
