// What a hero does while it uses an ability.
#pragma once

#include "simulation/basics/animation_requests.h"

namespace Quarvel::Gameplay::Core::Logic {

/// On an ability: parameters for its owner's animation.
struct AbilityOwnerAnimationData {
    AnimationData UsageStartAnimationData;
    AnimationData UsageEndAnimationData;
    AnimationData TriggerAnimationData;
};

} // namespace Quarvel::Gameplay::Core::Logic
