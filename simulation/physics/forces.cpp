#include "simulation/physics/forces.h"

namespace Quarvel::Gameplay::Core::Logic {

void PhysicsForceUtils::AddImpulse(PhysicsVelocity& velocity, const PhysicsMass& mass,
                                   const LocalTransform& pose, const glm::vec3& impulse,
                                   const glm::vec3& point) {
    glm::vec3 center = pose.Position + pose.Rotation * mass.CenterOfMass;
    glm::quat axes = pose.Rotation * mass.InertiaOrientation;
    velocity.Linear += impulse * mass.InverseMass;
    velocity.Angular += glm::inverse(axes) * glm::cross(point - center, impulse) * mass.InverseInertia;
}

} // namespace Quarvel::Gameplay::Core::Logic
