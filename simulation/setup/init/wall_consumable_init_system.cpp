/*
 * Builds two bodies for each wall out of one original collider: one that can be hit and one that
 * pushes. Both are created, named and stored in the wall's immutable data before SetOwner gives
 * them their roles, since it needs both entities. Health comes from the settings of the ability
 * that is the wall's master, and the pusher acts in the name of that ability's hero.
 */
#include "simulation/abilities/placement_data.h"
#include "simulation/basics/entity_creation.h"
#include "simulation/basics/ownership.h"
#include "simulation/combat/affection.h"
#include "simulation/combat/health.h"
#include "simulation/consumables/wall_data.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/shared/hero_utils.h"
#include "simulation/shared/match_entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Makes the bodies of each wall. Whoever hits the one in the way hurts the wall, and whoever is pushed by
/// the other is pushed by the wall's hero.
class WallConsumableInitSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        for (auto [wall, initial, data] :
             Entities().Each<const WallConsumableInitData, WallConsumableImmutableData, IncludeDisabled>()) {
            data.ColliderEntity = CreateBody(initial.ColliderEntity, wall, "_WallCollider");
            data.PushColliderEntity = CreateBody(initial.ColliderEntity, wall, "_WallCollider_Pusher");
            // It would be switched on with the wall, and stand somewhere else.
            Entities().Destroy(initial.ColliderEntity);
            Entities().Add<WallColliderTag>(data.ColliderEntity);
            // The collider refers to the wall by network id, besides the entity reference in its
            // health data.
            Entities().Add(data.ColliderEntity,
                           LinkToTargetData{NetworkDataUtils::TryGetNetworkId(Entities(), wall)});
            SetOwner(wall, data);
            Entities().Remove<WallConsumableInitData>(wall);
        }
    }

    Entity CreateBody(Entity original, Entity wall, const char* suffix) {
        Entity body = Entities().Instantiate(original);
        // The bodies start switched off.
        EntityCreationUtils::AddSwitchedOff<EnabledStateTag>(Entities(), body);
        Entities().SetName(body, Entities().Name(wall).ToString() + suffix);
        return body;
    }

    void SetOwner(Entity wall, const WallConsumableImmutableData& data) {
        auto* master = Entities().Find<MasterEntityData>(wall);
        auto* ability = master ? Entities().Find<WallAbilityImmutableData>(master->Entity) : nullptr;
        auto* owner = master ? Entities().Find<OwnerCharacterImmutableData>(master->Entity) : nullptr;
        // A wall whose master is missing, or isn't a wall ability with an owner, keeps its bodies
        // but gets no health and no affection data from here.
        if (!ability || !owner) return;

        int level = Entities().Get<HeroImmutableData>(owner->Entity).Level;
        // The level counts in full, so level 1 already adds one step: 1000 Hp with 50 per level
        // makes 1150 at level 3.
        int hp = HeroUtils::GetRoundedValue(ability->Hp + ability->HpPerLevel * static_cast<float>(level));
        AddHealth(wall, {.Hp = hp, .MaxHp = hp});
        // The collider starts with the same hp as the wall and names the wall as the entity it
        // depends on.
        AddHealth(data.ColliderEntity,
                  {.Hp = hp, .MaxHp = hp, .DependentEntity = {HpDependencyType::RetargetCompletely, wall}});
        Entities().Add(data.PushColliderEntity, AffectionData{.Affector = owner->Entity,
                                                              .AffectorAbility = master->Entity,
                                                              .IsPersistent = true});
    }

    void AddHealth(Entity entity, const HpData& hp) {
        // The data has to be on the entity before Init is called for it.
        Entities().Add(entity, hp);
        HpDataUtils::Init(Entities(), entity);
    }
};
REGISTER_SYSTEM(WallConsumableInitSystem);

} // namespace Quarvel::Gameplay::Core::Logic
