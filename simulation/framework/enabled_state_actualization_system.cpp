#include "simulation/framework/quarvel_system_base.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Entities whose own switch has changed follow it at the end of the step, with all that is linked to them.
class EnabledStateActualizationSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        CommandBuffer& commands = CreateCommandBuffer();
        for (auto [entity] : Entities().Each<With<EnabledStateTag>, AnyEnabledState>()) {
            if (!Entities().IsEnabled<EnabledStateTag>(entity)) commands.SetDisabled(entity, true);
        }
        for (auto [entity] : Entities().Each<With<EnabledStateTag, Disabled>>())
            commands.SetDisabled(entity, false);
    }
};
REGISTER_SYSTEM(EnabledStateActualizationSystem);

} // namespace Quarvel::Gameplay::Core::Logic
