/*
 * Brings the state of abilities forward by one step and then writes the summary for the players.
 * Charges refill before uses are taken off, and an ultimate's progress grows before a use resets
 * it, so nothing gained in the step of use survives. The cooldown pass looks at the progress after
 * that reset, and the summary comes last because it reads the results of all the others. Init must
 * have supplied the handler before the first update.
 */
#include "foundation/contracts/logic_handler.h"
#include "simulation/basics/ownership.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/shared/ability_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Lets charges, ultimate abilities and cooldowns of the abilities in play go on, and sums up for the players
/// how each of them stands. The passes need this order.
class AbilityUpdateStateSystem : public QuarvelSystemBase, public ITeleportHandlerSystem {
public:
    // The handler isn't owned, so it must stay valid for as long as the system is updated.
    void Init(ILogicTeleport* handler) override { _handler = handler; }

private:
    void OnUpdate() override {
        // Runs before the uses are taken off, so that a timer started by a use doesn't lose a step
        // at once.
        TickStackCooldown();
        CheckStackDecrement();
        TickChargeProgress();
        ResetChargeProgressAfterUse();
        CooldownProgress();
        SyncStateProgress(_handler->CurrentTime());
    }

    void TickStackCooldown() {
        for (auto [ability, stacks, settings] :
             Entities().Each<StackDynamicData, const StackImmutableData, With<ActiveAbilityData>>()) {
            if (stacks.CurrentStackCount >= settings.StackCount) continue;
            stacks.CurrentStackCooldownTimer -= DeltaTime();
            if (stacks.CurrentStackCooldownTimer > 0) continue;
            // With 1 of 3 charges, 0.01 s left and a step of 0.05 s, the count becomes 2 and the
            // timer starts again from the whole StackCooldown. At the full count the timer stays
            // at or below 0, so the next use starts a whole one.
            stacks.CurrentStackCount++;
            CheckForResetStackCooldown(stacks, settings);
        }
    }

    void CheckStackDecrement() {
        for (auto [ability, stacks, settings, request] :
             Entities()
                 .Each<StackDynamicData, const StackImmutableData, const AbilityUseRequest,
                       With<ActiveAbilityData>>()) {
            if (request.Phase != EAbilityUsagePhase::Start) continue;
            stacks.CurrentStackCount = std::max(stacks.CurrentStackCount - 1, 0);
            // A timer that is still running goes on: a second use with 1.5 s left doesn't set it
            // back.
            CheckForResetStackCooldown(stacks, settings);
        }
    }

    static void CheckForResetStackCooldown(StackDynamicData& stacks, const StackImmutableData& settings) {
        if (stacks.CurrentStackCount < settings.StackCount && stacks.CurrentStackCooldownTimer <= 0)
            stacks.CurrentStackCooldownTimer = settings.StackCooldown;
    }

    void TickChargeProgress() {
        for (auto [ability, charge, settings, cooldown, owner] :
             Entities()
                 .Each<UltimateAbilityDynamicData, const UltimateAbilityImmutableData,
                       const AbilityCooldownData, const OwnerCharacterImmutableData, With<ActiveAbilityData>,
                       Without<TutorialBlockAbilityChargeTag>>()) {
            // Damage that can't charge it now is lost.
            auto& dealt = Entities().Get<UltimateDamageAccumulationData>(owner.Entity).AccumulatedDamage;
            auto damage = static_cast<float>(std::exchange(dealt, 0));
            if (charge.ChargeProgress >= 1) continue;
            if (!settings.ChargeAvailableWhileCooldown && cooldown.RemainTime > 0) continue;
            // With 0.01 a second, a step of 0.05 s, 0.001 per damage and 200 damage, the progress
            // grows by 0.0005 + 0.2 = 0.2005.
            charge.ChargeProgress +=
                settings.ChargePerSecond * DeltaTime() + settings.ChargePerDamage * damage;
            // Stops at exactly 1, the value that the later passes take for fully charged.
            charge.ChargeProgress = Math::Clamp01(charge.ChargeProgress);
        }
    }

