#include "engine/ecs/transform.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/shared/match_entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Tears down what a match leaves in shared places.
class MasterBattleSystem : public QuarvelSystemBase {
    void OnUpdate() override {}

    void CleanupInternal() override {
        for (auto [entity] : Entities().Each<With<Parent>, IncludeDisabled>())
            Entities().Remove<Parent>(entity);
        NetworkDataUtils::WipeCache(Entities());
    }
};
REGISTER_SYSTEM(MasterBattleSystem);

} // namespace Quarvel::Gameplay::Core::Logic
