// Who belongs to whom: heroes to players, abilities to heroes, consumables to abilities.
#include "simulation/abilities/linking.h"
#include "simulation/basics/dynamic_buffer_utils.h"
#include "simulation/basics/ownership.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/shared/ability_data.h"
#include "simulation/shared/hero_data.h"
#include "simulation/shared/hero_tags.h"

namespace Quarvel::Gameplay::Core::Logic {

// Links heroes to players by network id. The map is built first, so each hero needs one lookup
// instead of a search through all players.
class CharacterOwnershipInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        std::unordered_map<int, Entity> players;
        for (auto [player, network] : Entities().Each<const NetworkData, With<PlayerData>>())
            players.emplace(network.Id, player);
        for (auto [hero, data] : Entities().Each<const HeroImmutableData, IncludeDisabled>()) {
            auto player = players.find(data.PlayerNetworkId);
            // A hero whose player isn't found stays without owner and master, and nothing is
            // logged.
            if (player == players.end()) continue;
            Entities().Add(hero, OwnerPlayerEntityData{player->second});
            Entities().Add(hero, MasterEntityData{player->second});
            DynamicBufferUtils::ActualizeDynamicBufferName(Entities(), hero);
        }
    }
};
REGISTER_SYSTEM(CharacterOwnershipInitializationSystem);

// Links abilities to their characters in both directions: the ability gets its owner and master,
// the character a list of its abilities.
class AbilityOwnershipInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        std::unordered_map<int, Entity> characters;
        for (auto [character, network] :
             Entities().Each<const NetworkData, With<CharacterTag>, IncludeDisabled>())
            characters.emplace(network.Id, character);
        for (auto [ability, data] : Entities().Each<const AbilityImmutableData, IncludeDisabled>()) {
            auto character = characters.find(data.CharacterNetworkId);
            if (character == characters.end()) continue;
            Entities().Add(ability, OwnerCharacterImmutableData{character->second});
            Entities().Add(ability, MasterEntityData{character->second});
            // The character's first ability creates the collection, and later ones join it in the
            // order of the query.
            Entities().GetOrAdd<CharacterAbilitiesCollectionData>(character->second).Abilities.Add(ability);
        }
    }
};
REGISTER_SYSTEM(AbilityOwnershipInitializationSystem);

/// Parents are made before their parts, so that a part finds whom its parent belongs to.
class ConsumableRelationsInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        std::unordered_map<int, Entity> parents = MapNetworkIds(Entities());
        for (auto [consumable, data] : Entities().Each<const ConsumableImmutableData, IncludeDisabled>()) {
            // The parent can be an ability or another consumable, as the map isn't limited to
            // either.
            auto parent = parents.find(data.ParentNetworkId);
            if (parent == parents.end()) continue;
            Entities().Add(consumable, MasterEntityData{parent->second});
            // The owner is passed down one link at a time. If an ability of hero A has a
            // consumable, and that has a part, the consumable copies A from the ability and the
            // part copies A from the consumable. The abilities must therefore have their owners
            // before this runs; a parent without one still becomes master, but passes no owner on.
            if (auto* owner = Entities().Find<OwnerCharacterImmutableData>(parent->second))
                Entities().Add(consumable, *owner);
            Entities().GetOrAdd<ConsumableEntitiesData>(parent->second).Entities.Add(consumable);
        }
    }
};
REGISTER_SYSTEM(ConsumableRelationsInitializationSystem);

// Starts the changeable owner of each consumable with the fixed one. It must follow
// ConsumableRelationsInitializationSystem, since a consumable that has no
// OwnerCharacterImmutableData yet isn't matched.
class DynamicOwnerInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        for (auto [consumable, owner] :
             Entities()
                 .Each<const OwnerCharacterImmutableData, With<ConsumableImmutableData>, IncludeDisabled>())
            Entities().Add(consumable, OwnerCharacterDynamicData{owner.Entity});
    }
};
REGISTER_SYSTEM(DynamicOwnerInitializationSystem);

} // namespace Quarvel::Gameplay::Core::Logic
