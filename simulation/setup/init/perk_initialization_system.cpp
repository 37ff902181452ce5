#include "simulation/framework/quarvel_system_base.h"
#include "simulation/setup/perks.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Changes heroes and abilities by the perks that they came with.
class PerkInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        for (auto [entity, data] : Entities().Each<const PerkInitData, IncludeDisabled>()) {
            PerkUtils::ApplyPerksToEntity(Entities(), entity, {data.Perks.begin(), data.Perks.size()});
            Entities().Remove<PerkInitData>(entity);
        }
    }
};
REGISTER_SYSTEM(PerkInitializationSystem);

} // namespace Quarvel::Gameplay::Core::Logic
