/*
 * Moves a filter prepared as initialization data into the entity's physics collider, replacing the
 * one the collider had.
 */
#include "simulation/basics/entity_names.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/physics/collision_filter_preset.h"

namespace Quarvel::Gameplay::Core::Logic {

class CollisionFilterInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        for (auto [entity, data] :
             Entities().Each<const CollisionFilterInitializationData, IncludeDisabled>()) {
            if (auto* collider = Entities().Find<PhysicsCollider>(entity)) {
                collider->Filter = data.Filter;
            } else {
                Log::Error("Failed to transfer collision filter data: entity {0} has no {1} component",
                           EntityUtils::GetDebugName(Entities(), entity), "PhysicsCollider");
            }
            // Removed in both cases: an entity without a collider is reported once and not again
            // on a later run, and a collider's filter isn't overwritten a second time.
            Entities().Remove<CollisionFilterInitializationData>(entity);
        }
    }
};
REGISTER_SYSTEM(CollisionFilterInitializationSystem);

} // namespace Quarvel::Gameplay::Core::Logic
