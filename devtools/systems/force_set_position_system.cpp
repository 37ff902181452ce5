/*
 * Acts on entities that it finds by their names: moves them, makes them cast, or looks one up. The
 * calls come from outside, as its own update is empty. MoveEntityTo and CastAbility match a part
 * of the name through NameHas, while GetEntityByName wants the whole.
 */
#include "devtools/systems/force_set_position_system.h"

#include "simulation/abilities/ability_utils.h"
#include "simulation/basics/ownership.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/basics/teams.h"

namespace Quarvel::Development::Core::Logic::Systems {

REGISTER_SYSTEM(ForceSetPositionSystem);

// Case counts, and an empty part is found in every name.
bool ForceSetPositionSystem::NameHas(Entity entity, std::string_view part) const {
    return std::string_view(Entities().Name(entity)).find(part) != std::string_view::npos;
}

void ForceSetPositionSystem::MoveEntityTo(std::string_view entityName, const glm::vec3& position) {
    for (auto [entity, transform] : Entities().Each<const LocalTransform, With<LocalToWorld>>())
        if (NameHas(entity, entityName)) QuarTransformAspect(Entities(), entity).SetWorldPosition(position);
}

void ForceSetPositionSystem::CastAbility(std::string_view playerName, int abilityId) {
    for (auto [entity, ability, owner] :
         Entities()
             .Each<const AbilityImmutableData, const OwnerCharacterImmutableData,
                   With<ActiveAbilityData>>()) {
        // The name is looked for on the hero that owns the ability, not on the ability's own
        // entity.
        if (ability.AbilityId != abilityId || !NameHas(owner.Entity, playerName)) continue;
        AbilityUtils::AddUseRequest(CreateCommandBuffer(), entity, true);
        TeamUtils::SetTeam(Entities(), owner.Entity, Team::Team2);
    }
}

Entity ForceSetPositionSystem::GetEntityByName(std::string_view entityName) const {
    Entity found;
    // Has to run to the end: stopping at the first match would return another entity when two
    // share a name.
    for (Entity entity : Entities().All())
        if (std::string_view(Entities().Name(entity)) == entityName) found = entity;
    return found;
}

void ForceSetPositionSystem::MakePhysics(PhysicsVelocity& velocity) {
    Log::Plain("In physics update");
    // Adds to the speed it already has: 3 upwards becomes 13, and 23 after a second call.
    velocity.Linear += glm::vec3(0, 10, 0);
}

} // namespace Quarvel::Development::Core::Logic::Systems
