// Changes the velocity of a body at once. What has no function here is plain arithmetic on PhysicsVelocity.
#pragma once

#include <optional>

#include "engine/ecs/transform.h"
#include "engine/physics/body.h"
#include "foundation/contracts/match_result_log.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace PhysicsForceUtils {

/// The share of a linear impact that this body takes. Turns are never scaled.
float CollectForceMultipliers(const EntityManager& entities, Entity target, ImpactSource impactSource);

/// An impulse beside the centre of mass turns the body, too. The pose and the point are in the world.
void AddImpulse(PhysicsVelocity& velocity, const PhysicsMass& mass, const LocalTransform& pose,
                const glm::vec3& impulse, const glm::vec3& point);

// Turns, in the frame of the body's inertia.
void AddAngularImpulse(PhysicsVelocity& velocity, const PhysicsMass& mass, const glm::vec3& impulse);
void AddAngularForce(PhysicsVelocity& velocity, const PhysicsMass& mass, const glm::vec3& force,
                     float deltaTime);
void AddAngularAcceleration(PhysicsVelocity& velocity, const glm::vec3& acceleration, float deltaTime);

struct ExplosionPush {
    float Force = 0;
    glm::vec3 Position{0};
    float Radius = 0; ///< the force fades towards it; 0: everywhere the same
    glm::vec3 Up{0, 1, 0};
    float UpwardsModifier = 0; ///< how far below its position the explosion pushes from
    CollisionFilter Filter;
};
/// Nothing happens to a body without a shape that the explosion can reach.
void AddExplosionForce(PhysicsVelocity& velocity, const PhysicsMass& mass, const PhysicsCollider& collider,
                       const LocalTransform& pose, const ExplosionPush& push);
/// The entity takes its share of the force, if it is a body that can be pushed at all.
void AddExplosionForce(const EntityManager& entities, Entity target, ImpactSource impactSource,
                       ExplosionPush push);

} // namespace PhysicsForceUtils

/// Bodies that are thrown, under a gravity of 9.81.
namespace PhysicsUtils {

/// The velocity that carries a body so far in this direction when it is thrown from this height above the
/// ground. Where the direction can't carry it there, it is thrown as over flat ground.
glm::vec3 CalculateThrowForce(float startHeight, float distance, const glm::vec3& direction);

/// The velocity that hits the target at this angle above the horizontal, in degrees: y up, z towards the
/// target. Nothing when no velocity does.
std::optional<glm::vec3> CalculateThrowVelocity(const glm::vec3& missilePosition,
                                                const glm::vec3& targetPosition, float angle);

} // namespace PhysicsUtils

} // namespace Quarvel::Gameplay::Core::Logic
