/*
 * Hands an entity to another hero by changing its team and, where it has one, its dynamic owner.
 */
#include "simulation/basics/ownership.h"

#include "simulation/basics/teams.h"

namespace Quarvel::Gameplay::Core::Logic {

void DynamicOwnershipUtils::ChangeDynamicOwner(EntityManager& entities, Entity entity, Entity newOwner) {
    ChangeDynamicOwner(entities, entity, newOwner, entities.Get<TeamData>(newOwner).Team);
}

void DynamicOwnershipUtils::ChangeDynamicOwner(EntityManager& entities, Entity entity, Entity newOwner,
                                               Team newTeam) {
    TeamUtils::SetTeam(entities, entity, newTeam);
    // An entity without this component changes only its team. The master and the immutable owner
    // stay as they were.
    if (auto* owner = entities.Find<OwnerCharacterDynamicData>(entity)) owner->Entity = newOwner;
}

} // namespace Quarvel::Gameplay::Core::Logic
