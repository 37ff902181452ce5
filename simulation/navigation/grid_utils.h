// From places in the world to nodes of the grid.
#pragma once

#include "simulation/navigation/grid_data.h"

namespace Quarvel::Gameplay::Core::Logic::GridDataUtils {

// Columns lie along x, rows along z. These take any position, also beyond the grid.
constexpr int GridPositionToIndex(glm::ivec2 position, int rowsCount) {
    return position.y + rowsCount * position.x;
}
constexpr glm::ivec2 IndexToGridPosition(int index, int rowsCount) {
    return {index / rowsCount, index % rowsCount};
}
inline int GridPositionToIndex(const GridData& grid, glm::ivec2 position) {
    return GridPositionToIndex(position, grid.GridSize.y);
}

/// The nearest one, of a grid without end.
glm::ivec2 GetGridXYPos(const GridData& grid, const glm::vec3& position);
/// The nearest node that there is.
int GetNodeIndexFromWorldCoords(const GridData& grid, const glm::vec3& position);

/// Both corners included, row after row.
std::vector<int> GetIndicesInRectangle(const GridData& grid, glm::ivec2 start, glm::ivec2 end);

/// Of two bodies in one place.
NodeModData Combine(const NodeModData& a, const NodeModData& b);

} // namespace Quarvel::Gameplay::Core::Logic::GridDataUtils
