// The ability to stand firm for a while, with more health.
#pragma once

namespace Quarvel::Gameplay::Core::Logic {

struct InvincibilityAbilityData {
    float InvincibilityTime = 0; ///< seconds
    bool IsActive = false;
    float AddedHpPercent = 0; ///< a share of the hero's health
    int OriginalMaxHp = 0;
    bool FullInvincibility = false; ///< no damage either
};

} // namespace Quarvel::Gameplay::Core::Logic
