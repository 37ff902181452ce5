// The hero rolls through the level as a ball.
#pragma once

#include "engine/core/fields.h"
#include "engine/physics/collision_filter.h"
#include "simulation/basics/controls.h"

namespace Quarvel::Gameplay::Core::Logic {

struct TurnToBallAbilityImmutableData {
    float Mass = 0;
    float BallBaseHpMultiplier = 0; ///< of the hero's health; 0: the ball keeps its own
    float MaxSpeed = 0;
    float SpeedGain = 0;
    float DragXZ = 0;
    float DownForce = 0;
    float Duration = 0; ///< seconds
    float KnockdownDuration = 0;
    float CollisionDamageMult = 0;
    FIELDS(TurnToBallAbilityImmutableData, Mass, BallBaseHpMultiplier, MaxSpeed, SpeedGain, DragXZ, DownForce,
           Duration, KnockdownDuration, CollisionDamageMult);
};
struct TurnToBallAbilityDynamicData {
    Entity BallEntity;                   ///< null while the hero has his body
    CollisionFilter HeroCollisionFilter; ///< his own, which he gets back
    InputCommandData Input;
    bool IsGrounded = false;
};

// On a ball

struct BallConsumableImmutableData {
    float TotalDeployTime = 0;
    float StartRadius = 0;
    float FinalRadius = 0;
    FIELDS(BallConsumableImmutableData, TotalDeployTime, StartRadius, FinalRadius);
};
struct BallConsumableDynamicData {
    float LifeTime = 0;
};

} // namespace Quarvel::Gameplay::Core::Logic
