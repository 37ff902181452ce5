/*
 * Lets one ability of a hero swap others of his in and out of play. Authoring bakes pairs of
 * ability ids; the initialization system looks up the hero's entities for them and replaces the
 * baked data with SwitchAbilityImmutableData and a timer state. From then on SwitchAbilitySystem
 * answers use requests in one pass and runs started switches in a second, and both lead to
 * SwitchAbilities. An ability is in play while it has ActiveAbilityData, which the exchange takes
 * from one entity of a pair and gives to the other.
 */
#include "simulation/abilities/switch_ability.h"

#include "simulation/abilities/ability_system_base.h"
#include "simulation/abilities/bot_judgement.h"
#include "simulation/basics/animation_requests.h"
#include "simulation/basics/entity_names.h"
#include "simulation/basics/ownership.h"
#include "simulation/combat/health.h"
#include "simulation/framework/baked_authoring.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/shared/ability_data.h"

namespace Quarvel::Gameplay::Core::Logic {

class SwitchAbilityAuthoring : public AbilityAuthoring {
public:
    // Which id comes first makes no difference: the lookup goes by creation order, and the
    // exchange asks which of the two is in play.
    struct AbilityPair {
        int FirstAbilityId = 0;
        int SecondAbilityId = 0;
        FIELDS(AbilityPair, FirstAbilityId, SecondAbilityId);
    };

private:
    float SwitchDuration = 1;
    AnimationParameterSettings _animationSettings;
    std::vector<AbilityPair> _abilities;

    void AddComponents(Baker& baker) override {
        SwitchAbilityInitializationData data{
            SwitchDuration, {}, AnimationParameterSettingsHelper::ToAnimationData(_animationSettings)};
        for (const AbilityPair& pair : _abilities)
            data.AbilityIds.Add({pair.FirstAbilityId, pair.SecondAbilityId});
        baker.Add(data);
        AddJudgement(baker, {.IsWorthUsing = IsInRange, .Rank = 8});
    }

    FIELDS(SwitchAbilityAuthoring, SwitchDuration, _animationSettings, _abilities);
};
REGISTER_CONTENT(SwitchAbilityAuthoring);

/// Finds the abilities that an ability exchanges among those of the same hero.
class SwitchAbilityInitializationSystem : public QuarvelInitializationSystemBase {
    using Pair = SwitchAbilityImmutableData::AbilityEntityPair;

    // Removing the initialization data at the end takes the ability out of this query, so its
    // pairs are looked up once.
    void Initialize() override {
        for (auto [ability, data, owner] :
             Entities().Each<const SwitchAbilityInitializationData, const OwnerCharacterImmutableData>()) {
            SwitchAbilityImmutableData immutable{.SwitchDuration = data.SwitchDuration,
                                                 .AnimationData = data.AnimationData};
            for (const auto& ids : data.AbilityIds) {
                Pair pair = FindAbilities(owner.Entity, ids.FirstAbilityId, ids.SecondAbilityId);
                // SecondAbility is filled only after FirstAbility, so testing it covers both. A
                // pair that fails is logged and left out, and the others are still added.
                if (pair.SecondAbility) {
                    immutable.AbilityEntities.Add(pair);
                    continue;
                }
                Log::Error("Switch abilities initialization error: wrong ability entities retrieved\n first: "
                           "{0}\n second: {1}",
                           EntityUtils::GetDebugName(Entities(), pair.FirstAbility),
                           EntityUtils::GetDebugName(Entities(), pair.SecondAbility));
            }
            Entities().Add(ability, immutable);
            Entities().Add<SwitchAbilityDynamicData>(ability);
            Entities().Remove<SwitchAbilityInitializationData>(ability);
        }
    }

    /// In the order of their creation, whichever id each has.
    Pair FindAbilities(Entity owner, int firstId, int secondId) {
        // Disabled abilities count too. For ids 12 and 7, if the hero's ability 7 comes up first,
        // it becomes FirstAbility and 12 SecondAbility. After a single match SecondAbility stays
        // null, which the caller takes as failure.
        Pair pair;
        for (auto [ability, data, abilityOwner] :
             Entities()
                 .Each<const AbilityImmutableData, const OwnerCharacterImmutableData, IncludeDisabled>()) {
            if (abilityOwner.Entity != owner || (data.AbilityId != firstId && data.AbilityId != secondId))
                continue;
            if (pair.FirstAbility) {
                pair.SecondAbility = ability;
                break;
            }
            pair.FirstAbility = ability;
        }
        return pair;
    }
};
REGISTER_SYSTEM(SwitchAbilityInitializationSystem);

/// Exchanges abilities of a hero, at once or in the middle of a switch that takes its time.
class SwitchAbilitySystem : public AbilitySystemBase {
    // The second pass doesn't ask for ActiveAbilityData, so a switch under way goes on even if its
    // own ability leaves play; the player's id is therefore read from the state there. A switch
    // begun in the first pass loses its first DeltaTime in the same update.
    void OnUpdate() override {
        for (auto [ability, settings, owner, request, state, active] :
             Entities()
                 .Each<const SwitchAbilityImmutableData, const OwnerCharacterImmutableData, AbilityUseRequest,
                       SwitchAbilityDynamicData, const ActiveAbilityData, With<AbilityImmutableData>>()) {
            if (!CanSwitch(ability, settings, state)) continue;
            request.Phase = EAbilityUsagePhase::Start;
            // The new state also clears IsActualSwitchHappened, which stays true after a completed
            // switch and would keep the next one from exchanging anything.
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
            // Death ends the switch without a cooldown. What was exchanged before stays exchanged.
            if (!HpDataUtils::IsAlive(Entities(), owner.Entity)) {
                state.IsActualSwitchHappened = false;
                state.SwitchTimeLeft = 0;
                continue;
            }
            state.SwitchTimeLeft -= DeltaTime();
            // The flag keeps the exchange to one step, though the time stays below the half from
            // then on. With a duration of 1 and steps of 0.25, 0.5 is not yet below the half, so
            // the exchange comes at 0.25 and the cooldown one step later.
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
        // One unsuitable pair refuses the whole switch, but the loop goes on so that each of them
        // is logged.
        for (const auto& [first, second] : settings.AbilityEntities) {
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
            // Asked anew at the exchange, not remembered from the request. If the first isn't in
            // play, the second is taken to be, as CanSwitch found when the switch began.
            auto [previous, next] = IsInPlay(first) ? std::pair(first, second) : std::pair(second, first);
            DisposeBuffs(previous, hero);
            ApplyBuffs(next, hero);
            commands.Remove<ActiveAbilityData>(previous);
            commands.Add(next, ActiveAbilityData{playerNetworkId});
            // An ability with automatic use starts with its full time. It is expected to have
            // NetworkData, which is read with Get, not Find.
            if (auto* automatic = Entities().Find<AutomaticAbilityUseImmutableData>(next)) {
                float time = automatic->AutomaticUseTime;
                commands.Add(next, AutomaticAbilityUseActiveData{Entities().Get<NetworkData>(next).Id, time});
                if (auto* duration = Entities().Find<DurationData>(next)) *duration = {time, time};
            }
            if (auto* duration = Entities().Find<DurationData>(previous)) *duration = {};
        }
        commands.Add<ActualizeCharacterAbilitiesRequest>(hero);
    }
};
REGISTER_SYSTEM(SwitchAbilitySystem);

} // namespace Quarvel::Gameplay::Core::Logic
