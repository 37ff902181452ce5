// Kinetic abilities act on one object ahead of their hero. Pulls draw him there; this one charges it, and it
// throws itself at whoever comes near.
#pragma once

#include "engine/core/fields.h"
#include "engine/physics/collision_filter.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

// On the ability. Metres and seconds.

struct KineticSaturationAbilityData {
    float SaturationActivationTime = 0; ///< from the use until the object wakes
    float SaturationDuration = 0;       ///< in which it waits for somebody
    CollisionFilter GrabCollisionFilter;
    float JumpDelay = 0; ///< from noticing him to the jump
    float JumpVelocity = 0;
    float MaxVelocityForJump = 0; ///< a faster object is thrown without a jump
    float ThrowVelocity = 0;
    float MaxThrowDelay = 0; ///< from the jump to the throw
    float ThrowRadius = 0;   ///< in which it notices others
    FIELDS(KineticSaturationAbilityData, SaturationActivationTime, SaturationDuration, JumpDelay,
           JumpVelocity, MaxVelocityForJump, ThrowVelocity, MaxThrowDelay, ThrowRadius);
};

/// Kinetic pulls have it, too.
struct KineticSaturationDynamicData {
    Entity TargetEntity; ///< the object that the ability would act on; null while it can't
};

/// On a charge, of which the ability has several. The object is what the charge follows.
struct KineticSaturationConsumableData {
    float ThrowVelocity = 0;
    float DetectionRadius = 0;
    float Duration = 0; ///< this and the next three run down
    float ActivationTime = 0;
    float JumpDelay = 0;
    float ThrowDelay = 0;
    float MaxTrowDelay = 0;
    float MaxVelocityForJump = 0;
    Entity Target; ///< at whom the object is thrown
    bool IsTriggered = false;
    float JumpVelocity = 0;
    glm::vec3 TargetPosition{0}; ///< where he was last seen
    bool IsJumped = false;
};

} // namespace Quarvel::Gameplay::Core::Logic
