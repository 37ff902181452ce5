// The bright stones along the edges of platforms, so that one sees where a floor ends.
#pragma once

#include "presentation/world/block_shapes.h"

namespace Quarvel {

/// Between its tiles and its sides. Where another platform goes on, so do the tiles.
void DressEdges(const BlockShapes& platform);

} // namespace Quarvel
