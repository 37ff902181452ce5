// What a tutorial changes in the match around it.
#pragma once

#include "simulation/framework/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// A system that doesn't run in the tutorial.
struct TutorialDisableSystemData {
    FixedString128 SystemName;
    bool IsMatch = false; ///< nor after the player has completed it
};

enum class TutorialFrameState { None, Prepare, Wait, Complete, Error };

/// On the player whom the tutorial is for.
struct TutorialPlayerData {
    bool Completed = false; ///< he has seen all of it
    TutorialFrameState Condition = TutorialFrameState::None;
    int CurrentStep = 0; ///< its place among the steps
    FixedList<Entity, 511> Steps;
};

} // namespace Quarvel::Gameplay::Core::Logic
