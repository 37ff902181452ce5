// A wall that a hero puts up. It is three entities: the wall itself, what stands in the way, and what pushes
// bodies off its place while it grows.
#pragma once

#include "engine/core/fields.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// On the ability.
struct WallAbilityImmutableData {
    float Hp = 0;
    float HpPerLevel = 0;
};

struct WallDeployData {
    glm::vec3 Size{0}; ///< metres
    FIELDS(WallDeployData, Size);
};
struct WallConsumableImmutableData {
    Entity ColliderEntity;
    Entity PushColliderEntity;
    WallDeployData WallData;
};
/// Until the first step: what both colliders are copied from.
struct WallConsumableInitData {
    Entity ColliderEntity;
};
/// On the collider.
struct WallColliderTag {};

} // namespace Quarvel::Gameplay::Core::Logic
