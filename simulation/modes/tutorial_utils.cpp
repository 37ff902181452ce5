/*
 * Looks up a player's tutorial data by his network id, and decides whose ability an ability is.
 */
#include "simulation/modes/tutorial_utils.h"

#include "simulation/basics/ownership.h"
#include "simulation/shared/match_entities.h"

namespace Quarvel::Gameplay::Core::Logic {

// Null for a player without tutorial data, such as a bot or anyone after the tutorial has ended,
// so callers must check.
TutorialPlayerData* TutorialUtils::TryGetPlayerData(EntityManager& entities, int playerNetworkId) {
    Entity player = NetworkDataUtils::TryGetNetworkEntity(entities, playerNetworkId);
    if (!player)
        Log::Plain("Can't process tutorial input for {0} networkId: no entity found", playerNetworkId);
    return entities.Find<TutorialPlayerData>(player);
}

bool TutorialUtils::IsAbilityOf(const EntityManager& entities, Entity ability, Entity player) {
    // Goes from the ability to its character and on to the player; a missing link gives false.
    auto* character = entities.Find<OwnerCharacterImmutableData>(ability);
    auto* owner = character ? entities.Find<OwnerPlayerEntityData>(character->Entity) : nullptr;
    return owner && owner->Entity == player;
}

} // namespace Quarvel::Gameplay::Core::Logic
