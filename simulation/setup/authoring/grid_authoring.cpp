/*
 * Bakes the authored grid for bots into one entity: the measures as GridData, and the nodes with
 * their edges as a buffer. A second component marks bodies that change the cost of the grid. Of an
 * authored node only its position and edges are passed on.
 */
#include "simulation/setup/authoring/grid_authoring.h"

#include "engine/scenes/baker.h"
#include "simulation/basics/entity_names.h"

namespace Quarvel::Gameplay::Core::Logic {

REGISTER_CONTENT(GridAuthoring);

void GridAuthoring::Bake(Baker& baker) {
    baker.Use(Placement::Dynamic);
    glm::vec2 size(XSize, ZSize);
    glm::vec2 middle(GridOrigin.x, GridOrigin.z);
    // GridSize has to be above zero, as it divides both sides. With XSize 30, ZSize 15 and
    // GridSize 1.5 the grid is 20 by 10, and MaxIndex below becomes 200. Around an origin of 0 the
    // bounds run from (-15, -7.5) to (15, 7.5).
    GridData grid{.NodeDistance = GridSize,
                  .GridSize = {Math::ToInt(XSize / GridSize), Math::ToInt(ZSize / GridSize)},
                  .WorldToGridRatio = size / GridSize,
                  .WorldBoundsStartXZ = middle - size / 2.0f,
                  .WorldBoundsEndXZ = middle + size / 2.0f,
                  .MaxPassableCost = MaxPassableCost};
    grid.MaxIndex = grid.GridSize.x * grid.GridSize.y;
    baker.Add(grid);
    baker.Add(EntityNameData{fmt::format("AiPathfindingGrid {0}:{1}", baker.Self().Index,
                                         baker.Self().Version & ~Entity::VersionMark)});

    auto& nodes = baker.AddBuffer<Pathfinding::Node>();
    // Inactive and unreachable nodes are baked too. Edges name their target by index, so leaving a
    // node out or sorting them would make edges lead elsewhere.
    for (const Grid::Node& authored : Nodes) {
        Pathfinding::Node& node = nodes.emplace_back(Pathfinding::Node{authored.position});
        for (const Grid::Edge& edge : authored.edges)
            node.Edges.Add({edge.weight, edge.nodeIndex});
    }
}

/// A body that bots go around, or seek.
class AIGridModifierAuthoring : public SceneComponent {
    NodeModData::ModType Type = NodeModData::ModType::Cost;
    float Cost = 1;
    float CostWithGems = 0;

    void Bake(Baker& baker) override {
        if (!IsEnabled()) return;
        baker.Use(Placement::Dynamic);
        // Type None still asks for dynamic placement but adds no modifier.
        if (Type == NodeModData::ModType::None) return;
        // Cost counts only for the type Cost; the other types get a neutral 1, whatever was
        // authored.
        baker.Add(GridCostModifierData{
            .Modifier = {Type, Type == NodeModData::ModType::Cost ? Cost : 1, CostWithGems}});
    }

    FIELDS(AIGridModifierAuthoring, Type, Cost, CostWithGems);
};
REGISTER_CONTENT(AIGridModifierAuthoring);

} // namespace Quarvel::Gameplay::Core::Logic
