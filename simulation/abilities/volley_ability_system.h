// Abilities that launch a volley at once when they are used.
#pragma once

#include "simulation/abilities/missile_launch.h"
#include "simulation/abilities/used_ability_system.h"

namespace Quarvel::Gameplay::Core::Logic {

/// For the abilities in play that have all these components.
template<class... TAbility>
class VolleyAbilitySystem
    : public UsedAbilitySystem<MissileLaunchImmutableData, ConsumableEntitiesData, TAbility...> {
protected:
    void Use(Entity ability, Entity) final {
        auto& launch = this->Entities().template Get<MissileLaunchImmutableData>(ability);
        auto& pool = this->Entities().template Get<ConsumableEntitiesData>(ability);
        this->CreateCommandBuffer().Add(ability, TakeVolley(ability, launch, pool));
    }

    /// A consumable for each slot.
    virtual MissileLaunchRequest TakeVolley(Entity /*ability*/, const MissileLaunchImmutableData& launch,
                                            ConsumableEntitiesData& pool) {
        int slots = static_cast<int>(launch.LaunchParams.size());
        return MissileLaunchUtils::CreateLaunchRequest(0, slots, launch, true, pool);
    }
};

} // namespace Quarvel::Gameplay::Core::Logic
