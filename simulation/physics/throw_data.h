// Throws: a body gets its velocity, and is freed of what held it.
#pragma once

#include "engine/core/fields.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// What the body is freed of.
struct PhysicsThrowOptions {
    bool ClearCollisionEventsIgnoranceTag = false;
    bool ClearTriggerEventsIgnoranceTag = false;
    bool ClearMassOverride = false;
    bool ClearStickyData = false;
    FIELDS(PhysicsThrowOptions, ClearCollisionEventsIgnoranceTag, ClearTriggerEventsIgnoranceTag,
           ClearMassOverride, ClearStickyData);

    static constexpr PhysicsThrowOptions AllEnabled() { return {true, true, true, true}; }
    std::string ToString() const;
};

/// On a body until it is thrown.
struct PhysicsThrowData {
    glm::vec3 LinearVelocity{0};
    glm::vec3 AngularVelocity{0};
    bool EnableEntityBeforeThrow = false;
    PhysicsThrowOptions Options;

    std::string ToString() const;
};

/// While it runs, the throw waits.
struct PhysicsThrowTimerData {
    float Timer = 0; ///< seconds
};
/// On a body that takes no part in collisions before it is thrown.
struct IgnoreCollisionEvents {};

// On a mechanism of the level that throws a body again and again

struct DynamicBodyThrowerData {
    Entity ThrowableEntity;
    glm::vec3 LaunchOffset{0}; ///< in the thrower's frame, as the velocity
    PhysicsThrowData LaunchData;
    double Cooldown = 0; ///< seconds
};
struct LaunchTimerData {
    double NextLaunchTime = 0; ///< seconds of the match
};

} // namespace Quarvel::Gameplay::Core::Logic
