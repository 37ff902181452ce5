/*
 * Opens and closes a player's wish for a hero by overwriting the request component and switching
 * it on or off.
 */
#include "simulation/heroes/change_hero.h"

namespace Quarvel::Gameplay::Core::Logic {

void ChangePlayerHeroRequestUtils::AddRequest(EntityManager& entities, Entity player, int heroNetworkId) {
    entities.Add(player, ChangePlayerHeroRequestData{heroNetworkId});
    entities.SetEnabled<ChangePlayerHeroRequestData>(player, true);
}

// The hero must have NetworkData, as only its id is kept.
void ChangePlayerHeroRequestUtils::AddRequest(EntityManager& entities, Entity player, Entity hero) {
    AddRequest(entities, player, entities.Get<NetworkData>(hero).Id);
}

void ChangePlayerHeroRequestUtils::CompleteRequest(EntityManager& entities, Entity player) {
    // Also drops the old id, so a closed wish names no hero.
    entities.Add(player, ChangePlayerHeroRequestData{});
    entities.SetEnabled<ChangePlayerHeroRequestData>(player, false);
}

} // namespace Quarvel::Gameplay::Core::Logic
