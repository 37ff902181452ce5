// Finds a way over the grid, or the first stretch of it: a bot goes far in several short ways, each found
// from where it has come to.
#pragma once

#include <optional>

#include "engine/ecs/component_type.h"
#include "simulation/navigation/path_data.h"

namespace Quarvel::Gameplay::Core::Logic::Pathfinding {

using Waypoints = FixedList<glm::vec3, PathFollowData::MaxWaypoints>;

/// None when no node within reach leads there, or when the goal is no place. The goal itself is a waypoint
/// only if it is near.
std::optional<Waypoints> GetPath(const GridData& grid, const GridModifiersData& modifiers,
                                 const Buffer<Node>& nodes, const PathfindingRequest& request);

} // namespace Quarvel::Gameplay::Core::Logic::Pathfinding
