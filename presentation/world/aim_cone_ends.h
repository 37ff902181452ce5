// How far the player's shots get before a wall stops them.
#pragma once

#include "presentation/world/making_way.h"

namespace Quarvel {

/// For each ray of his aim cone, from left to right, the share of its reach. Nothing while he doesn't aim.
std::vector<float> AimConeEnds(const std::vector<Obstacle>& obstacles, int rays);

} // namespace Quarvel
