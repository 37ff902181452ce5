// Joints that come and go during a match. Each is an entity of its own, see engine/physics/joint.h.
#pragma once

#include "engine/ecs/command_buffer.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

enum class CustomJointType {
    None,
    Sticky,          ///< holds two bodies as they are to each other now
    CollisionDisable ///< no longer made
};

namespace JointUtils {

/// The joint holds from the next step on. The null entity when the type makes none.
Entity CreateJoint(EntityManager& entities, CommandBuffer& commands, Entity entityA, Entity entityB,
                   CustomJointType jointType);

// A joint that is gone already is no error; a null entity is.
void BreakJoint(EntityManager& entities, Entity joint);
void BreakJoint(CommandBuffer& commands, Entity joint);

FixedString64 GetJointName(const EntityManager& entities, Entity entityA, Entity entityB);

} // namespace JointUtils

} // namespace Quarvel::Gameplay::Core::Logic
