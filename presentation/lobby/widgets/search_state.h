// What the Play key, and the notice that stands for it elsewhere, say of the search for a match.
#pragma once

#include <string>

#include "network/match/matchmaking_logic.h"

namespace Quarvel {

class DependencyManager;

/// The name of that state in their templates: mostly the service's own.
std::string SearchStateName(const DependencyManager& services, MatchmakingState state);

} // namespace Quarvel
