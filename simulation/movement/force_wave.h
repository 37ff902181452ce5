// A wave that pushes others away and heals the hero.
#pragma once

namespace Quarvel::Gameplay::Core::Logic {

struct ForceWaveAbilityImmutableData {
    float SelfHealMultiplier = 0; ///< of the hero's damage
};

} // namespace Quarvel::Gameplay::Core::Logic
