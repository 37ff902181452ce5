// Ties an animated entity of the match to its running controller.
#pragma once

#include <memory>

#include "foundation/characters/animation_controller.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Goes with its entity. Shared, since components can be copied.
struct QuarvelAnimationRuntimeStorage {
    std::shared_ptr<IAnimationRuntimeController> Controller; ///< never null
};

} // namespace Quarvel::Gameplay::Core::Logic
