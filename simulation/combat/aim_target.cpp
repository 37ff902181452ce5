/*
 * Works out the point others aim at from an entity's transform, and whether a body may set off a
 * trap.
 */
#include "simulation/combat/aim_target.h"

#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/combat/health.h"
#include "simulation/shared/hero_tags.h"

namespace Quarvel::Gameplay::Core::Logic {

glm::vec3 AimTargetUtils::GetPoint(const EntityManager& entities, Entity target) {
    QuarTransformAspect place(entities, target);
    auto* aim = entities.Find<AimTargetData>(target);
    // The offset turns with the entity, so a point above a standing body lies beside it once it
    // has tipped over. Without AimTargetData the entity's own position is used.
    return place.WorldPosition() + (aim ? place.WorldRotation() * aim->Offset : glm::vec3(0));
}

bool AimTargetUtils::MaySpringTrap(const EntityManager& entities, Entity body) {
    return !entities.Has<AimIgnoreTag>(body) && !HpDataUtils::IsDead(entities, body);
}

} // namespace Quarvel::Gameplay::Core::Logic
