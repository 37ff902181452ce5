#include "simulation/physics/sticky.h"

#include "engine/physics/body.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

/// The joint goes where the target says: at once or when the buffer is played.
template<class Target>
void Free(EntityManager& entities, Target& target, Entity entity) {
    if (entities.IsEnabled<StickyData>(entity)) {
        JointUtils::BreakJoint(target, entities.Get<StickyData>(entity).JointEntity);
        entities.SetEnabled<StickyData>(entity, false);
    }
    if (auto* velocity = entities.Find<PhysicsVelocity>(entity)) *velocity = {};
}

} // namespace

void StickyObjectUtils::PrepareForLaunch(EntityManager& entities, CommandBuffer& commands, Entity entity) {
    Free(entities, commands, entity);
}

void StickyObjectUtils::PrepareForLaunch(EntityManager& entities, Entity entity) {
    Free(entities, entities, entity);
}

} // namespace Quarvel::Gameplay::Core::Logic
