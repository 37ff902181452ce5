// The ability to be unseen, until the hero shows himself.
#pragma once

namespace Quarvel::Gameplay::Core::Logic {

struct InvisibleAbilityImmutableData {
    bool DeactivateByTakingDamage = false;
};
struct InvisibleAbilityDynamicData {
    float LastKnownOwnerHealth = 0; ///< the highest since he is unseen; 0 at first
};
/// Something else has made the hero visible.
struct DeactivateInvisibleAbilityRequest {};

} // namespace Quarvel::Gameplay::Core::Logic
