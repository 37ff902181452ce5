// The ways that bots can go on a level. The nodes are made by a tool, see GridData for their order.
#pragma once

#include "engine/scenes/scene_component.h"
#include "simulation/navigation/grid_data.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace Grid {

struct Edge {
    int nodeIndex = 0;
    float weight = 0;
    FIELDS(Edge, nodeIndex, weight);
};
struct Node {
    glm::vec3 position{0};
    bool isActive = false;
    bool isReachable = false;
    bool isIsolated = false;
    std::vector<Edge> edges;
    int NodeIndex = 0;
    float baseWeightMult = 0;
    FIELDS(Node, position, isActive, isReachable, isIsolated, edges, NodeIndex, baseWeightMult);
};

} // namespace Grid

/// Metres.
class GridAuthoring : public SceneComponent {
public:
    glm::vec3 GridOrigin{0}; ///< its middle
    float XSize = 100;
    float ZSize = 100;
    float GridSize = 1.5f; ///< from node to node
    float MaxPassableCost = 10;
    // Who must get through
    float CharacterRadius = 0.35f;
    float CharacterHeight = 2;
    float CharacterStepOffset = 0.1f;
    std::vector<Grid::Node> Nodes;
    FIELDS(GridAuthoring, GridOrigin, XSize, ZSize, GridSize, MaxPassableCost, CharacterRadius,
           CharacterHeight, CharacterStepOffset, Nodes);

    void Bake(Baker& baker) override;
};

} // namespace Quarvel::Gameplay::Core::Logic