    void ResetChargeProgressAfterUse() {
        // Doesn't ask for ActiveAbilityData, so a use also resets an ability that is out of play.
        for (auto [ability, charge, request] :
             Entities().Each<UltimateAbilityDynamicData, const AbilityUseRequest>()) {
            if (request.Phase == EAbilityUsagePhase::Start) charge.ChargeProgress = 0;
        }
    }

    void CooldownProgress() {
        for (auto [ability, cooldown] :
             Entities().Each<AbilityCooldownData, With<ActiveAbilityData, NetworkData>>()) {
            // What is left below 0 shortens the next pause of a weapon.
            if (cooldown.RemainTime > 0) cooldown.RemainTime -= DeltaTime();
            auto* charge = Entities().Find<UltimateAbilityDynamicData>(ability);
            constexpr float tolerance = 1e-6f;
            // An ultimate that isn't fully charged counts as cooling down even when no time is
            // left. Once it is charged, the flag goes off only when the time is over, too.
            if (charge && !(std::abs(charge->ChargeProgress - 1) < tolerance))
                cooldown.IsActive = true;
            else if (cooldown.RemainTime <= 0)
                cooldown.IsActive = false;
        }
    }

    void SyncStateProgress(int now) {
        // Turns a time that is left into a moment of the match in ms: at 12000, 1.5 s gives 13500.
        auto endOf = [&](float seconds) { return now + Math::ToInt(seconds * 1000); };
        for (auto [ability, sync, cooldown, owner] :
             Entities()
                 .Each<SyncAbilityData, const AbilityCooldownData, const OwnerCharacterImmutableData,
                       With<ActiveAbilityData, NetworkData, AbilityUsageRestrictionData>>()) {
            auto* stacks = Entities().Find<StackDynamicData>(ability);
            if (!stacks) {
                // -1 stands for an ability without charges. It must differ from 0, which StateOf
                // takes for none left.
                sync.LastSyncedStackAmount = -1;
                sync.StackCooldownEndTime = 0;
            } else if (stacks->CurrentStackCount != sync.LastSyncedStackAmount) {
                sync.LastSyncedStackAmount = stacks->CurrentStackCount;
                // The timer of a full ability may lie below 0; its end is then the current time.
                sync.StackCooldownEndTime = endOf(Math::Max(stacks->CurrentStackCooldownTimer, 0));
            }
            // Once the cooldown is over, the last end stays, which is by then in the past.
            if (cooldown.RemainTime > 0) sync.CooldownEndTime = endOf(cooldown.RemainTime);
            // Must follow the update of the charges, since StateOf reads the amount that was just
            // written.
            sync.LastSyncedState = StateOf(ability, sync, cooldown, owner.Entity);
        }
    }

    // The first reason that applies wins. An ultimate at 0.4 with 2 s of cooldown is Inactive, not
    // Cooldown, and Respawn shows only when neither charge nor cooldown stands in the way.
    AbilityState StateOf(Entity ability, const SyncAbilityData& sync, const AbilityCooldownData& cooldown,
                         Entity owner) const {
        auto* charge = Entities().Find<UltimateAbilityDynamicData>(ability);
        if (charge && charge->ChargeProgress < 1) return AbilityState::Inactive;
        if (sync.LastSyncedStackAmount == 0) return AbilityState::Inactive;
        if (cooldown.RemainTime > 0) return AbilityState::Cooldown;
        auto* player = Entities().Find<OwnerPlayerEntityData>(owner);
        if (player && Entities().IsEnabled<SyncRespawnData>(player->Entity)) return AbilityState::Respawn;
        return AbilityState::Active;
    }

    ILogicTeleport* _handler = nullptr;
};
REGISTER_SYSTEM(AbilityUpdateStateSystem);

} // namespace Quarvel::Gameplay::Core::Logic
