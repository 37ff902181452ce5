/*
 * Counts down the fuses that run by the length of the step and asks their consumables to explode
 * when no time is left. An automatic fuse with a delay expires twice, and each expiry makes a
 * request. Requests go through a command buffer, so the loop adds no component to what it is
 * iterating over.
 */
#include "simulation/abilities/ability_timers.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/hazards/explosions.h"
#include "simulation/shared/consumable_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Runs the fuses of consumables. One that explodes by itself may have a delay to follow.
class ExplosionTimerSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        using enum EExplodableTriggerRequestSource;
        for (auto [entity, timer, state] :
             Entities()
                 .Each<ExplosionTimerDynamicData, const ConsumableDynamicData, With<ExplosionEntityData>,
                       Without<DelayedActivationData>>()) {
            if (state.CurrentState == EConsumableState::WaitingForActivation) continue;
            timer.Value -= DeltaTime();
            if (timer.Value > 0) continue;
            auto* delay = Entities().Find<ExplosionDelayImmutableData>(entity);
            bool isDelayed = timer.IsAutoexplosion && delay;
            // Clearing the flag lets the delay run just once: with a delay of 0.5 the timer
            // restarts at 0.5, and its next expiry switches it off and makes a mandatory request.
            if (isDelayed)
                timer = {false, delay->Time};
            else
                Entities().SetEnabled<ExplosionTimerDynamicData>(entity, false);
            ExplosionUtils::RequestConsumableExplosion(Entities(), CreateCommandBuffer(), entity,
                                                       isDelayed ? AutoExplosionTimer : DelayedExplosionTimer,
                                                       !isDelayed);
        }
    }
};
REGISTER_SYSTEM(ExplosionTimerSystem);

} // namespace Quarvel::Gameplay::Core::Logic
