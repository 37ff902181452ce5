// A player's wish to control another of his heroes. It is granted only while none of them is in play.
#pragma once

#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// On a player; switched on while the wish is open.
struct ChangePlayerHeroRequestData {
    static constexpr bool Enableable = true;
    int HeroNetworkId = NetworkData::NO_NETWORK_ID;
};

namespace ChangePlayerHeroRequestUtils {

/// Replaces an earlier wish.
void AddRequest(EntityManager& entities, Entity player, int heroNetworkId);
void AddRequest(EntityManager& entities, Entity player, Entity hero);
void CompleteRequest(EntityManager& entities, Entity player);

} // namespace ChangePlayerHeroRequestUtils

} // namespace Quarvel::Gameplay::Core::Logic
