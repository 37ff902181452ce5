#include "simulation/framework/quarvel_system_base.h"

namespace Quarvel::Gameplay::Core::Logic {

/// A jump is over when its step is.
class TeleportationTagCleanupSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [entity] : Entities().Each<With<TeleportationTag>, IncludeDisabled>())
            Entities().SetEnabled<TeleportationTag>(entity, false);
    }
};
REGISTER_SYSTEM(TeleportationTagCleanupSystem);

} // namespace Quarvel::Gameplay::Core::Logic
