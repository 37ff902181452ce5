// Missiles fly at a target, rockets straight ahead. Both abilities launch a consumable from each of their
// slots.
#include "simulation/abilities/launch_target_selection.h"
#include "simulation/abilities/linking.h"
#include "simulation/abilities/volley_ability_system.h"
#include "simulation/basics/gameplay_tags.h"
#include "simulation/basics/ownership.h"
#include "simulation/combat/explosion_data.h"

namespace Quarvel::Gameplay::Core::Logic {

// Prepares each ability that has a pool and launch slots, not only those of this file. The
// consumables get the ability's owner, and the ability gets the aim component that
// MissileLaunchSystem looks for when it prepares a volley.
class MissileAbilityInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        for (auto [ability, owner] : Entities()
                                         .Each<const OwnerCharacterImmutableData,
                                               With<ConsumableEntitiesData, MissileLaunchImmutableData>>()) {
            for (Entity consumable : ConsumablesOf(Entities(), ability))
                Entities().Add(consumable, owner);
            // It starts without a chosen target, and until one is set the launch finds no aim
            // point and follows the hero or the slot.
            Entities().Add<MissileAimTargetData>(ability);
        }
    }
};
REGISTER_SYSTEM(MissileAbilityInitializationSystem);

class MissileTargetSelectionSystem : public LaunchTargetSelectionSystem<BasicMissileAbilityTag> {};
REGISTER_SYSTEM(MissileTargetSelectionSystem);

class MissileAbilitySystem : public VolleyAbilitySystem<BasicMissileAbilityTag, Buffer<TargetWithDistance>> {
    MissileLaunchRequest TakeVolley(Entity ability, const MissileLaunchImmutableData& launch,
                                    ConsumableEntitiesData& pool) override {
        // The aim is renewed for each volley before its missiles are taken, so the request and the
        // target belong together.
        MissileLaunchUtils::AimAtBestTarget(Entities(), ability);
        return VolleyAbilitySystem::TakeVolley(ability, launch, pool);
    }
};
REGISTER_SYSTEM(MissileAbilitySystem);

class RocketLauncherAbilitySystem
    : public VolleyAbilitySystem<RocketLauncherAbilityTag, ExplosionFromCharacterData> {
    /// A rocket that is still flying leaves play first.
    MissileLaunchRequest TakeVolley(Entity ability, const MissileLaunchImmutableData& launch,
                                    ConsumableEntitiesData& pool) override {
        MissileLaunchRequest volley = VolleyAbilitySystem::TakeVolley(ability, launch, pool);
        // MissileLaunchSystem switches each rocket on again after moving it to its start. Until
        // then it can't be seen to fly on along its old path. An empty volley leaves nothing to do
        // here.
        for (const MissileLaunchRequest::Entry& entry : volley.LaunchData)
            SetEntityEnabled(entry.LaunchEntity, false);
        return volley;
    }
};
REGISTER_SYSTEM(RocketLauncherAbilitySystem);

} // namespace Quarvel::Gameplay::Core::Logic
