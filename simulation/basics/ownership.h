// Who belongs to whom: a grenade to its ability, the ability to its hero, the hero to its player.
#pragma once

#include "foundation/contracts/match_types.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// For whom the entity acts. The chain of masters has an end.
struct MasterEntityData {
    Engine::Entity Entity;
};
/// The player of a hero.
struct OwnerPlayerEntityData {
    Engine::Entity Entity;
};
/// The hero to whom an ability or a consumable was given.
struct OwnerCharacterImmutableData {
    Engine::Entity Entity;
};
/// The hero who has a consumable now.
struct OwnerCharacterDynamicData {
    Engine::Entity Entity;
};

namespace DynamicOwnershipUtils {

/// The nearest entity with the component among the entity itself and its masters, or the null entity.
template<class T>
Entity TryGetEntityWithComponentOnAnyMasterEntity(const EntityManager& entities, Entity entity) {
    while (!entities.Has<T>(entity)) {
        auto* master = entities.Find<MasterEntityData>(entity);
        if (!master) return {};
        entity = master->Entity;
    }
    return entity;
}

/// The entity acts for another hero from now on, and for his team. Both must have a team.
void ChangeDynamicOwner(EntityManager& entities, Entity entity, Entity newOwner);
/// The same for another team than the owner's.
void ChangeDynamicOwner(EntityManager& entities, Entity entity, Entity newOwner, Team newTeam);

} // namespace DynamicOwnershipUtils

} // namespace Quarvel::Gameplay::Core::Logic
