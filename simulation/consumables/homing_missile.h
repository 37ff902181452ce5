// Missiles that fly after their target.
#pragma once

#include <optional>

#include "engine/physics/collision_filter.h"
#include "simulation/basics/entities.h"
#include "simulation/basics/sampled_animation_curve.h"

namespace Quarvel::Gameplay::Core::Logic {

/// On a missile. Metres and seconds.
struct HomingMissileImmutableData {
    struct HeightAdd {
        float Scale = 0;
        float MaxDistance = 0;
        SampledAnimationCurve Curve;
    };
    struct AccelerationDegradation {
        float MaxDegradationMult = 0;
        float Time = 0;
    };

    float AccelerationXZ = 0;
    float AccelerationY = 0;
    float MovementSpeed = 0;
    float RotationSpeed = 0; ///< degrees a second
    bool CanRetarget = false;
    float NewTargetSeekRadius = 0;
    CollisionFilter TargetsCollisionFilter;
    HeightAdd HeightAddParams;
    AccelerationDegradation AccelerationDegradationParams;
};

struct HomingMissileTargetData {
    bool HasTarget = false;
    Entity TargetEntity;
    std::optional<glm::vec3> LastTargetPosition; ///< none until it has had a target
};
struct HomingMissileActiveTimerData {
    float Timer = 0; ///< seconds of homing since the launch
};

// On the ability

struct HomingMissilesAbilityData {
    float AbilityActivationRadius = 0; ///< how near a target must be
    float MissileActivationDelay = 0;  ///< seconds in which a missile flies straight on
};

namespace HomingMissileUtils {

/// The target may be the null entity: the missile then flies on as it was thrown until it finds one.
void SetTarget(const EntityManager& entities, HomingMissileTargetData& missile, Entity target);
void SetTarget(HomingMissileTargetData& missile, Entity target, const glm::vec3& position);
/// Where the last one was stays known.
void ResetTarget(HomingMissileTargetData& missile);

} // namespace HomingMissileUtils

} // namespace Quarvel::Gameplay::Core::Logic
