// Consumables that a hero puts down before him, where they unfold and stand for a while.
#pragma once

#include "engine/core/fields.h"
#include "engine/physics/collision_filter.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Distances in metres, times in seconds.
struct ConsumablePlacementAbilityData {
    float Distance = 0;                   ///< ahead of the hero, if there is ground
    float MaximumDeployDistance = 0;      ///< from the hero to ground that isn't below him
    float IterativeDistanceIncrement = 0; ///< nearer with each attempt
    CollisionFilter GroundFilter;
    bool UseSurfaceNormal = false; ///< it stands upright on the ground, not in the world
    float DeploymentTime = 0;
    float Lifetime = 0;
    FIELDS(ConsumablePlacementAbilityData, Distance, MaximumDeployDistance, IterativeDistanceIncrement,
           UseSurfaceNormal, DeploymentTime, Lifetime);
};

/// On a consumable while it stands. Times in seconds.
struct ConsumablePlacementDynamicData {
    bool JustPlaced = false;
    float TotalDeployTime = 0;
    float TotalLifeTime = 0;
    float RemainDeployTime = 0;
    float RemainLifetime = 0; ///< runs once it is unfolded
};

/// How far a placed consumable is, from 0 to 1.
namespace ConsumablePlacementDataUtils {

inline float GetProgress(float total, float remaining) {
    return total > 0 ? Math::Clamp01(1 - remaining / total) : 1;
}
inline float GetLifetimeRatio(const ConsumablePlacementDynamicData& placement) {
    return GetProgress(placement.TotalLifeTime, placement.RemainLifetime);
}
inline float GetDeploymentRatio(const ConsumablePlacementDynamicData& placement) {
    return GetProgress(placement.TotalDeployTime, placement.RemainDeployTime);
}

} // namespace ConsumablePlacementDataUtils

} // namespace Quarvel::Gameplay::Core::Logic
