// The laser that burns its way over a level in waves, as a match modifier.
#pragma once

#include "engine/core/fields.h"
#include "engine/physics/collision_filter.h"
#include "simulation/framework/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

enum class LaserForceType { Down, AwayFormLaser };
ENUM_NAMES(LaserForceType, Down, AwayFormLaser);

/// Metres and seconds.
struct LaserStaticData {
    float Duration = 0; ///< of a wave
    float FirstSpawnTime = 0;
    float Cooldown = 0;
    float Speed = 0;
    float RaycastGroundRadius = 0;
    int BaseDamagePerSecond = 0;
    float BanRadiusAroundPlayers = 0; ///< a wave begins farther away from everybody
    float MaxRadiusAroundPlayers = 0; ///< and nearer to somebody
    LaserForceType ForceType = LaserForceType::Down;
    bool IsMassDepended = false; ///< it pushes with the force, else with the acceleration
    float Force = 0;
    float Acceleration = 0;
    CollisionFilter GroundFilter;
};

/// A first step without time left ends the wave and begins the calm before the first one.
struct LaserDynamicData {
    glm::vec2 StartPosition{0}; ///< x and z
    bool WasFirstWave = false;
    bool IsInWave = true;
    float RemainingTime = 0;
    glm::vec3 SurfaceNormal{0};
    float DamageRemainder = 0;
};

/// A part of the level where waves may begin.
struct LaserField {
    glm::vec2 Center{0}; ///< x and z
    glm::vec2 Size{0};
    float Angle = 0; ///< radians
    FIELDS(LaserField, Center, Size, Angle);
};
struct LaserData {
    FixedList<LaserField, 25> Fields;
};

} // namespace Quarvel::Gameplay::Core::Logic
