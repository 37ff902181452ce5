/*
 * Sets up a consumable that begins switched off. Bake adds the tags for syncing its position,
 * rotation and enabled state, and a buffer of state triggers; Init adds its ids, type, name and
 * default dynamic data.
 */
#include "foundation/configs/player_configs.h"
#include "simulation/basics/entity_creation.h"
#include "simulation/basics/entity_names.h"
#include "simulation/basics/teams.h"
#include "simulation/framework/logic_config.h"
#include "simulation/shared/consumable_data.h"

namespace Quarvel::Gameplay::Core::Logic {

class ConsumableLogicConfig : public BaseLogicConfig<ConsumableConfig::InitData> {
    void Bake(Baker& baker) override {
        BaseLogicConfig::Bake(baker);
        baker.Use(Placement::Dynamic);
        // The tag is there from the start in its off state.
        EntityCreationUtils::AddSwitchedOff<EnabledStateTag>(baker.Entities, baker.Self());
        baker.Add<SyncPositionTag>();
        baker.Add<SyncRotationTag>();
        baker.Add<SyncEnabledStateTag>();
        baker.AddBuffer<ConsumableStateTrigger>();
    }

    bool Init(const ConsumableConfig::InitData& data, const NewEntity& consumable,
              ILogicComponentStorage&) override {
        consumable.Add(NetworkData{data.NetworkId});
        // The parent is kept as a network id, so Init doesn't have to look up its entity.
        consumable.Add(ConsumableImmutableData{data.ParentNetworkId});
        consumable.Add<ConsumableDynamicData>();
        consumable.Add(EntityTypeData{EGameplayEntityType::Consumable});
        consumable.Add(EntityUtils::InitialName(Object().Name));
        return true;
    }
};
REGISTER_CONTENT(ConsumableLogicConfig);

} // namespace Quarvel::Gameplay::Core::Logic
