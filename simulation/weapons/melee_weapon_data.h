// A weapon that hits whoever stands before the hero, all at once. What it shares with other weapons is in
// weapon_data.h.
#pragma once

#include "foundation/contracts/match_states.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

struct MeleeWeaponDynamicData {
    float HitTimer = 0; ///< seconds until the swing lands; 0 without one
};

// Elements of buffers, for the players.

struct MeleeStateData {
    EMeleeState State = EMeleeState::None;
};
struct MeleeHitBufferOutput {
    glm::vec3 HitPosition{0};
};

} // namespace Quarvel::Gameplay::Core::Logic
