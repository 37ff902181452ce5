// Abilities that begin to act when they are used. What a kind of ability does then is one function:
//
//     class DamageSelfAbilitySystem : public UsedAbilitySystem<DamageSelfAbilityData> {
//         void Use(Entity ability, Entity hero) override { ... }
//     };
//     REGISTER_SYSTEM(DamageSelfAbilitySystem);
//
// One that acts for longer overrides OnUpdate, too, and says EndUse when it is done.
#pragma once

#include "simulation/abilities/ability_system_base.h"
#include "simulation/basics/ownership.h"

namespace Quarvel::Gameplay::Core::Logic {

/// For the abilities in play that have all these components.
template<class... TAbility>
class UsedAbilitySystem : public AbilitySystemBase {
protected:
    /// Lets the abilities act that were asked to in this step. The use starts their cooldown.
    void OnUpdate() override {
        for (auto [ability, settings, owner, request, cooldown] :
             Entities()
                 .template Each<const AbilityImmutableData, const OwnerCharacterImmutableData,
                                AbilityUseRequest, AbilityCooldownData,
                                With<ActiveAbilityData, TAbility...>>()) {
            if (!CanUse(ability, owner.Entity, request.Phase)) continue;
            request.Phase = EAbilityUsagePhase::Start;
            StartCooldown(cooldown, settings.Cooldown);
            Use(ability, owner.Entity);
        }
    }

    /// When not, it is as if nobody had asked. What another system has started may mean this one, too; an end
    /// is that of the last use.
    virtual bool CanUse(Entity /*ability*/, Entity /*hero*/, EAbilityUsagePhase phase) {
        return phase != EAbilityUsagePhase::End;
    }
    virtual void Use(Entity ability, Entity hero) = 0;
};

} // namespace Quarvel::Gameplay::Core::Logic
