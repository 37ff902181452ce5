// The laser that burns its way over a level in waves, as a match modifier.
#pragma once

#include "engine/core/fields.h"
#include "engine/physics/collision_filter.h"
#include "engine/random/random.h"
#include "simulation/basics/entities.h"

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
    bool HasNoPlace = false; ///< the next wave is due, but can't begin anywhere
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

    float GetArea() const { return Size.x * Size.y; }
    /// The field's own space has its middle at the origin.
    glm::vec2 WorldToLocal(const glm::vec2& point) const { return Rotate(point - Center, -Angle); }
    bool IsLocalIn(const glm::vec2& point) const {
        return std::abs(point.x) <= Size.x / 2 && std::abs(point.y) <= Size.y / 2;
    }
    bool IsWorldIn(const glm::vec2& point) const { return IsLocalIn(WorldToLocal(point)); }
    glm::vec2 GetLocalRandomIn() const {
        float x = Random::Range(-Size.x / 2, Size.x / 2);
        return {x, Random::Range(-Size.y / 2, Size.y / 2)};
    }
    glm::vec2 GetWorldRandomIn() const { return Center + Rotate(GetLocalRandomIn(), Angle); }

private:
    static glm::vec2 Rotate(const glm::vec2& v, float angle) {
        float cos = std::cos(angle), sin = std::sin(angle);
        return {v.x * cos - v.y * sin, v.x * sin + v.y * cos};
    }
};
struct LaserData {
    FixedList<LaserField, 25> Fields;
};

} // namespace Quarvel::Gameplay::Core::Logic
