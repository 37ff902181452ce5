// How much one hit takes away, and all that raises it on the way from its dealer to its victim.
#pragma once

#include "simulation/shared/hero_utils.h"

namespace Quarvel::Gameplay::Core::Logic {

/// A value: every hit has its own. What one part of a hit multiplies or adds, the next one keeps.
class Damage {
public:
    Damage() = default;
    explicit Damage(int baseDamage, bool isFromModifier = false)
        : Damage(baseDamage, baseDamage, isFromModifier) {}
    /// The dealer's damage at level 1 and at its own.
    Damage(int baseDamage, int totalDamage, bool isFromModifier)
        : IsFromModifier(isFromModifier), _base(baseDamage), _total(totalDamage) {}

    bool IsFromModifier = false; ///< dealt by a danger of the level, not by a hero

    void AddDamage(float damage) { _additionalDamage += damage; }
    void SetBaseMultiplier(float value) { _baseMultiplier = value; }
    Damage operator*(float multiplier) const {
        Damage result = *this;
        result._multiplier *= multiplier;
        return result;
    }

    // A victim may take more or less of what multiplies; what was added it takes as it is.

    float Multiplier(float victimMultiplier = 1) const {
        return _baseMultiplier * (_multiplier * victimMultiplier);
    }
    /// As if the dealer were at level 1, and without what was added.
    int Base(float victimMultiplier = 1) const {
        return HeroUtils::GetRoundedValue(Multiplier(victimMultiplier) * static_cast<float>(_base));
    }
    float PreciseValue(float victimMultiplier = 1) const {
        return _additionalDamage + Multiplier(victimMultiplier) * static_cast<float>(_total);
    }
    int Value(float victimMultiplier = 1) const {
        return HeroUtils::GetRoundedValue(PreciseValue(victimMultiplier));
    }

private:
    int _base = 0;
    int _total = 0;
    float _baseMultiplier = 1;
    float _additionalDamage = 0;
    float _multiplier = 1;
};

/// On a hero: what each of its hits starts from.
struct HeroDynamicDamageData {
    Logic::Damage Damage;
};

} // namespace Quarvel::Gameplay::Core::Logic
