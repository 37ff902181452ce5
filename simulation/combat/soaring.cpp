/*
 * Turns one cast from the hero's offset start point into a Ground, whose Distance IsInReach
 * compares with the rest height.
 */
#include "simulation/combat/soaring.h"

namespace Quarvel::Gameplay::Core::Logic {

SoaringUtils::Ground SoaringUtils::ProbeGround(const PhysicsWorld& physics, const SoaringImmutableData& data,
                                               const glm::vec3& position) {
    PhysicsCast cast{.From = position + data.RaycastOffset,
                     .To = position - glm::vec3(0, data.RaycastDistance, 0),
                     .Filter = data.CollisionFilter,
                     .TriggerParts = Triggers::Ignored};
    if (data.RaycastAsSphere) {
        // The offset can slant the ray; the sphere instead goes straight down, over the same
        // length.
        cast.To = cast.From - glm::vec3(0, glm::distance(cast.From, cast.To), 0);
        cast.Radius = data.RaycastSphereRadius;
    }
    auto hit = physics.Cast(cast);
    // Distance stays infinite, so IsInReach is false.
    if (!hit) return {.Height = cast.From.y - 999};
    return {hit->Position.y, hit->Normal, glm::distance(cast.From, hit->Position), hit->CustomTags};
}

} // namespace Quarvel::Gameplay::Core::Logic
