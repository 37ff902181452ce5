// The lattice over a level on which bots find their ways.
#pragma once

#include <algorithm>

#include "engine/core/fields.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// A singleton. Pairs are along the world's x and z.
struct GridData {
    float NodeDistance = 0; ///< metres
    glm::ivec2 GridSize{0}; ///< nodes
    glm::vec2 WorldToGridRatio{0};
    glm::vec2 WorldBoundsStartXZ{0};
    glm::vec2 WorldBoundsEndXZ{0};
    int MaxIndex = 0; ///< the number of nodes
    float MaxPassableCost = 0;
};

namespace Pathfinding {

struct Edge {
    float Weight = 0;
    int Index = 0; ///< of the node that it leads to
};
/// An element of a buffer beside GridData; they lie there along z, row after row.
struct Node {
    glm::vec3 Position{0};
    FixedList<Edge, 15> Edges;
};

} // namespace Pathfinding

struct NodeModData {
    enum class ModType { None, Cost, Objective };
    friend ENUM_NAMES(ModType, None, Cost, Objective);

    ModType Type = ModType::None;
    float Cost = 0;         ///< a factor
    float CostWithGems = 0; ///< where it is higher for who carries some
    /// With gems, nobody goes where it costs as much.
    static constexpr float Closed = 100;
    float HighestCost() const { return std::max(Cost, CostWithGems); }
};

/// A body that changes what it costs to go where it is.
struct GridCostModifierData {
    NodeModData Modifier;
    glm::vec3 PrevVelocity{0};
};

} // namespace Quarvel::Gameplay::Core::Logic
