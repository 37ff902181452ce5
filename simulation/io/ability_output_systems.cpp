/*
 * Copies the state of abilities into output components: whether they can be used, which ones a
 * hero has, how long they still work and what was triggered. Lasting state is read and set anew in
 * every update. What is shown on demand is marked by a tag, a component or a filled buffer, which
 * is removed or emptied after it was sent, so that it doesn't go out twice. Use requests are the
 * exception, as they are only read here.
 */
#include "simulation/basics/ownership.h"
#include "simulation/combat/actions_block.h"
#include "simulation/framework/output_system.h"
#include "simulation/movement/invincibility_ability.h"
#include "simulation/movement/turn_to_ball.h"
#include "simulation/shared/ability_data.h"
#include "simulation/shared/hero_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Whether abilities can be used, and when again. All are shown once, then those in play.
class AbilityStateOutputSystem : public OutputSystem {
    void InitializeInternal() override { Show<IncludeDisabled>(); }
    void OnUpdate() override {
        Show<With<ActiveAbilityData>>();
        for (auto [ability, charge] :
             Entities().Each<const UltimateAbilityDynamicData, With<NetworkData, ActiveAbilityData>>()) {
            Output<IUltimateAbilityOutputComponent>(ability).Set<"UltimateChargeProgress">(
                charge.ChargeProgress);
        }
    }

    // The terms are added to the query, so one body serves both the first pass, which takes in
    // disabled entities, and the later ones, which are narrowed to active abilities.
    template<class... Terms>
    void Show() {
        for (auto [ability, data, restriction, owner] :
             Entities()
                 .Each<const SyncAbilityData, const AbilityUsageRestrictionData,
                       const OwnerCharacterImmutableData, With<NetworkData>, Terms...>()) {
            // Either reason is enough: a restriction on the ability itself, or a block that
            // depends on its owner. An ability that lacks the restriction data or the owner isn't
            // matched by the query and shows no state at all.
            bool isBlocked = AbilityUsageRestrictionUtils::IsRestricted(restriction) ||
                             ActionUtils::IsAbilityUsageBlocked(Entities(), owner.Entity, ability);
            ShowState(Output<IAbilityOutputComponent>(ability), data, isBlocked);
        }
    }
    static void ShowState(IAbilityOutputComponent& output, const SyncAbilityData& data, bool isBlocked) {
        output.Set<"State">(data.LastSyncedState);
        output.Set<"AbilityStackOutputData">({data.LastSyncedStackAmount, data.StackCooldownEndTime});
        output.Set<"IsActivationBlocked">(isBlocked);
        output.Set<"CooldownEndTime">(data.CooldownEndTime);
    }
};
REGISTER_SYSTEM(AbilityStateOutputSystem);

/// Which abilities a hero has, and which of them are in play.
class CharacterAbilityOutputSystem : public OutputSystem {
    // Both loops work on demand. A hero is picked up when the tag or the data is on him and loses
    // it once his output is set, so he is skipped until it is added again.
    void OnUpdate() override {
        for (auto [hero, collection] :
             Entities()
                 .Each<const CharacterAbilitiesCollectionData, With<NetworkData, SyncAllAbilitiesTag>>()) {
            ShowAll(hero, collection);
            Entities().Remove<SyncAllAbilitiesTag>(hero);
        }
        for (auto [hero, active] :
             Entities()
                 .Each<const ActualizeCharacterAbilitiesOutputData, With<NetworkData, HeroImmutableData>>()) {
            auto& output = Output<IActiveAbilitiesOutputComponent>(hero);
            output.Set<"WeaponNetworkId">(active.WeaponAbilityNetworkId);
            // The ids are copied into a vector of their own, so the output doesn't depend on the
            // component that is removed right after.
            output.Set<"ActiveAbilityNetworkIds">(std::vector<int>(active.ActiveAbilityNetworkIds.begin(),
                                                                   active.ActiveAbilityNetworkIds.end()));
            Entities().Remove<ActualizeCharacterAbilitiesOutputData>(hero);
        }
    }

    void ShowAll(Entity hero, const CharacterAbilitiesCollectionData& collection) {
        std::vector<int> weapons, abilities;
        for (Entity ability : collection.Abilities) {
            // Each ability lands in exactly one list, in the order of the collection: a weapon
            // with id 5 between abilities 7 and 9 gives {5} and {7, 9}. Both components are
            // fetched without a check, so whatever is in the collection must have them.
            bool isWeapon = Entities().Get<AbilityImmutableData>(ability).IsWeapon;
            (isWeapon ? weapons : abilities).push_back(Entities().Get<NetworkData>(ability).Id);
        }
        auto& output = Output<IAbilitiesOutputComponent>(hero);
        output.Set<"AllWeaponsNetworkIds">(weapons);
        output.Set<"AllAbilitiesNetworkIds">(abilities);
    }
};
REGISTER_SYSTEM(CharacterAbilityOutputSystem);

/// How long the hero's ability still works. Of several abilities, the last one that has a duration counts.
class HeroAbilityDurationOutputSystem : public OutputSystem {
    void OnUpdate() override {
        // Without this, heroes whose abilities are gone would be sent their old durations again.
        _durations.clear();
        // The order of these calls decides which duration wins, since a later one overwrites an
        // earlier one for the same hero.
        Collect<AutomaticAbilityUseImmutableData>();
        Collect<TurnToBallAbilityImmutableData>();
        Collect<InvincibilityAbilityData>();
        for (auto& [hero, duration] : _durations) {
            auto& output = Output<IDurationOutputComponent>(hero);
            output.Set<"TotalDuration">(duration.TotalDuration);
            output.Set<"RemainingDuration">(duration.RemainingDuration);
        }
    }

    template<class TimedAbility>
    void Collect() {
        for (auto [ability, owner] :
             Entities().Each<const OwnerCharacterImmutableData, With<TimedAbility>>()) {
            // The lookup creates the entry even if the ability has no duration, so its owner is
            // then shown with default values. An entry that is already filled stays: after 5 in
            // total and 2 remaining from one ability, another one without a duration leaves 5 and
            // 2.
            DurationData& shown = _durations[owner.Entity];
            if (auto* duration = Entities().Find<DurationData>(ability)) shown = *duration;
        }
    }

    std::unordered_map<Entity, DurationData> _durations; ///< by hero
};
REGISTER_SYSTEM(HeroAbilityDurationOutputSystem);

/// What happened to abilities in this step. The request to use one comes before what followed from it.
class AbilityTriggerOutputSystem : public OutputSystem {
    void OnUpdate() override {
        for (auto [ability, request] : Entities().Each<const AbilityUseRequest, With<NetworkData>>()) {
            // A start looks like an activation, an end like a deactivation.
            Output<IAbilityUsageStateOutputComponent>(ability).Set<"UsageTrigger">(
                static_cast<int>(request.Phase));
        }
        for (auto [ability, triggers] : Entities().Each<Buffer<AbilityUsageTrigger>, With<NetworkData>>()) {
            auto& output = Output<IAbilityUsageStateOutputComponent>(ability);
            for (const AbilityUsageTrigger& trigger : triggers)
                output.Set<"UsageTrigger">(static_cast<int>(trigger.Value));
            // Emptied after sending, or the same triggers would go out again in the next update.
            triggers.clear();
            // This is set for an empty buffer too, so the flag follows the tag even in steps
            // without a trigger.
            output.Set<"IsAbilityActive">(Entities().Has<AbilityActivatedTag>(ability));
        }
    }
};
REGISTER_SYSTEM(AbilityTriggerOutputSystem);

} // namespace Quarvel::Gameplay::Core::Logic
