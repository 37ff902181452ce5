/*
 * Turns world positions into grid coordinates and node indices, and merges the modifiers of bodies
 * that share a node.
 */
#include "simulation/navigation/grid_utils.h"

#include "simulation/basics/math_utils.h"

namespace Quarvel::Gameplay::Core::Logic {

glm::ivec2 GridDataUtils::GetGridXYPos(const GridData& grid, const glm::vec3& position) {
    // The share of the way across the bounds, times the ratio: with bounds from -10 to 10 and a
    // ratio of 20, x = 3 gives 13.
    glm::vec2 place = grid.WorldToGridRatio * (MathUtils::OnGround(position) - grid.WorldBoundsStartXZ) /
                      (grid.WorldBoundsEndXZ - grid.WorldBoundsStartXZ);
    return {Math::RoundToInt(place.x), Math::RoundToInt(place.y)};
}

int GridDataUtils::GetNodeIndexFromWorldCoords(const GridData& grid, const glm::vec3& position) {
    // The axes are clamped before the index is made. With 10 rows, (2, 12) would otherwise become
    // 32, which is row 2 of column 3.
    glm::ivec2 place = glm::clamp(GetGridXYPos(grid, position), glm::ivec2(0), grid.GridSize - 1);
    return std::clamp(GridPositionToIndex(grid, place), 0, grid.MaxIndex);
}

std::vector<int> GridDataUtils::GetIndicesInRectangle(const GridData& grid, glm::ivec2 start,
                                                      glm::ivec2 end) {
    std::vector<int> indices;
    // A start beyond the end on either axis gives an empty list.
    for (int y = start.y; y <= end.y; y++) {
        for (int x = start.x; x <= end.x; x++)
            indices.push_back(GridPositionToIndex(grid, {x, y}));
    }
    return indices;
}

NodeModData GridDataUtils::Combine(const NodeModData& a, const NodeModData& b) {
    return {static_cast<NodeModData::ModType>(static_cast<int>(a.Type) & static_cast<int>(b.Type)),
            a.Cost * b.Cost, std::max(a.CostWithGems, b.CostWithGems)};
}

} // namespace Quarvel::Gameplay::Core::Logic
