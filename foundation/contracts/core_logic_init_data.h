// The values that a simulation starts with.
#pragma once

namespace Quarvel {

struct CoreLogicInitData {
    float FixedTime = 0;    // seconds of one simulation step
    float MaxDeltaTime = 0; // the most seconds of one frame that the simulation makes up for
    bool IsEnableCheats = false;
};

} // namespace Quarvel
