// What an ability that aims knows: where it reaches, whom it may aim at and who is there.
#pragma once

#include "engine/physics/collision_filter.h"
#include "simulation/basics/aim_cone.h"
#include "simulation/basics/teams.h"
#include "simulation/combat/buffable_value.h"

namespace Quarvel::Gameplay::Core::Logic {

enum class SortingMethod { None, SortByDistance, SortByAngle };
ENUM_NAMES(SortingMethod, None, SortByDistance, SortByAngle);

struct AttackRangeData {
    BuffableValue Value;
};
struct AimConeData {
    AttackRangeData AimDistanceBuff; ///< how far the ability reaches, from the height of the cone
    AimConeParameters AimParameters;
    CollisionFilter RaycastCollisionFilter; ///< what hides a target
    TargetingRulesData TargetingRules;
    SortingMethod TargetsSortingMethod = SortingMethod::None;
};

/// An element of a buffer: somebody in the cone.
struct TargetWithDistance {
    Entity Target;
    float Distance = 0;
    float Angle = 0; ///< degrees to the side of where the hero faces, 0 to 180
};

/// On a weapon.
struct AimLogicData {
    static constexpr std::size_t MaxTargets = 15;
    Entity AttackerCharacter;
    FixedList<Entity, MaxTargets> Targets; ///< the best first
    CollisionFilter TargetCheckCollisionFilter;
};

/// Shots go anywhere in this cone.
struct ScatterConeData {
    AimConeParameters Parameters;
};

} // namespace Quarvel::Gameplay::Core::Logic
