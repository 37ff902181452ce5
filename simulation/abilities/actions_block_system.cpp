/*
 * Keeps the ActionsBlockData of heroes up to date in three passes: timers run down, abilities used
 * in this step set new blocks, and the body state sets a flag of its own. CanAbilityBeUsed
 * consults the same data through ActionUtils::IsAbilityUsageBlocked.
 */
#include "simulation/basics/ownership.h"
#include "simulation/combat/actions_block.h"
#include "simulation/combat/body_state.h"
#include "simulation/framework/quarvel_system_base.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Keeps a hero from other things for as long as its abilities ask for.
class ActionsBlockSystem : public QuarvelSystemBase {
    // Time runs first, so that what is blocked in this step stays so for its full time.
    void OnUpdate() override {
        ProcessBlockTimer();
        ProcessAbilityUsage();
        ProcessCharacterState();
    }

    void ProcessBlockTimer() {
        for (auto [hero, block] : Entities().Each<ActionsBlockData>()) {
            if (!block.BlockerAbility) continue;
            float left = 0;
            for (float* timer : {&block.BlockerAbilityBlockTimer, &block.OtherAbilitiesBlockTimer,
                                 &block.ActionsBlockTimer}) {
                *timer = Math::Max(*timer - DeltaTime(), 0);
                // No timer is below 0 here, so the sum is 0 only when all three have run out. With
                // 0.01, 0.5 and 0 left and a step of 0.02, they become 0, 0.48 and 0, and the
                // block stays.
                left += *timer;
            }
            if (left == 0) ActionUtils::UnblockActionsUsageForced(block);
        }
    }

    void ProcessAbilityUsage() {
        for (auto [ability, request, data, owner] :
             Entities()
                 .Each<const AbilityUseRequest, const AbilityImmutableData, const OwnerCharacterImmutableData,
                       With<AbilityUsageRestrictionData>>()) {
            const AbilityActionsBlockSettings& settings = data.AbilityActionsBlockSettings;
            if (request.Phase == EAbilityUsagePhase::None || !settings.IsEnabled) continue;
            // Any phase other than None and Start takes the deactivation settings, so an ability
            // can block one way when it begins and another when it ends.
            const AbilityBlockSettings& wanted = request.Phase == EAbilityUsagePhase::Start
                                                     ? settings.ActivationSettings
                                                     : settings.DeactivationSettings;
            if (!ActionUtils::CanBlock(wanted)) continue;
            ActionUtils::BlockActionsUsage(Entities().Get<ActionsBlockData>(owner.Entity), ability, wanted);
        }
    }

    // The flag is worked out anew in each step and needs no timer: it goes once the body is back
    // to Default.
    void ProcessCharacterState() {
        for (auto [hero, state, block] : Entities().Each<const BodyStateData, ActionsBlockData>())
            block.IsBlockedByRagdollState = state.CurrentState != EBodyState::Default;
    }
};
REGISTER_SYSTEM(ActionsBlockSystem);

} // namespace Quarvel::Gameplay::Core::Logic
