// Abilities that launch or put down consumables: the first step tells these what they are.
#include "engine/physics/collider.h"
#include "simulation/basics/gameplay_tags.h"
#include "simulation/basics/ownership.h"
#include "simulation/combat/explosion_data.h"
#include "simulation/consumables/cluster_grenade_data.h"
#include "simulation/consumables/homing_missile_data.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/hazards/mine_data.h"
#include "simulation/movement/jump_pad_data.h"
#include "simulation/setup/init/linking.h"

namespace Quarvel::Gameplay::Core::Logic {

// Copies the fragmentation data of each cluster grenade ability onto its grenades and takes it off
// the ability. The consumables have to be linked to their ability before this runs, or there is
// nobody to give the data to.
class ClusterGrenadeAbilityInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        for (auto [ability, data] :
             Entities().Each<const ClusterGrenadeFragmentationData, IncludeDisabled>()) {
            std::span<const Entity> grenades = ConsumablesOf(Entities(), ability);
            // An empty list is reported but doesn't end the step: the loop below does nothing, and
            // the ability still loses its data. The error therefore comes once, and a later run
            // wouldn't find this ability again.
            if (grenades.empty())
                Log::Error("Entity {0} has cluster grenades data, but no consumables!",
                           Entities().Name(ability));
            for (Entity grenade : grenades)
                Entities().Add(grenade, data);
            // This is the explosion of the fragments.
            HandOver<ExplosionFromCharacterData>(Entities(), ability);
            Entities().Remove<ClusterGrenadeFragmentationData>(ability);
        }
    }
};
REGISTER_SYSTEM(ClusterGrenadeAbilityInitializationSystem);

// Turns the settings that sit on the ability into data on the mines themselves. All mines of one
// ability get the same radius and activation time.
class ExplodableMineAbilityInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        for (auto [ability, data] :
             Entities().Each<const ExplodableMineAbilityInitializationData, IncludeDisabled>()) {
            std::span<const Entity> mines = ConsumablesOf(Entities(), ability);
            if (mines.empty())
                Log::Error("{0} has ExplodableMineAbilityInitializationData but no consumables data!",
                           Entities().Name(ability));
            for (Entity mine : mines) {
                Entities().Add(
                    mine, ExplodableMineImmutableData{data.DetectionRadius, data.PostStickActivationTime});
            }
            // Removed even if there were no mines, so the query no longer matches this ability and
            // the mines hold the only copy of the two values.
            Entities().Remove<ExplodableMineAbilityInitializationData>(ability);
        }
    }
};
REGISTER_SYSTEM(ExplodableMineAbilityInitializationSystem);

/// The missiles of one ability fly through each other.
class HomingMissilesAbilityInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        for (auto [ability, network] :
             Entities().Each<const NetworkData, With<ConsumableEntitiesData, HomingMissilesAbilityTag>>()) {
            for (Entity missile : ConsumablesOf(Entities(), ability)) {
                // The group comes from the ability's id, so its missiles share one and those of
                // another ability get a different one: with id 12 each missile has group -12. A
                // missile without a collider is passed over.
                if (auto* collider = Entities().Find<PhysicsCollider>(missile))
                    collider->Filter.GroupIndex = -network.Id;
            }
            HandOver<HomingMissileImmutableData>(Entities(), ability);
        }
    }
};
REGISTER_SYSTEM(HomingMissilesAbilityInitializationSystem);

class MissileAbilityInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        // Only abilities that already have an owner and linked consumables match, so the ownership
        // systems must have run. An ability that lacks either gets no MissileAimTargetData.
        for (auto [ability, owner] : Entities()
                                         .Each<const OwnerCharacterImmutableData,
                                               With<ConsumableEntitiesData, MissileLaunchImmutableData>>()) {
            for (Entity consumable : ConsumablesOf(Entities(), ability))
                Entities().Add(consumable, owner);
            Entities().Add<MissileAimTargetData>(ability);
        }
    }
};
REGISTER_SYSTEM(MissileAbilityInitializationSystem);

class MineFieldAbilityInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        // Keeps a copy of the launch data as it stands at setup. GetOrAdd leaves the other fields
        // alone if the ability already has MineFieldAbilityData.
        for (auto [ability, launch] :
             Entities().Each<const MissileLaunchImmutableData, With<MineFieldAbilityTag>>())
            Entities().GetOrAdd<MineFieldAbilityData>(ability).OriginlLaunchData = launch;
    }
};
REGISTER_SYSTEM(MineFieldAbilityInitializationSystem);

class JumpPadAbilityInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        // The list is complete before the first component is added, so the additions can't disturb
        // the walk over the query.
        for (Entity ability : Entities().Each<With<JumpPadAbilityTag>, IncludeDisabled>().ToList())
            Entities().Add<JumpPadAbilityDynamicData>(ability);
    }
};
REGISTER_SYSTEM(JumpPadAbilityInitializationSystem);

} // namespace Quarvel::Gameplay::Core::Logic
