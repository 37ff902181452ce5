// Buffs that an ability gives to heroes: what they are, and whom to give them to or take them from.
#pragma once

#include "engine/core/fields.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

// On the ability

struct BuffImmutableData {
    float Value = 0;    ///< a share of the hero's own: 0.2 adds a fifth
    float Duration = 0; ///< seconds
    FIELDS(BuffImmutableData, Value, Duration);
};
struct HeroSpeedBuffImmutableData : BuffImmutableData {};
struct HeroAimSpeedBuffImmutableData : BuffImmutableData {};
struct AttackRangeBuffImmutableData : BuffImmutableData {};
/// Lasts until it is taken away.
struct RegenSpeedBuffImmutableData : BuffImmutableData {};

/// Elements of buffers: heroes who get the ability's buffs in this step, and who lose them.
struct AbilityBuffTargetData {
    Entity TargetEntity;
};
struct AbilityBuffTargetDisposeData {
    Entity TargetEntity;
};

} // namespace Quarvel::Gameplay::Core::Logic
