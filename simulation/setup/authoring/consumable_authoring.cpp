// Consumables: grenades, mines and walls, and what they have from their ability.
#include "engine/physics/physics_authoring.h"
#include "foundation/contracts/match_params.h"
#include "simulation/abilities/placement_data.h"
#include "simulation/basics/entity_creation.h"
#include "simulation/basics/entity_names.h"
#include "simulation/basics/teams.h"
#include "simulation/combat/explosion_data.h"
#include "simulation/consumables/wall_data.h"
#include "simulation/physics/sticky.h"
#include "simulation/setup/authoring/baked_authoring.h"
#include "simulation/setup/logic_config.h"
#include "simulation/setup/presets/collision_filter_preset.h"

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

class ClusterGrenadeConsumableAuthoring : public BakedAuthoring {
    void AddComponents(Baker& baker) override {
        baker.Add(PostExplosionImmutableData{PostExplosionBehaviour::Cluster});
        EntityCreationUtils::AddSwitchedOff<PostExplosionClusterActiveData>(baker.Entities, baker.Self());
    }
};
REGISTER_CONTENT(ClusterGrenadeConsumableAuthoring);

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

class PlaceConsumableAbilityAuthoring : public AbilityAuthoring {
    ConsumablePlacementAbilityData _placementData;
    Ref<CollisionFilterPreset> _groundFilterPreset; ///< the ability can't do without

    void AddComponents(Baker& baker) override {
        ConsumablePlacementAbilityData data = _placementData;
        data.GroundFilter = _groundFilterPreset->Settings.ToCollisionFilter();
        baker.Add(data);
    }

    FIELDS(PlaceConsumableAbilityAuthoring, _placementData, _groundFilterPreset);
};
REGISTER_CONTENT(PlaceConsumableAbilityAuthoring);

class WallAbilityAuthoring : public BakedAuthoring, public IMatchAbilityParamProvider {
public:
    MatchParamType Type() const override { return MatchParamType::Hp; }
    std::pair<float, float> GetValue(const IMatchHeroParamProvider&, int level) const override {
        auto hp = static_cast<float>(_wallBaseHp + level * _wallHpPerLevel);
        return {hp, hp};
    }

private:
    int _wallBaseHp = 0;
    int _wallHpPerLevel = 0;

    void AddComponents(Baker& baker) override {
        baker.Add(
            WallAbilityImmutableData{static_cast<float>(_wallBaseHp), static_cast<float>(_wallHpPerLevel)});
    }

    FIELDS(WallAbilityAuthoring, _wallBaseHp, _wallHpPerLevel);
};
REGISTER_CONTENT(WallAbilityAuthoring);

class WallConsumableAuthoring : public BakedAuthoring {
    Ref<PhysicsShapeAuthoring> _wallCollider; ///< on a child
    WallDeployData _wallSize;

    void AddComponents(Baker& baker) override {
        baker.Add(WallConsumableInitData{baker.GetEntity(_wallCollider, Placement::Dynamic)});
        baker.Add(WallConsumableImmutableData{{}, {}, _wallSize});
    }

    FIELDS(WallConsumableAuthoring, _wallCollider, _wallSize);
};
REGISTER_CONTENT(WallConsumableAuthoring);

} // namespace Quarvel::Gameplay::Core::Logic
