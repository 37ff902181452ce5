/*
 * Copies health from a master to each entity that follows it, once per update; an inactive link,
 * or a master without HpData, leaves the follower's health as it is.
 */
#include "simulation/combat/health.h"
#include "simulation/framework/quarvel_system_base.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Ragdolls show the health of their heroes.
class MasterHpSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [entity, master, hp] : Entities().Each<const MasterHpData, HpData>()) {
            auto* masterHp = Entities().Find<HpData>(master.MasterHpEntity);
            if (master.IsActive && masterHp) HpDataUtils::CopyHealth(*masterHp, hp);
        }
    }
};
REGISTER_SYSTEM(MasterHpSystem);

} // namespace Quarvel::Gameplay::Core::Logic
