/*
 * Goes through the hits of a cast in their order and returns the first without PhysicsVelocity, or
 * nothing if there is none.
 */
#include "simulation/abilities/firm_ground.h"

#include "engine/physics/body.h"

namespace Quarvel::Gameplay::Core::Logic {

std::optional<CastHit> FindFirmGround(EntityManager& entities, const PhysicsCast& cast) {
    for (const CastHit& hit : entities.GetSingleton<PhysicsWorldSingleton>()->CastAll(cast)) {
        if (!entities.Has<PhysicsVelocity>(hit.Entity)) return hit;
    }
    return {};
}

} // namespace Quarvel::Gameplay::Core::Logic
