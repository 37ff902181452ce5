// Changes of a body's velocity that wait in its buffer until the end of the step. A body that stands for
// others, as a hero for its ragdoll, hands them on.
#pragma once

#include "engine/core/fields.h"
#include "foundation/contracts/match_result_log.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

enum class VelocityChangeType {
    AddVelocity,
    AddLinearVelocity,
    ClosestPoint,
    AddExplosionForce,
    AddLinearImpulse,
    AddImpulse,
    AddForce,
    AddLinearForce,
    SetLinear,
    SetAngular,
    AddLinearAcceleration,
    SetVelocity
};

/// An element of a buffer. The type says which of the values count.
struct VelocityChangeData {
    float Force = 0;
    glm::vec3 Point{0}; ///< in the world
    glm::vec3 Linear{0};
    glm::vec3 Angular{0};
    VelocityChangeType ChangeType = VelocityChangeType::AddVelocity;
    Quarvel::ImpactSource ImpactSource = Quarvel::ImpactSource::None;
};

/// How fast the body was after the physics of the last step, before it hit anything in this one. Metres per
/// second.
struct InitialVelocity {
    glm::vec3 Value{0};
};
/// A body that never gets faster: metres and radians per second.
struct VelocityLimitData {
    float Linear = 0;
    float Angular = 0;
    FIELDS(VelocityLimitData, Linear, Angular);
};

/// An element of a buffer: a body that follows this one.
struct VelocityDependentEntity {
    Engine::Entity Entity;
};

namespace VelocityChangeUtils {

/// Bodies without the buffer hand nothing on:
///     AddTransfer(entities, hero, {.Linear = push, .ChangeType = VelocityChangeType::AddLinearImpulse});
inline void AddTransfer(EntityManager& entities, Entity source, const VelocityChangeData& change) {
    if (auto* changes = entities.Find<Buffer<VelocityChangeData>>(source)) changes->push_back(change);
}

} // namespace VelocityChangeUtils

} // namespace Quarvel::Gameplay::Core::Logic
