// Makes the joints that content asks for.
#pragma once

#include "engine/ecs/command_buffer.h"
#include "engine/physics/joint.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace JointCreationUtils {

/// The joints belong to the owner's scene, and work together where there are several.
void CreateJointEntities(EntityManager& entities, CommandBuffer& commands, Entity owner,
                         const ConstrainedBodyPair& bodies, std::span<const PhysicsJoint> joints);

} // namespace JointCreationUtils

} // namespace Quarvel::Gameplay::Core::Logic
