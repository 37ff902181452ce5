// Changes the velocity of a body at once. What has no function here is plain arithmetic on PhysicsVelocity.
#pragma once

#include "engine/ecs/transform.h"
#include "engine/physics/body.h"
#include "simulation/framework/entities.h"

namespace Quarvel::Gameplay::Core::Logic::PhysicsForceUtils {

/// An impulse beside the centre of mass turns the body, too. The pose and the point are in the world.
void AddImpulse(PhysicsVelocity& velocity, const PhysicsMass& mass, const LocalTransform& pose,
                const glm::vec3& impulse, const glm::vec3& point);

} // namespace Quarvel::Gameplay::Core::Logic::PhysicsForceUtils
