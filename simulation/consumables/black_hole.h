// A thrown consumable becomes a black hole where it hits something: for a while, everything near to it is
// drawn there.
#pragma once

#include "engine/physics/collision_filter.h"
#include "simulation/basics/entities.h"
#include "simulation/basics/sampled_animation_curve.h"

namespace Quarvel::Gameplay::Core::Logic {

/// On the ability. Metres and seconds.
struct BlackholeImmutableData {
    float Duration = 0;
    SampledAnimationCurve ForceCurve; ///< factors by the distance, 1 at the edge
    float ForceCurveMult = 0;
    float AttractionVelocity = 0; ///< towards the centre, where the factor is 1
    float MaxAcceleration = 0;
    float MinimumDistanceFromGround = 0;
    CollisionFilter GroundCheckFilter;
    float AdditionalVelocityDampeningMult = 0; ///< how much bodies are slowed that leave
};
struct BlackholeDynamicData {
    bool IsActivated = false;
    float RemainDuration = 0; ///< seconds
};

} // namespace Quarvel::Gameplay::Core::Logic
