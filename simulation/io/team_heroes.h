// Which heroes are taken: the players of a team have different ones, unless the level allows otherwise.
#pragma once

#include <map>
#include <vector>

#include "foundation/contracts/match_types.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// The heroes that the players of each team control now, those out of play included. Nobody's where heroes
/// may be the same.
std::map<Team, std::vector<Entity>> GetTakenHeroes(EntityManager& entities);

} // namespace Quarvel::Gameplay::Core::Logic
