// Who a player is, for the whole match.
#pragma once

#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

struct PlayerImmutableData {
    int MatchId = 0;
    FixedString64 MetaId; ///< his account
    Entity LogEntity;     ///< where his hero's damage is logged
};

/// The hero he begins with.
struct FirstSpawnHeroData {
    int StartHeroId = 0;
};

/// On every player; switched on for bots.
struct BotPlayer {
    static constexpr bool Enableable = true;
};

} // namespace Quarvel::Gameplay::Core::Logic
