// A loose thing of a level that comes back when it was knocked away.
#pragma once

#include "engine/core/fields.h"
#include "engine/ecs/transform.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

struct StrayObjectData {
    float Timeout = 0; ///< seconds that it may lie elsewhere
    float LostTime = 0;
    LocalTransform Place; ///< where it belongs: where it is when the match starts
    FIELDS(StrayObjectData, Timeout);
};

} // namespace Quarvel::Gameplay::Core::Logic
