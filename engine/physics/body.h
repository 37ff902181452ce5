// What makes a collider move.
//
// With a velocity and a mass, an entity is a dynamic body. With a velocity alone its mass is infinite: it
// moves as its velocity says, whatever it hits. Without a velocity it stands still.
#pragma once

#include "engine/physics/collider.h"

namespace Engine {

struct PhysicsVelocity {
    glm::vec3 Linear{0};  ///< metres a second, world axes
    glm::vec3 Angular{0}; ///< radians a second, in the axes of the body's inertia
};

struct PhysicsMass {
    glm::vec3 CenterOfMass{0};                ///< in the body's own space
    glm::quat InertiaOrientation{1, 0, 0, 0}; ///< from the axes of the inertia to the body's
    float InverseMass = 1;                    ///< 0: infinite
    glm::vec3 InverseInertia{1};              ///< about the axes of the inertia

    bool operator==(const PhysicsMass&) const = default;

    /// Evenly spread over the collider's parts.
    static PhysicsMass Of(const PhysicsCollider& collider, float mass);
};

/// A dynamic body that is moved like one without mass for a while.
struct PhysicsMassOverride {
    bool IsKinematic = false;
    bool SetVelocityToZero = false;
};

/// 1 where a body has none.
struct PhysicsGravityFactor {
    float Value = 1;
};

/// The share of the speed that a dynamic body loses in a second, 0 to 1.
struct PhysicsDamping {
    float Linear = 0;
    float Angular = 0;
};

} // namespace Engine
