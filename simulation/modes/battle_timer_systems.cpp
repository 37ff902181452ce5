#include "simulation/framework/quarvel_system_base.h"
#include "simulation/shared/battle_timer_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Starts the pause after which a decided match is over.
class FinishBattleSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [level, finish, timer] :
             Entities()
                 .Each<const FinishBattleData, BattleTimerData, Without<BattleFinishTimeoutDynamicData>>()) {
            timer.WinnerTeam = finish.WinnerTeam;
            auto* timeout = Entities().Find<BattleFinishTimeoutImmutableData>(level);
            CreateCommandBuffer().Add(level, BattleFinishTimeoutDynamicData{timeout ? timeout->Value : 0});
        }
    }
};
REGISTER_SYSTEM(FinishBattleSystem);

/// The match is over when its time or the pause after its decision has run out.
class BattleTimerSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [level, timer] : Entities().Each<BattleTimerData>()) {
            if (timer.TimeRemain < 0) timer.Progress = false;
            timer.TimeRemain -= DeltaTime();
        }
        for (auto [level, timer, timeout] :
             Entities().Each<BattleTimerData, BattleFinishTimeoutDynamicData>()) {
            timeout.Value -= DeltaTime();
            if (timeout.Value <= 0) timer.Progress = false;
        }
    }
};
REGISTER_SYSTEM(BattleTimerSystem);

} // namespace Quarvel::Gameplay::Core::Logic
