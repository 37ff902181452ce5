// Mines wait for somebody to come near. One kind sticks to what it hits, the other is sown in a field.
#pragma once

#include "simulation/abilities/launch_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Metres and seconds.
struct ExplodableMineImmutableData {
    float DetectionRadius = 0;
    float PostStickActivationTime = 0;
};

// On the ability

/// Until the first step has told its mines.
struct ExplodableMineAbilityInitializationData {
    float DetectionRadius = 0;
    float PostStickActivationTime = 0;
    FIELDS(ExplodableMineAbilityInitializationData, DetectionRadius, PostStickActivationTime);
};
struct MineFieldAbilityData {
    MissileLaunchImmutableData OriginlLaunchData; ///< as authored
    float MissileActivationDelay = 0;             ///< seconds
};

} // namespace Quarvel::Gameplay::Core::Logic
