/*
 * Builds readable entity names in steps and stores the result as EntityNameData. The order
 * matters: initial names come first, players' names are then put in front of those of heroes and
 * abilities, consumables are numbered, and detectors take the name their owner has by then. Clone
 * marks are cut out before the names are saved, so the stored text has none.
 */
#include "simulation/basics/dynamic_buffer_utils.h"
#include "simulation/basics/entity_names.h"
#include "simulation/basics/ownership.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/shared/ability_data.h"
#include "simulation/shared/consumable_data.h"
#include "simulation/shared/detection_trigger_data.h"
#include "simulation/shared/hero_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// From here on log lines call an entity by its name, its player's and its number.
class EntityNamesInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        AssignInitializationNames();
        AssignCharacterNames();
        AssignAbilityNames();
        AssignConsumableDebugNames();
        AssignDetectorDebugNames();
        ClearCloneMarks();
        SaveNamesToData();
    }

    std::string NameOf(Entity entity) const { return Entities().Name(entity).ToString(); }

    void AssignInitializationNames() {
        for (auto [entity, name] : Entities().Each<const EntityNameInitializationData, IncludeDisabled>()) {
            Entities().SetName(entity, name.Value);
            Entities().Remove<EntityNameInitializationData>(entity);
        }
    }

    void AssignCharacterNames() {
        for (auto [hero, owner] :
             Entities().Each<const OwnerPlayerEntityData, With<HeroImmutableData>, IncludeDisabled>()) {
            // It gives "P1_Tank" for player "P1" and hero "Tank". A second run would add the
            // prefix again, since nothing marks the hero as done.
            if (owner.Entity) Entities().SetName(hero, NameOf(owner.Entity) + "_" + NameOf(hero));
            DynamicBufferUtils::ActualizeDynamicBufferName(Entities(), hero);
        }
    }

    void AssignAbilityNames() {
        for (auto [ability, owner] :
             Entities()
                 .Each<const OwnerCharacterImmutableData, With<AbilityImmutableData>, IncludeDisabled>()) {
            // The owner here is the character; the player is one link further on. An ability whose
            // character has no player keeps its name.
            auto* player = Entities().Find<OwnerPlayerEntityData>(owner.Entity);
            if (player && player->Entity)
                Entities().SetName(ability, NameOf(player->Entity) + "_" + NameOf(ability));
        }
    }

    void AssignConsumableDebugNames() {
        for (auto [owner, name] :
             Entities().Each<const DependentConsumableDebugNameData, IncludeDisabled>()) {
            if (auto* pool = Entities().Find<ConsumableEntitiesData>(owner)) {
                // The count starts at 0 for each owner: a pool of two named "Mine" becomes
                // "Mine_0" and "Mine_1".
                for (int i = 0; Entity consumable : pool->Entities) {
                    if (name.Name.IsEmpty())
                        Log::Warning("{0} has empty debug name!",
                                     EntityUtils::GetDebugName(Entities(), owner));
                    Entities().SetName(consumable, fmt::format("{0}_{1}", name.Name, i++));
                }
            }
            Entities().Remove<DependentConsumableDebugNameData>(owner);
        }
    }

    void AssignDetectorDebugNames() {
        for (auto [owner, detector] : Entities().Each<const DetectorEntityData, IncludeDisabled>())
            Entities().SetName(detector.Entity, NameOf(owner) + "_detector");
    }

    void ClearCloneMarks() {
        constexpr std::string_view mark = "(Clone)";
        for (Entity entity : Entities().All()) {
            std::string name = NameOf(entity);
            // The search goes on from the place of the cut, so marks in a row are all found:
            // "Mine(Clone)(Clone)" is cut at 4 twice and leaves "Mine".
            for (std::size_t at = name.find(mark); at != std::string::npos; at = name.find(mark, at))
                name.erase(at, mark.size());
            if (name != NameOf(entity)) Entities().SetName(entity, name);
        }
    }

    void SaveNamesToData() {
        for (Entity entity : Entities().All()) {
            std::string name = NameOf(entity);
            // The index and version keep entities of equal name apart. VersionMark's bits are
            // masked out of the version, so an unnamed entity with index 12 and remaining version
            // 3 is stored as "Entity (12:3)".
            Entities().Add(entity, EntityNameData{EntityUtils::ConvertToString128Bytes(
                                       fmt::format("{0} ({1}:{2})", name.empty() ? "Entity" : name,
                                                   entity.Index, entity.Version & ~Entity::VersionMark))});
        }
    }
};
REGISTER_SYSTEM(EntityNamesInitializationSystem);

} // namespace Quarvel::Gameplay::Core::Logic
