/*
 * Counts the remaining durations down by the step's time.
 */
#include "simulation/framework/quarvel_system_base.h"

namespace Quarvel::Gameplay::Core::Logic {

class DurationSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [entity, duration] : Entities().Each<DurationData>()) {
            if (duration.RemainingDuration <= 0) continue;
            // Stops at exactly zero: 0.01 left in a step of 0.02 gives 0, not -0.01.
            duration.RemainingDuration = Math::Max(duration.RemainingDuration - DeltaTime(), 0);
        }
    }
};
REGISTER_SYSTEM(DurationSystem);

} // namespace Quarvel::Gameplay::Core::Logic
