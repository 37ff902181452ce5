// What the systems of the tutorial ask about players.
#pragma once

#include "simulation/modes/tutorial_data.h"

namespace Quarvel::Gameplay::Core::Logic::TutorialUtils {

/// Of the player who sent an input. Null when he has no tutorial; a sender who doesn't exist is logged.
TutorialPlayerData* TryGetPlayerData(EntityManager& entities, int playerNetworkId);

/// Whether the ability is one of the player's heroes'.
bool IsAbilityOf(const EntityManager& entities, Entity ability, Entity player);

} // namespace Quarvel::Gameplay::Core::Logic::TutorialUtils
