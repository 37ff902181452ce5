// What a tutorial changes in the match around it.
#pragma once

#include "simulation/framework/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// A system that doesn't run in the tutorial.
struct TutorialDisableSystemData {
    FixedString128 SystemName;
    bool IsMatch = false; ///< nor after the player has completed it
};

} // namespace Quarvel::Gameplay::Core::Logic
