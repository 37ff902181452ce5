/*
 * Destroys the singletons with the common modifier rules, the laser rules and the rules for
 * explosions on death when the system is cleaned up. During the match it does nothing.
 */
#include "simulation/combat/explosion_data.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/hazards/laser_data.h"
#include "simulation/shared/match_modifier_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// The rules of a match modifier go with the match.
class MatchModifierCleanupSystem : public QuarvelSystemBase {
    void OnUpdate() override {}
    void CleanupInternal() override {
        Entities().Destroy(Entities().SingletonEntity<CommonMatchModifiersData>());
        Entities().Destroy(Entities().SingletonEntity<LaserStaticData>());
        Entities().Destroy(Entities().SingletonEntity<ExplosionOnDeathStaticData>());
    }
};
REGISTER_SYSTEM(MatchModifierCleanupSystem);

} // namespace Quarvel::Gameplay::Core::Logic
