// Finds a way over the grid, and gives the first stretch of it: a bot goes far in several stretches, each
// found from where it has come to. What it has a taste for decides between ways of much the same length.
#pragma once

#include <optional>

#include "engine/ecs/component_type.h"
#include "simulation/navigation/path_data.h"

namespace Quarvel::Gameplay::Core::Logic::Pathfinding {

using Waypoints = FixedList<glm::vec3, PathFollowData::MaxWaypoints>;

/// None when the goal is no place. Where no way leads there, one leads as near as can be. The goal itself is
/// a waypoint only if it is near. The grid may see a way where there is none, so after each that has failed
/// the next one begins at another node.
std::optional<Waypoints> GetPath(const GridData& grid, const GridModifiersData& modifiers,
                                 const Buffer<Node>& nodes, const PathfindingRequest& request,
                                 int failedWays = 0);

} // namespace Quarvel::Gameplay::Core::Logic::Pathfinding
