// How an ability launches its consumables: one slot for each, thrown ahead or at a target.
#pragma once

#include "engine/core/fields.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

struct MissileLaunchParams {
    glm::vec3 Offset{0};          ///< from the hero, in metres
    glm::vec3 LinearVelocity{0};  ///< in the hero's frame; for a smart launch, angles in degrees that turn it
    glm::vec3 AngularVelocity{0}; ///< radians a second
    float Delay = 0;              ///< seconds, where slots are launched one after the other
    bool IgnoreOwnerRotation = false;
    FIELDS(MissileLaunchParams, Offset, LinearVelocity, AngularVelocity, Delay, IgnoreOwnerRotation);
};
struct MissileLaunchImmutableData {
    FixedList<MissileLaunchParams, 11> LaunchParams;
};

/// A smart launch looks for the angle at which a throw reaches its target. Angles in degrees above the
/// horizon.
struct MissileSmartLaunchData {
    float DesiredVelocity = 0;
    bool UseOnlyZForDesiredVelocity = false;
    float MinAngle = 0;
    float MaxAngle = 0;
    float AngleStep = 0;
    float DefaultTargetDistance = 0; ///< metres ahead, without a target
    bool DefaultThrowFromStartPoint = false;
    bool InheritOwnerVelocity = false;
    FIELDS(MissileSmartLaunchData, DesiredVelocity, UseOnlyZForDesiredVelocity, MinAngle, MaxAngle, AngleStep,
           DefaultTargetDistance, DefaultThrowFromStartPoint, InheritOwnerVelocity);

    std::string ToString() const;
};
/// How much of the hero's own velocity other launches add.
struct ConsumableOwnerLaunchForceModifierData {
    float OwnerForwardVelocityMultiplier = 0;
    float OwnerBackwardVelocityMultiplier = 0;
};

struct MissileAimTargetData {
    Entity Target;
};

/// Until the next step has launched them.
struct MissileLaunchRequest {
    struct Entry {
        Entity LaunchEntity;
        MissileLaunchParams LaunchParams;
    };
    bool TryActivateDetectionTriggers = false;
    FixedList<Entry, 11> LaunchData; ///< as many as there can be slots
};

/// While an ability launches its slots one after the other; the next one comes first.
struct MissileDelayedLaunchData {
    struct MissileDelayedLaunchInfo {
        int LaunchIndex = 0;   ///< the slot
        double LaunchTime = 0; ///< seconds of the world
    };
    FixedList<MissileDelayedLaunchInfo, 11> LaunchQueue;
};
/// Whom all of them are meant for, where the ability picks somebody.
struct TargetLockData {
    Entity Target;
};

} // namespace Quarvel::Gameplay::Core::Logic
