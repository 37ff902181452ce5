// Times of an ability or its consumables that run out; each component goes when its time is over.
#pragma once

namespace Quarvel::Gameplay::Core::Logic {

/// How long it still works, in seconds.
struct ActiveTimerData {
    float Timer = 0;
};
/// How long until it begins to.
struct DelayedActivationData {
    float Timer = 0;
};

} // namespace Quarvel::Gameplay::Core::Logic
