// A detector is a trigger that notices which bodies are inside it, for a consumable or for a place of the
// level.
#pragma once

#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

// On the detector, which also has TargetingRulesData

struct DetectionTriggerData {
    float DetectionRadius = 0; ///< metres
};
/// An element of a buffer: a body that was detected in this step, each once.
struct DetectionTriggerStimulus {
    Engine::Entity Entity;
};
/// Switched on while there are any.
struct DetectionTriggerActivationRequest {
    static constexpr bool Enableable = true;
};
/// It sets off the explosion of its master.
struct ExplosionTriggerTag {};

/// On a consumable.
struct DetectorEntityData {
    Engine::Entity Entity;
};
/// On a body or a detector that takes no part in this.
struct IgnoreTriggerEvents {};

} // namespace Quarvel::Gameplay::Core::Logic
