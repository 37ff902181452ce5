// What is seen of ramps, stairs, and stages with slopes on all sides.
#pragma once

#include "presentation/world/block_shapes.h"

namespace Quarvel {

void DressSlope(const BlockShapes& block);

} // namespace Quarvel
