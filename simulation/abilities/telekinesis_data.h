// Lifts an object before the hero, carries it and throws it.
#pragma once

#include "engine/physics/body.h"
#include "engine/physics/collider.h"
#include "simulation/basics/gameplay_tags.h"
#include "simulation/basics/sampled_animation_curve.h"
#include "simulation/combat/aim_data.h"
#include "simulation/physics/sticky.h"
#include "simulation/shared/hero_data.h"

namespace Quarvel::Gameplay::Core::Logic {

// Metres and seconds; curves go by the mass of the object unless they say otherwise.

struct TelekinesisCaptureData {
    float MinDesiredDistance = 0;
    float MaxDesiredDistance = 0;
    bool TryChangeGrabbedOwnership = false; ///< the object changes sides
    FIELDS(TelekinesisCaptureData, MinDesiredDistance, MaxDesiredDistance, TryChangeGrabbedOwnership);
};
struct TelekinesisCarryData {
    float VerticalOffset = 0;
    SampledAnimationCurve SlowingFactorMassCurve;
    float GrabForce = 0;
    SampledAnimationCurve GrabForceMassMultCurve;
    float PullingVelocityLimit = 0;
    SampledAnimationCurve AngularVelocityMultCurve; ///< by the share of a half turn that is left
    float DisruptionDistance = 0;                   ///< 0: the object is never lost
};
struct TelekinesisThrowData {
    float ThrowVelocity = 0;
    float MaxAcceleration = 0;
    FIELDS(TelekinesisThrowData, ThrowVelocity, MaxAcceleration);
};

struct TelekinesisImmutableData {
    TargetingRulesData TargetingRules;
    AimConeParameters GrabConeParameters;
    CollisionFilter GrabCollisionFilter;
    CollisionFilter GrabVisibilityFilter;
    SortingMethod GrabTargetsSortingMethod = SortingMethod::None;
    TelekinesisCaptureData CaptureData;
    TelekinesisCarryData CarryData;
    TelekinesisThrowData ThrowData;
};

struct TelekinesisDynamicData {
    Entity TargetEntity; ///< what is held, or would be
    glm::vec3 GrabWorldPoint{0};
    float GrabStartDistance = 0;
    glm::quat GrabStarRotation{1, 0, 0, 0};
    glm::quat GrabStartOwnerRotation{1, 0, 0, 0};
};

/// On an object that is held.
struct ControlledByTelekinesisTag {
    Entity Hero;
};

namespace TelekinesisUtils {

/// What can be taken hold of, heroes apart.
inline auto LooseObjects(EntityManager& entities) {
    return entities.Each<With<PhysicsVelocity, PhysicsMass, PhysicsCollider>,
                         Without<TelekinesisIgnoreTag, StickyData, HeroImmutableData>>();
}

/// What a hero carries is never in his own way.
inline bool IsHeldBy(const EntityManager& entities, Entity object, Entity hero) {
    auto* held = entities.Find<ControlledByTelekinesisTag>(object);
    return held && held->Hero == hero;
}

} // namespace TelekinesisUtils

} // namespace Quarvel::Gameplay::Core::Logic
