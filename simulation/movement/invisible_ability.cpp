/*
 * Hides a hero while his ability is switched on, and shows him again on a second use, on lost
 * health, when he is incapacitated or when he uses something else. AbilityActivatedTag on the
 * ability marks it as on, while InvisibleTag on the hero is shared with other abilities that hide
 * him. The ways to end within InvisibleAbilitySystem all go through Deactivate. The tracking
 * system doesn't end anything itself: it leaves a DeactivateInvisibleAbilityRequest, which
 * EndOnRequest picks up. The output system passes the ability's state on.
 */
#include "simulation/movement/invisible_ability.h"

#include "simulation/abilities/ability_system_base.h"
#include "simulation/abilities/bot_judgement.h"
#include "simulation/basics/gameplay_tags.h"
#include "simulation/basics/ownership.h"
#include "simulation/combat/body_state.h"
#include "simulation/combat/health_data.h"
#include "simulation/framework/baked_authoring.h"
#include "simulation/framework/output_system.h"
#include "simulation/movement/invisibility.h"
#include "simulation/shared/hero_data.h"
#include "simulation/shared/hero_tags.h"

namespace Quarvel::Gameplay::Core::Logic {

class InvisibleAbilityAuthoring : public AbilityAuthoring {
    InvisibleAbilityImmutableData _data;

    void AddComponents(Baker& baker) override {
        baker.Add(_data);
        baker.Add<InvisibleAbilityDynamicData>();
        AddJudgement(baker,
                     {.IsWorthUsing = IsWorthUsing, .UseAgain = UseAgain, .DropsGems = true, .Rank = 7});
    }

    /// It leads to an enemy who is far away, or away from him.
    static bool IsWorthUsing(const AbilityOccasion& now) {
        // Using it while activated means showing himself, so the test turns round. With a weapon
        // range of 6, a bot hides from an enemy beyond 12, or at any distance with 0.3 of his
        // health or less, and shows himself within 6.
        if (now.IsActivated) return now.Enemy.Distance <= now.WeaponRange;
        return now.Enemy.Distance > 2 * now.WeaponRange || now.HealthPercent <= 0.3f;
    }
    static PriorityAbilityUseResult UseAgain(const AbilityOccasion& now) {
        using enum PriorityAbilityUseResult;
        // A hurt bot stays hidden first of all. From 0.9 health on the target decides: with a
        // range of 6, one at 5 gives Use, one at 8 gives Reset.
        if (now.HealthPercent < 0.9f) return Wait;
        return now.Target.Distance <= now.WeaponRange ? Use : Reset;
    }

    FIELDS(InvisibleAbilityAuthoring, FIELD_AS(_data.DeactivateByTakingDamage, "_deactivateByTakingDamage"));
};
REGISTER_CONTENT(InvisibleAbilityAuthoring);

/// The first use hides the hero, the next one shows him again. So does much else; only then the ability cools
/// down.
class InvisibleAbilitySystem : public AbilitySystemBase {
    void OnUpdate() override {
        Toggle();
        EndAutomatically();
        EndOnRequest();
    }

    void Toggle() {
        for (auto [ability, settings, owner, request, state, cooldown] :
             Entities()
                 .Each<const AbilityImmutableData, const OwnerCharacterImmutableData, AbilityUseRequest,
                       InvisibleAbilityDynamicData, AbilityCooldownData, With<ActiveAbilityData>>()) {
            if (IsAbilityActive(ability)) {
                // The phase is written back into the request, where other systems can read which
                // way the toggle went. InvisibleAbilityDeactivationTrackingSystem skips requests
                // whose phase is still None.
                request.Phase = EAbilityUsagePhase::End;
                Deactivate(ability, owner.Entity, settings, cooldown);
            } else {
                request.Phase = EAbilityUsagePhase::Start;
                // Zero makes the first look in HasLostHealth only take note of the health. A value
                // left from an earlier use could otherwise end this one at once.
                state.LastKnownOwnerHealth = 0;
                ApplyBuffs(ability, owner.Entity);
                CreateCommandBuffer().Add<InvisibleTag>(owner.Entity);
                CreateCommandBuffer().Add<AbilityActivatedTag>(ability);
            }
        }
    }

