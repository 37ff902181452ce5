// Which mode a match is played in. The tutorial's level brings gems to learn with, but is fought for the
// point.
#pragma once

#include "foundation/contracts/match_types.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// None in a level without a score.
GameModeType FindGameMode(EntityManager& entities);

} // namespace Quarvel::Gameplay::Core::Logic
