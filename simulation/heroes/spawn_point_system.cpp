#include "simulation/combat/respawn_data.h"
#include "simulation/framework/quarvel_system_base.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Spawn points that were used become ready again.
class SpawnPointSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [point, data] : Entities().Each<SpawnPointData>()) {
            if (data.ReadyTimer > 0) data.ReadyTimer -= DeltaTime();
        }
    }
};
REGISTER_SYSTEM(SpawnPointSystem);

} // namespace Quarvel::Gameplay::Core::Logic
