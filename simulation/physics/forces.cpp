/*
 * Turns pushes into changes of velocity, and throws into velocities to start with. An explosion on
 * an entity is scaled by the entity's share, weakened by distance and handed as one impulse to
 * AddImpulse, which splits it into a linear part and a turn. The throws change no body: they solve
 * the curve of the flight and learn from a result that isn't finite that there is no such throw.
 */
#include "simulation/physics/forces.h"

#include "simulation/basics/math_utils.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/physics/impact_reaction.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

constexpr float Gravity = 9.81f;

bool IsFinite(const glm::vec3& vector) {
    return std::isfinite(vector.x) && std::isfinite(vector.y) && std::isfinite(vector.z);
}

} // namespace

float PhysicsForceUtils::CollectForceMultipliers(const EntityManager& entities, Entity target,
                                                 ImpactSource impactSource) {
    return PhysicsMaterialUtils::GetImpactReactionMaterialData(entities, target, impactSource)
        .LinearForceMultiplier;
}

void PhysicsForceUtils::AddImpulse(PhysicsVelocity& velocity, const PhysicsMass& mass,
                                   const LocalTransform& pose, const glm::vec3& impulse,
                                   const glm::vec3& point) {
    glm::vec3 center = pose.Position + pose.Rotation * mass.CenterOfMass;
    glm::quat axes = pose.Rotation * mass.InertiaOrientation;
    velocity.Linear += impulse * mass.InverseMass;
    // AddAngularImpulse scales axis by axis, which needs the frame of the inertia, so the turn is
    // brought there from the world. An impulse in line with the centre of mass has a cross product
    // of zero and turns nothing.
    AddAngularImpulse(velocity, mass, glm::inverse(axes) * glm::cross(point - center, impulse));
}

void PhysicsForceUtils::AddAngularImpulse(PhysicsVelocity& velocity, const PhysicsMass& mass,
                                          const glm::vec3& impulse) {
    velocity.Angular += impulse * mass.InverseInertia;
}

void PhysicsForceUtils::AddAngularForce(PhysicsVelocity& velocity, const PhysicsMass& mass,
                                        const glm::vec3& force, float deltaTime) {
    AddAngularImpulse(velocity, mass, force * deltaTime);
}

void PhysicsForceUtils::AddAngularAcceleration(PhysicsVelocity& velocity, const glm::vec3& acceleration,
                                               float deltaTime) {
    velocity.Angular += acceleration * deltaTime;
}

void PhysicsForceUtils::AddExplosionForce(PhysicsVelocity& velocity, const PhysicsMass& mass,
                                          const PhysicsCollider& collider, const LocalTransform& pose,
                                          const ExplosionPush& push) {
    if (!push.Filter.Accepts(collider.Filter)) return;
    glm::vec3 local = glm::inverse(pose.Rotation) * (push.Position - pose.Position);
    // The search runs in the collider's own space, hence the local point. A radius of 0 lifts the
    // limit, and it must also skip the fading below, which would divide by it.
    auto nearest = collider.NearestPoint(local, push.Radius == 0 ? FLT_MAX : push.Radius);
    if (!nearest) return;
    float force = push.Force;
    // The distance is that to the nearest point of the shape, not to the body's position: force
    // 100, radius 5 and distance 2 leave 100 * (1 - 0.4) = 60.
    if (push.Radius != 0) force *= 1 - nearest->Distance / push.Radius;
    // Lowering the source tilts the push upwards: with a modifier of 4 and a body 3 to the side at
    // the height of the explosion, the direction is 0.6 sideways and 0.8 up.
    glm::vec3 from = push.Position - push.Up * push.UpwardsModifier;
    AddImpulse(velocity, mass, pose, force * MathUtils::Normalize(pose.Position - from), from);
}

void PhysicsForceUtils::AddExplosionForce(const EntityManager& entities, Entity target,
                                          ImpactSource impactSource, ExplosionPush push) {
    auto* velocity = entities.Find<PhysicsVelocity>(target);
    auto* mass = entities.Find<PhysicsMass>(target);
    auto* collider = entities.Find<PhysicsCollider>(target);
    if (!velocity || !mass || !collider) return;
    push.Force *= CollectForceMultipliers(entities, target, impactSource);
    AddExplosionForce(*velocity, *mass, *collider, QuarTransformAspect(entities, target).WorldTransform(),
                      push);
}

glm::vec3 PhysicsUtils::CalculateThrowForce(float startHeight, float distance, const glm::vec3& direction) {
    glm::vec3 flat = MathUtils::Flat(direction);
    float length = glm::length(flat);
    // A direction straight up or down has hardly any length along the ground, and dividing by it
    // could give NaN.
    glm::vec3 way = length > 0.00001f ? flat / length * distance : glm::vec3(0);
    float elevation = Math::Angle(direction, way) * Math::DegreesToRadians;
    float yaw = Math::Angle(Math::Forward, way);
    // The angle carries no side, so a throw towards negative x needs the yaw negated: (-1, 0, 0)
    // gets -90 degrees.
    if (direction.x < 0) yaw = -yaw;
    float range = glm::length(way);
    // A start too far below the ground for this elevation makes the root negative and the launch
    // NaN; the second round then tries height 0. If that fails too, as it does for a distance of
    // 0, the result is the zero vector.
    for (float height : {startHeight, 0.0f}) {
        // The horizontal speed at which the fall over the range uses up the height and the climb.
        // A range of 10 at 45 degrees from height 0 gives sqrt(490.5 / 10), about 7, and a launch
        // of (0, 7, 7).
        float ahead = std::sqrt(Gravity / 2 * range * range / (height + range * std::tan(elevation)));
        float speed = ahead / std::cos(elevation);
        glm::vec3 launch(0, speed * std::sin(elevation), speed * std::cos(elevation));
        if (IsFinite(launch)) return Math::FromEuler({0, yaw, 0}) * launch;
    }
    return glm::vec3(0);
}

std::optional<glm::vec3> PhysicsUtils::CalculateThrowVelocity(const glm::vec3& missilePosition,
                                                              const glm::vec3& targetPosition, float angle) {
    glm::vec3 way = targetPosition - missilePosition;
    float distance = std::hypot(way.x, way.z);
    float slope = std::tan(angle * Math::DegreesToRadians);
    // This is the horizontal part of the speed only. The target must lie below the straight line
    // of the throw: at 45 degrees, 10 away and level, the root is that of -981 / -20 = 49.05,
    // about 7; with the target 12 higher it is that of -981 / 4, which is NaN.
    float speed = std::sqrt(distance * (distance * -Gravity) / (2 * (way.y - distance * slope)));
    glm::vec3 velocity(0, speed * slope, speed);
    if (!IsFinite(velocity)) return {};
    return velocity;
}

} // namespace Quarvel::Gameplay::Core::Logic
