// Abilities that throw something at whom they see select their targets in the step in which they are used.
#pragma once

#include "simulation/abilities/launch_data.h"
#include "simulation/abilities/target_selection.h"
#include "simulation/basics/ownership.h"
#include "simulation/combat/aim_target.h"
#include "simulation/combat/health_data.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/shared/ability_data.h"
#include "simulation/shared/hero_tags.h"

namespace Quarvel::Gameplay::Core::Logic {

/// For the abilities with this tag. Nobody aims at who has one of the others.
template<class AbilityTag, class... IgnoreTags>
class LaunchTargetSelectionSystem : public QuarvelSystemBase {
    void OnUpdate() final {
        TargetSelectionUtils::Select(
            Entities(),
            Entities()
                .Each<With<Buffer<TargetWithDistance>, OwnerCharacterImmutableData, AbilityUseRequest,
                           ActiveAbilityData, AbilityTag, MissileLaunchImmutableData>>(),
            Entities()
                .Each<With<AimTargetData, HpData, AbilityTargetTag>, Without<AimIgnoreTag, IgnoreTags...>>(),
            {FilterOptions::CheckLineOfSight});
    }
};

} // namespace Quarvel::Gameplay::Core::Logic
