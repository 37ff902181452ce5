// The wind that blows over a level in waves, as a match modifier.
#pragma once

#include "engine/core/fields.h"
#include "engine/random/random.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

struct WindModifierStaticData {
    struct FloatRange {
        float Min = 0;
        float Max = 0;
        FIELDS(FloatRange, Min, Max);

        float GetRandomValue() const { return Random::Range(Min, Max); }
    };

    int LinkId = 0;          ///< the wind's object in the level
    float FirstWaveTime = 0; ///< all times in seconds
    FloatRange Duration;     ///< of a wave
    FloatRange Timeout;      ///< between waves
    FloatRange Force;
    int AnglesCount = 0;
    float MaxSpeed = 0; ///< faster bodies aren't pushed
    float FadeInTime = 0;
    float FadeOutTime = 0;
    float UngroundedCharactersMultiplier = 0;
    float UngroundedRagdollsMultiplier = 0;
    FIELDS(WindModifierStaticData, LinkId, FirstWaveTime, Duration, Timeout, Force, AnglesCount, MaxSpeed,
           FadeInTime, FadeOutTime, UngroundedCharactersMultiplier, UngroundedRagdollsMultiplier);
};

/// A first step without time left ends the wave and begins the calm before the first one.
struct WindModifierDynamicData {
    bool WasFirstWave = false;
    bool IsInWave = true;
    float RemainingTime = 0;
    float TimeFromStart = 0;     ///< of the wave, or of the calm
    glm::vec3 Force{0};          ///< at its full strength
    FixedList<float, 15> Angles; ///< in radians, in the order of their use
    int CurrentForceIndex = 0;
};

} // namespace Quarvel::Gameplay::Core::Logic
