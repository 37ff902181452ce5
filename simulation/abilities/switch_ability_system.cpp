/*
 * Swaps paired abilities of a hero by taking ActiveAbilityData from one entity of each pair and
 * giving it to the other. A use request is checked by CanSwitch and then either carried out on the
 * spot or turned into a countdown in SwitchAbilityDynamicData. The second loop runs that
 * countdown, and the exchange, the animation and the cooldown of a timed switch all depend on it.
 */
#include "simulation/abilities/ability_system_base.h"
#include "simulation/abilities/switch_ability_data.h"
#include "simulation/basics/entity_names.h"
#include "simulation/basics/ownership.h"
#include "simulation/combat/health.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Exchanges abilities of a hero, at once or in the middle of a switch that takes its time.
class SwitchAbilitySystem : public AbilitySystemBase {
    void OnUpdate() override {
        for (auto [ability, settings, owner, request, state, active] :
             Entities()
                 .Each<const SwitchAbilityImmutableData, const OwnerCharacterImmutableData, AbilityUseRequest,
                       SwitchAbilityDynamicData, const ActiveAbilityData, With<AbilityImmutableData>>()) {
            // A refused request keeps its phase, and a switch already running keeps its time.
            if (!CanSwitch(ability, settings, state)) continue;
            request.Phase = EAbilityUsagePhase::Start;
            // The false matters: after a switch that ran to its end the flag is still true, and
            // the loop below would exchange nothing.
            if (settings.SwitchDuration > 0)
                state = {active.PlayerNetworkId, false, settings.SwitchDuration};
            else
                SwitchAbilities(settings, owner.Entity, active.PlayerNetworkId);
        }
        for (auto [ability, settings, data, owner, state, cooldown] :
             Entities()
                 .Each<const SwitchAbilityImmutableData, const AbilityImmutableData,
                       const OwnerCharacterImmutableData, SwitchAbilityDynamicData, AbilityCooldownData>()) {
            if (state.SwitchTimeLeft <= 0) continue;
            // A hero who dies before the exchange keeps his old abilities, one who dies after it
            // the new ones. Neither starts the cooldown.
            if (!HpDataUtils::IsAlive(Entities(), owner.Entity)) {
                state.IsActualSwitchHappened = false;
                state.SwitchTimeLeft = 0;
                continue;
            }
            state.SwitchTimeLeft -= DeltaTime();
            // For a duration of 2 this is the first step that leaves less than 1 second. A long
            // step from 1.5 to below 0 makes the exchange and starts the cooldown in turn.
            if (!state.IsActualSwitchHappened && state.SwitchTimeLeft < settings.SwitchDuration * 0.5f) {
                state.IsActualSwitchHappened = true;
                SwitchAbilities(settings, owner.Entity, state.PlayerNetworkId);
                AnimationDataUtils::Apply(Entities(), settings.AnimationData, owner.Entity);
            }
            if (state.SwitchTimeLeft <= 0) StartCooldown(cooldown, data.Cooldown);
        }
    }

    bool IsInPlay(Entity ability) const { return Entities().Has<ActiveAbilityData>(ability); }

    /// Of each pair exactly one ability must be in play.
    bool CanSwitch(Entity ability, const SwitchAbilityImmutableData& settings,
                   const SwitchAbilityDynamicData& state) const {
        auto nameOf = [this](Entity entity) { return EntityUtils::GetDebugName(Entities(), entity); };
        if (state.SwitchTimeLeft > 0) {
            Log::Error("Failed to activate {0} ability: switch is already in process", nameOf(ability));
            return false;
        }
        bool canSwitch = true;
        for (const auto& [first, second] : settings.AbilityEntities) {
            // With both in play or neither, there is no telling which should give way, and one
            // such pair blocks the others too.
            if (IsInPlay(first) != IsInPlay(second)) continue;
            canSwitch = false;
            Log::Error("Failed to switch ability {0} with {1}: both abilities are {2}", nameOf(first),
                       nameOf(second), IsInPlay(first) ? "active" : "inactive");
        }
        return canSwitch;
    }

    void SwitchAbilities(const SwitchAbilityImmutableData& settings, Entity hero, int playerNetworkId) {
        CommandBuffer& commands = CreateCommandBuffer();
        for (const auto& [first, second] : settings.AbilityEntities) {
            // Relies on CanSwitch: when the first isn't in play, the second is treated as the one
            // to retire without another look.
            auto [previous, next] = IsInPlay(first) ? std::pair(first, second) : std::pair(second, first);
            DisposeBuffs(previous, hero);
            ApplyBuffs(next, hero);
            commands.Remove<ActiveAbilityData>(previous);
            commands.Add(next, ActiveAbilityData{playerNetworkId});
            if (auto* automatic = Entities().Find<AutomaticAbilityUseImmutableData>(next)) {
                float time = automatic->AutomaticUseTime;
                commands.Add(next, AutomaticAbilityUseActiveData{Entities().Get<NetworkData>(next).Id, time});
                if (auto* duration = Entities().Find<DurationData>(next)) *duration = {time, time};
            }
            // The retired ability's duration goes back to its defaults, so no time is left over
            // for its next turn.
            if (auto* duration = Entities().Find<DurationData>(previous)) *duration = {};
        }
        commands.Add<ActualizeCharacterAbilitiesRequest>(hero);
    }
};
REGISTER_SYSTEM(SwitchAbilitySystem);

} // namespace Quarvel::Gameplay::Core::Logic
