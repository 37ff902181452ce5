// A pad on the ground that throws into the air whoever steps on it.
#pragma once

#include "engine/physics/collision_filter.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// On the ability. Metres and seconds.
struct JumpPadAbilityData {
    float Distance = 0; ///< ahead of the hero, if there is ground
    float MaximumDeployDistance = 0;
    float IterativeDistanceIncrement = 0;
    glm::vec3 JumpForce{0}; ///< y: the speed up; z: the speed on along the jumper's way
    float UngroundTime = 0;
    CollisionFilter GroundFilter;
    float DeploymentTime = 0;
    float Lifetime = 0;
    float JumpControlsLossDuration = 0;
    float JumpPadColliderRadius = 0;
};
struct JumpPadAbilityDynamicData {
    float RemainDeploymentTime = 0;
    float RemainLifetime = 0;
};

} // namespace Quarvel::Gameplay::Core::Logic
