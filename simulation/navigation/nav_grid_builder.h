// Lays the navigation grid over a level: where heroes can stand, and from where to where they can walk. It
// takes a while, so it isn't done in a match.
#pragma once

#include "engine/ecs/entity_manager.h"
#include "simulation/navigation/grid_data.h"

namespace Quarvel::Gameplay::Core::Logic {

// On bodies of the level, see the components of content in the .cpp

/// Bots don't go there.
struct GridCarveTag {};
/// It is as if the body weren't there.
struct GridBuildIgnoreTag {};
/// Ways through the body are longer, or shorter, by this factor.
struct GridEdgeWeightMul {
    float Factor = 1;
};

namespace NavGridBuilder {

/// Who must get through, in metres.
struct Character {
    float Radius = 0.35f;
    float Height = 2;
    float StepOffset = 0.1f;
};

/// One node for each place of the grid, in its order. Only bodies that stand still count.
Buffer<Pathfinding::Node> Build(EntityManager& level, const GridData& grid, const Character& character = {});

} // namespace NavGridBuilder

} // namespace Quarvel::Gameplay::Core::Logic
