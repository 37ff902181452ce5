// Consumables that a hero doesn't throw but puts down before him.
#include "simulation/abilities/consumables.h"
#include "simulation/abilities/placement_data.h"
#include "simulation/abilities/used_ability_system.h"
#include "simulation/combat/health.h"
#include "simulation/consumables/wall.h"
#include "simulation/framework/baked_authoring.h"
#include "simulation/framework/perks.h"
#include "simulation/physics/collision_filter_preset.h"

namespace Quarvel::Gameplay::Core::Logic {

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

PERK_SCALES(PlaceableConsumableLifetime, ConsumablePlacementAbilityData, Lifetime);

class PlaceConsumableAbilitySystem
    : public UsedAbilitySystem<ConsumablePlacementAbilityData, ConsumableEntitiesData> {
    void Use(Entity ability, Entity hero) override {
        // When all of the pool stand, the oldest moves.
        Entity consumable =
            ConsumableUtils::GetNextFreeConsumable(Entities().Get<ConsumableEntitiesData>(ability));
        if (!consumable) return;
        auto& settings = Entities().Get<ConsumablePlacementAbilityData>(ability);
        auto* wall = Entities().Find<WallConsumableImmutableData>(consumable);
        PutDown(consumable, settings, wall ? wall->WallData.Size : glm::vec3(0), hero);
        ConsumablePlacementDynamicData placement{.JustPlaced = true,
                                                 .TotalDeployTime = settings.DeploymentTime,
                                                 .TotalLifeTime = settings.Lifetime,
                                                 .RemainDeployTime = settings.DeploymentTime,
                                                 .RemainLifetime = settings.Lifetime};
        // The old time of one that still stands may be over in this very step.
        if (auto* old = Entities().Find<ConsumablePlacementDynamicData>(consumable)) *old = placement;
        CreateCommandBuffer().Add(consumable, placement);
        if (auto* hp = Entities().Find<HpData>(consumable)) {
            hp->Hp = hp->MaxHp;
            // It may have been hit once more when it was gone already.
            HpDataUtils::ClearBuffers(Entities(), *hp);
        }
    }
};
REGISTER_SYSTEM(PlaceConsumableAbilitySystem);

/// Placed consumables unfold, stand for a while and go; earlier when they are destroyed or switched off.
class PlacedConsumableLifetimeLogicSystem : public AbilitySystemBase {
    void OnUpdate() override {
        for (auto [consumable, placement] :
             Entities().Each<ConsumablePlacementDynamicData, IncludeDisabled>()) {
            placement.JustPlaced = false;
            placement.RemainDeployTime -= DeltaTime();
            if (placement.RemainDeployTime <= 0) placement.RemainLifetime -= DeltaTime();
            bool isOver = placement.RemainDeployTime <= 0 && placement.RemainLifetime <= 0;
            if (isOver || Entities().IsDisabled(consumable) || HpDataUtils::IsDead(Entities(), consumable)) {
                CreateCommandBuffer().Remove<ConsumablePlacementDynamicData>(consumable);
                TakeAway(consumable);
            }
        }
    }
};
REGISTER_SYSTEM(PlacedConsumableLifetimeLogicSystem);

} // namespace Quarvel::Gameplay::Core::Logic
