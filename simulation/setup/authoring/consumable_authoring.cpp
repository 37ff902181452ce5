// What consumables of any kind may have, and what they have from their ability.
#include "simulation/basics/entity_creation.h"
#include "simulation/basics/entity_names.h"
#include "simulation/basics/teams.h"
#include "simulation/framework/baked_authoring.h"
#include "simulation/framework/logic_config.h"
#include "simulation/physics/collision_filter_preset.h"
#include "simulation/physics/sticky.h"

namespace Quarvel::Gameplay::Core::Logic {

/// On the ability: what its consumables are called in the log.
class DependentConsumableDebugNameAuthoring : public AbilityAuthoring {
    std::string _debugName;

    void AddComponents(Baker& baker) override {
        baker.Add(DependentConsumableDebugNameData{EntityUtils::ConvertToString64Bytes(_debugName)});
    }

    FIELDS(DependentConsumableDebugNameAuthoring, _debugName);
};
REGISTER_CONTENT(DependentConsumableDebugNameAuthoring);

/// On the ability: whom the detectors of its consumables notice.
class DetectorRelationsContainerAuthoring : public AbilityAuthoring {
public:
    const TargetingRulesData& ReationSettings() const { return _reactionSettings; }

private:
    TargetingRulesData _reactionSettings;

    void AddComponents(Baker& baker) override {
        baker.Add(ComponentDataContainer<TargetingRulesData>{_reactionSettings});
    }

    FIELDS(DetectorRelationsContainerAuthoring, _reactionSettings);
};
REGISTER_CONTENT(DetectorRelationsContainerAuthoring);

class StickyConsumableAuthoring : public BaseLogicAuthoring {
    Ref<CollisionFilterPreset> _stickyCollisionFilterPreset; ///< without one it sticks to everything

    void Init(const NewEntity& consumable) override {
        consumable.Add(
            StickOnImpact{CollisionFilterUtils::ToCollisionFilterOrDefault(_stickyCollisionFilterPreset)});
        EntityCreationUtils::AddSwitchedOff<JointCreationRequestData>(*consumable.Buffer, consumable.Entity);
        EntityCreationUtils::AddSwitchedOff<StickyData>(*consumable.Buffer, consumable.Entity);
    }

    FIELDS(StickyConsumableAuthoring, _stickyCollisionFilterPreset);
};
REGISTER_CONTENT(StickyConsumableAuthoring);

} // namespace Quarvel::Gameplay::Core::Logic
