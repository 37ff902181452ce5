/*
 * Places a gem, switches it on and frees it from its hero at once, while the velocity waits in the
 * command buffer. The hero's own AttractionGemEntity is not touched here.
 */
#include "simulation/modes/gem_utils.h"

#include "engine/physics/body.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/framework/quarvel_system_base.h"

namespace Quarvel::Gameplay::Core::Logic {

void GemUtils::Throw(EntityManager& entities, CommandBuffer& commands, Entity gem, const glm::vec3& position,
                     const glm::vec3& velocity) {
    QuarTransformAspect(entities, gem).SetWorldPosition(position);
    QuarvelSystemBase::SetEntityEnabled(entities, gem, true);
    commands.Add(gem, PhysicsVelocity{.Linear = velocity});
    if (auto* data = entities.Find<GemData>(gem)) data->AttractionHeroTarget = {};
}

} // namespace Quarvel::Gameplay::Core::Logic
