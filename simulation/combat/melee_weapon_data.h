// A weapon that hits whoever stands before the hero, all at once. What it shares with other weapons is in
// weapon_data.h.
#pragma once

#include "simulation/framework/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

struct MeleeWeaponDynamicData {
    float HitTimer = 0; ///< seconds until the swing lands; 0 without one
};

enum class EMeleeState { None, TargetNearby, Swing };

// Elements of buffers, for the players.

struct MeleeStateData {
    EMeleeState State = EMeleeState::None;
};
struct MeleeHitBufferOutput {
    glm::vec3 HitPosition{0};
};

} // namespace Quarvel::Gameplay::Core::Logic
