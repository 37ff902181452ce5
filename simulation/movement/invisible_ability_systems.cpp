/*
 * Runs the switch between hidden and seen for heroes with an invisibility ability.
 * InvisibleAbilitySystem first handles uses, then the reasons to end that it finds itself, then
 * the requests left by others. InvisibleAbilityDeactivationTrackingSystem leaves such requests
 * when the hero does something else. The two share only components: AbilityActivatedTag for the
 * ability, InvisibleTag for the hero, and the request tag between them.
 */
#include "simulation/abilities/ability_system_base.h"
#include "simulation/basics/gameplay_tags.h"
#include "simulation/basics/ownership.h"
#include "simulation/combat/body_state.h"
#include "simulation/combat/health_data.h"
#include "simulation/movement/invisibility.h"
#include "simulation/movement/invisible_ability_data.h"
#include "simulation/shared/hero_data.h"
#include "simulation/shared/hero_tags.h"

namespace Quarvel::Gameplay::Core::Logic {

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
            // The same request both starts and ends, so the present state of the ability decides.
            // Only the start applies buffs; Deactivate disposes of them.
            if (IsAbilityActive(ability)) {
                request.Phase = EAbilityUsagePhase::End;
                Deactivate(ability, owner.Entity, settings, cooldown);
            } else {
                request.Phase = EAbilityUsagePhase::Start;
                // Each hiding measures health anew. If 1000 remained from the last time, a hero
                // who now hides with 600 would count as hurt straight away.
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
            // The order matters: the rule is tested first, so health is neither read nor stored
            // for abilities that don't care about damage.
            bool isHurt = rules.DeactivateByTakingDamage && HasLostHealth(owner.Entity, state);
            if (isHurt || Entities().Has<IncapacitatedTag>(owner.Entity))
                Deactivate(ability, owner.Entity, settings, cooldown);
        }
    }

    /// Since he had the most. What he lost before the first look doesn't count.
    bool HasLostHealth(Entity hero, InvisibleAbilityDynamicData& state) const {
        auto health = static_cast<float>(Entities().Get<HpData>(hero).Hp);
        bool hasLost = state.LastKnownOwnerHealth > health;
        // The mark only goes up. A hero who goes from 500 to 700 and then to 650 has lost health,
        // while steady healing never counts as a loss.
        state.LastKnownOwnerHealth = std::max(state.LastKnownOwnerHealth, health);
        return hasLost;
    }

    // Serves requests whether or not the ability is in play, because the query doesn't ask for
    // ActiveAbilityData. Each request is used up in one go, with or without effect.
    void EndOnRequest() {
        for (auto [ability, settings, owner, cooldown] :
             Entities()
                 .Each<const AbilityImmutableData, const OwnerCharacterImmutableData, AbilityCooldownData,
                       With<DeactivateInvisibleAbilityRequest, InvisibleAbilityDynamicData>>()) {
            if (IsAbilityActive(ability)) Deactivate(ability, owner.Entity, settings, cooldown);
            CreateCommandBuffer().Remove<DeactivateInvisibleAbilityRequest>(ability);
        }
    }

    // The one way out for all endings. Callers in EndAutomatically and EndOnRequest make sure that
    // the ability is on, so buffs and cooldown are handled once for each hiding.
    void Deactivate(Entity ability, Entity hero, const AbilityImmutableData& settings,
                    AbilityCooldownData& cooldown) {
        StartCooldown(cooldown, settings.Cooldown);
        DisposeBuffs(ability, hero);
        CommandBuffer& commands = CreateCommandBuffer();
        // The hero may stay unseen after this, if another of his abilities still hides him. This
        // one's cooldown runs all the same.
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
            // Uses that the player didn't make by hand, and requests not yet begun, don't give the
            // hero away.
            if (!request.IsManual || request.Phase == EAbilityUsagePhase::None) continue;
            auto* all = Entities().Find<CharacterAbilitiesCollectionData>(owner.Entity);
            // A hero who is seen already, or has no list of abilities, needs no request.
            if (!all || !Entities().Has<InvisibleTag>(owner.Entity)) continue;
            for (Entity ability : all->Abilities) {
                if (ability != used && Entities().Has<ActiveAbilityData>(ability) &&
                    Entities().Has<InvisibleAbilityDynamicData>(ability))
                    CreateCommandBuffer().Add<DeactivateInvisibleAbilityRequest>(ability);
            }
        }
    }
};
REGISTER_SYSTEM(InvisibleAbilityDeactivationTrackingSystem);

} // namespace Quarvel::Gameplay::Core::Logic
