// What lies in a level to be picked up. It comes back after a while.
#pragma once

#include "engine/core/fields.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// With DurationData, which runs until the next one is there.
struct CapsuleContainerData {
    float Timeout = 0; ///< seconds
};

enum class HealType { Percent, HpValue };
ENUM_NAMES(HealType, Percent, HpValue);

struct MedKitData {
    HealType Type = HealType::Percent;
    float HealPercent = 0; ///< the share of MaxHp
    int HealHpValue = 0;
};

/// It charges an ultimate ability.
struct UltimateChargeData {};

} // namespace Quarvel::Gameplay::Core::Logic
