// How consumables answer when they are asked to explode.
#include "simulation/abilities/ability_system_base.h"
#include "simulation/abilities/consumables.h"
#include "simulation/basics/entity_names.h"
#include "simulation/hazards/explosions.h"
#include "simulation/hazards/mine_data.h"
#include "simulation/shared/detection_trigger_data.h"

namespace Quarvel::Gameplay::Core::Logic {

// Holds the common end of consumables that explode, whether by request or by the backup system.
class ExplodableConsumableSystemBase : public AbilitySystemBase {
protected:
    // The explosion is an entity of its own, so it has to be told the position of the consumable.
    void Explode(Entity consumable, Entity explosion) {
        glm::vec3 position = PositionOf(consumable);
        if (!ExplosionUtils::TryActivate(Entities(), explosion, position)) {
            Log::Error("Failed to activate explosion of {0} ({1}) entity",
                       EntityUtils::GetDebugName(Entities(), consumable), consumable);
        }
        // Also after a failed activation, so that the consumable does not stay in play and try
        // again.
        TakeAway(consumable);
    }
};

// Answers the requests made by detectors, timers and other explosions. Consumables with
// ExplodableTriggerCustomLogicTag are left out.
class ExplodableConsumableTriggerSystem : public ExplodableConsumableSystemBase {
    void OnUpdate() override {
        for (auto [consumable, explosion, request, state] :
             Entities()
                 .Each<const ExplosionEntityData, const ExplodableTriggerRequest, const ConsumableDynamicData,
                       With<Buffer<ConsumableStateTrigger>, LocalTransform>,
                       Without<ExplodableTriggerCustomLogicTag>>()) {
            // Happens before the answer is known, so even a refused request ends the detection.
            TryChangeDetectorActiveState(consumable, false, false);
            // The source of a request matters only to mines. Any other consumable explodes at once
            // if it is Active, and ignores the request in every other state.
            bool explodes = Entities().Has<ExplodableMineImmutableData>(consumable)
                                ? TriggerMine(consumable, state.CurrentState, request.Source)
                                : state.CurrentState == EConsumableState::Active;
            if (explodes) Explode(consumable, explosion.Entity);
        }
    }

    /// A mine only starts its fuse, if it has one. True when it explodes now.
    bool TriggerMine(Entity mine, EConsumableState state, EExplodableTriggerRequestSource source) {
        // Once triggered, a mine listens only to its timer; a second detection or a blast nearby
        // does not shorten the wait.
        if (state == EConsumableState::ActiveAndTriggered)
            return source == EExplodableTriggerRequestSource::DelayedExplosionTimer;
        if (state != EConsumableState::Active) return false;
        ConsumableUtils::TrySetConsumableTrigger(Entities(), mine, EConsumableTrigger::Trigger);
        ConsumableUtils::TrySetConsumableState(Entities(), mine, EConsumableState::ActiveAndTriggered);
        // No timer is running, so the mine explodes now. Past this line the timer is known to
        // exist, which the Get below needs.
        if (!Entities().IsEnabled<ExplosionTimerDynamicData>(mine)) return true;
        auto& timer = Entities().Get<ExplosionTimerDynamicData>(mine);
        // Only a timer that was running for an autoexplosion is set to 0; any other keeps its
        // value. Either way the mine now waits for a request from DelayedExplosionTimer.
        if (timer.IsAutoexplosion) timer.Value = 0;
        return false;
    }
};
REGISTER_SYSTEM(ExplodableConsumableTriggerSystem);

/// Nothing would set off a mine any more that was triggered, but has neither a fuse nor a detector left.
class ExplodableConsumableBackupExplosionSystem : public ExplodableConsumableSystemBase {
    void OnUpdate() override {
        for (auto [mine, explosion, state, detector] :
             Entities()
                 .Each<const ExplosionEntityData, const ConsumableDynamicData, const DetectorEntityData,
                       With<ExplodableMineImmutableData, Buffer<ConsumableStateTrigger>, LocalTransform>>()) {
            // An enabled timer or detector is enough to leave the mine alone, and so is any state
            // but ActiveAndTriggered.
            if (state.CurrentState != EConsumableState::ActiveAndTriggered ||
                Entities().IsEnabled<ExplosionTimerDynamicData>(mine) || IsEntityEnabled(detector.Entity))
                continue;
            Explode(mine, explosion.Entity);
        }
    }
};
REGISTER_SYSTEM(ExplodableConsumableBackupExplosionSystem);

// Requests live until this system runs, so it belongs after those that answer them. Disabled
// consumables are included, since one that was taken out of play with its request still on it
// could explode on its return.
class ExplodableTriggerRequestCleanupSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        CommandBuffer& commands = CreateCommandBuffer();
        // The removal goes through the command buffer because the loop is walking over the very
        // entities that have the component.
        for (auto [consumable] : Entities().Each<With<ExplodableTriggerRequest>, IncludeDisabled>())
            commands.Remove<ExplodableTriggerRequest>(consumable);
    }
};
REGISTER_SYSTEM(ExplodableTriggerRequestCleanupSystem);

} // namespace Quarvel::Gameplay::Core::Logic