    void EndAutomatically() {
        for (auto [ability, rules, settings, owner, state, cooldown] :
             Entities()
                 .Each<const InvisibleAbilityImmutableData, const AbilityImmutableData,
                       const OwnerCharacterImmutableData, InvisibleAbilityDynamicData, AbilityCooldownData,
                       With<ActiveAbilityData, AbilityActivatedTag>>()) {
            // With the rule off, HasLostHealth isn't called and LastKnownOwnerHealth stays as it
            // is. Being incapacitated ends the hiding under either setting.
            bool isHurt = rules.DeactivateByTakingDamage && HasLostHealth(owner.Entity, state);
            if (isHurt || Entities().Has<IncapacitatedTag>(owner.Entity))
                Deactivate(ability, owner.Entity, settings, cooldown);
        }
    }

    /// Since he had the most. What he lost before the first look doesn't count.
    bool HasLostHealth(Entity hero, InvisibleAbilityDynamicData& state) const {
        auto health = static_cast<float>(Entities().Get<HpData>(hero).Hp);
        // Compared before the maximum is updated. From 0, a health of 800 is stored and isn't a
        // loss; healing to 900 raises the mark; 850 is then a loss, though it's more than he began
        // with.
        bool hasLost = state.LastKnownOwnerHealth > health;
        state.LastKnownOwnerHealth = std::max(state.LastKnownOwnerHealth, health);
        return hasLost;
    }

    void EndOnRequest() {
        for (auto [ability, settings, owner, cooldown] :
             Entities()
                 .Each<const AbilityImmutableData, const OwnerCharacterImmutableData, AbilityCooldownData,
                       With<DeactivateInvisibleAbilityRequest, InvisibleAbilityDynamicData>>()) {
            // The ability may have ended since the request was made. Without this check its
            // cooldown would start afresh.
            if (IsAbilityActive(ability)) Deactivate(ability, owner.Entity, settings, cooldown);
            // Removed even when there was nothing to end, or the old request would cut short the
            // next use. ActiveAbilityData isn't asked for here, so abilities out of play are
            // served too.
            CreateCommandBuffer().Remove<DeactivateInvisibleAbilityRequest>(ability);
        }
    }

    void Deactivate(Entity ability, Entity hero, const AbilityImmutableData& settings,
                    AbilityCooldownData& cooldown) {
        // The cooldown runs from the end of the hiding, not from its start.
        StartCooldown(cooldown, settings.Cooldown);
        DisposeBuffs(ability, hero);
        CommandBuffer& commands = CreateCommandBuffer();
        InvisibilityUtils::Reveal(Entities(), commands, hero, ability);
        commands.Remove<AbilityActivatedTag>(ability);
    }
};
REGISTER_SYSTEM(InvisibleAbilitySystem);

/// A hero who uses another of his abilities shows himself, unless that one is a quiet one.
class InvisibleAbilityDeactivationTrackingSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [used, request, owner] :
             Entities()
                 .Each<const AbilityUseRequest, const OwnerCharacterImmutableData, With<ActiveAbilityData>,
                       Without<KeepInvisibilityOnActivationTag>>()) {
            if (!request.IsManual || request.Phase == EAbilityUsagePhase::None) continue;
            auto* all = Entities().Find<CharacterAbilitiesCollectionData>(owner.Entity);
            if (!all || !Entities().Has<InvisibleTag>(owner.Entity)) continue;
            for (Entity ability : all->Abilities) {
                // The ability in use is left out, since Toggle already decides about it; a request
                // on top would end what it has just begun. One that isn't on may still get a
                // request, which EndOnRequest drops without effect.
                if (ability != used && Entities().Has<ActiveAbilityData>(ability) &&
                    Entities().Has<InvisibleAbilityDynamicData>(ability))
                    CreateCommandBuffer().Add<DeactivateInvisibleAbilityRequest>(ability);
            }
        }
    }
};
REGISTER_SYSTEM(InvisibleAbilityDeactivationTrackingSystem);

class InvisibleAbilityOutputSystem : public OutputSystem {
    void OnUpdate() override {
        for (auto [ability, owner] : Entities()
                                         .Each<const OwnerCharacterImmutableData,
                                               With<TeamData, NetworkData, InvisibleAbilityDynamicData>>()) {
            // Follows the ability's own tag and not the hero's InvisibleTag, so a hero hidden only
            // by a blink gives false here. It's written on each update, not just on a change.
            Output<IEnableInvisibleOutputComponent>(owner.Entity)
                .Set<"InvisibleEnabled">(Entities().Has<AbilityActivatedTag>(ability));
        }
    }
};
REGISTER_SYSTEM(InvisibleAbilityOutputSystem);

} // namespace Quarvel::Gameplay::Core::Logic
