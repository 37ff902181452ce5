/*
 * Adds the length of the step to the Time of each living hero. AddHeroes later turns these seconds
 * into shares of the player's total, so they stop once the timer's entity has FinishBattleData.
 */
#include "simulation/combat/health.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/shared/battle_timer_data.h"
#include "simulation/shared/hero_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Counts how long each hero lives, until the match is decided.
class HeroLifetimeLogSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        if (Entities().Has<FinishBattleData>(Entities().SingletonEntity<BattleTimerData>())) return;
        for (auto [hero, hp, stats] : Entities().Each<const HpData, HeroBattleStatsData>()) {
            if (HpDataUtils::IsAlive(hp)) stats.Time += DeltaTime();
        }
    }
};
REGISTER_SYSTEM(HeroLifetimeLogSystem);

} // namespace Quarvel::Gameplay::Core::Logic
