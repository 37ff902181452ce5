// What sets off an explosion: a timer, an impact, a push.
#pragma once

#include "engine/core/fields.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// On a consumable; switched on while it runs.
struct ExplosionTimerDynamicData {
    static constexpr bool Enableable = true;
    bool IsAutoexplosion = false; ///< else the delay of an explosion that was set off
    float Value = 0;              ///< seconds left
};

struct ExplodeOnImpact {};

/// An explosive barrel is its own explosion. It is armed once it has stood still for a while; then a push
/// sets it off.
struct ExplosionBarrelImmutableData {
    float Delay = 0;             ///< seconds from the push to the explosion
    float VelocityThreshold = 0; ///< metres per second
    float ResetTime = 0;         ///< seconds at rest
    float InitialResetTime = 0;  ///< the same before the first time
    FIELDS(ExplosionBarrelImmutableData, Delay, VelocityThreshold, ResetTime, InitialResetTime);
};
/// Times in seconds of the match.
struct ExplosionBarrelDynamicData {
    bool NeedToExplode = false;
    double ExplosionTime = 0;
    double ResetTime = 0;
    bool CanExplode = false;
};

} // namespace Quarvel::Gameplay::Core::Logic
