// Abilities that launch a volley at once when they are used.
#pragma once

#include "simulation/abilities/ability_system_base.h"
#include "simulation/abilities/missile_launch.h"

namespace Quarvel::Gameplay::Core::Logic {

/// For the abilities in play that have all these components.
template<class... TAbility>
class VolleyAbilitySystem : public AbilitySystemBase {
protected:
    void OnUpdate() final {
        for (auto [ability, settings, launch, use, cooldown, pool] :
             Entities()
                 .template Each<const AbilityImmutableData, const MissileLaunchImmutableData,
                                AbilityUseRequest, AbilityCooldownData, ConsumableEntitiesData,
                                With<ActiveAbilityData, TAbility...>>()) {
            use.Phase = EAbilityUsagePhase::Start;
            StartCooldown(cooldown, settings.Cooldown);
            CreateCommandBuffer().Add(ability, TakeVolley(ability, launch, pool));
        }
    }

    /// A consumable for each slot.
    virtual MissileLaunchRequest TakeVolley(Entity /*ability*/, const MissileLaunchImmutableData& launch,
                                            ConsumableEntitiesData& pool) {
        int slots = static_cast<int>(launch.LaunchParams.size());
        return MissileLaunchUtils::CreateLaunchRequest(0, slots, launch, true, pool);
    }
};

} // namespace Quarvel::Gameplay::Core::Logic
