/*
 * Runs the health, collision damage and weapon output setup for entities with the matching
 * component, then gives entities a switched-off TeleportationTag. The first three passes take
 * disabled entities as well.
 */
#include "simulation/basics/entity_creation.h"
#include "simulation/combat/health.h"
#include "simulation/combat/weapon_data.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/hazards/collision_damage.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Gives entities the buffers that they keep on a second one.
class DataInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        for (auto [entity, hp] : Entities().Each<const HpData, IncludeDisabled>())
            HpDataUtils::Init(Entities(), entity);
        for (auto [entity, material] :
             Entities().Each<const IncomingCollisionReactionMaterialData, IncludeDisabled>())
            CollisionDamageUtils::Init(Entities(), entity);
        for (auto [entity, output] : Entities().Each<WeaponOutputData, IncludeDisabled>())
            output.TargetsBuffer = DynamicBufferUtils::GetOrCreateDynamicBufferLink(Entities(), entity);
        // The passes above may create entities, and a walk made before them would miss those.
        // Entities that carry DynamicBufferObjectTag are left without the teleportation tag.
        for (Entity entity : Entities().All()) {
            if (!Entities().Has<DynamicBufferObjectTag>(entity))
                EntityCreationUtils::AddSwitchedOff<TeleportationTag>(Entities(), entity);
        }
    }
};
REGISTER_SYSTEM(DataInitializationSystem);

} // namespace Quarvel::Gameplay::Core::Logic
