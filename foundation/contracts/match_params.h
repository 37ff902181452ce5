// The figures that the lobby shows of a hero and its abilities. Their authoring components know them.
#pragma once

#include <utility>

#include "engine/core/fields.h"
#include "foundation/contracts/perk_modifier_type.h"

namespace Quarvel {

enum class MatchParamType { Hp, Damage, AdditionalDamage, DamagePerSecond, Heal, Archetype, Difficulty };
ENUM_NAMES(MatchParamType, Hp, Damage, AdditionalDamage, DamagePerSecond, Heal, Archetype, Difficulty);

class IMatchHeroParamProvider {
public:
    virtual ~IMatchHeroParamProvider() = default;
    /// A perk may scale the value that the hero starts from.
    virtual float GetValue(MatchParamType type, int level, float scale = 1) const = 0;
    /// The share of its damage that each level adds.
    virtual float BaseDamagePerLevel() const = 0;
    /// By how much the perks in use multiply a stat of the hero, or of the ability that asks.
    virtual float PerkFactor(PerkModifierType) const { return 1; }
};

class IMatchAbilityParamProvider {
public:
    virtual ~IMatchAbilityParamProvider() = default;
    virtual MatchParamType Type() const = 0;
    /// The least and the most that the hero can do with the ability.
    virtual std::pair<float, float> GetValue(const IMatchHeroParamProvider& hero, int level) const = 0;
};

} // namespace Quarvel
