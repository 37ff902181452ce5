/*
 * Passes on, in each update, whether a weapon is firing, so that its modifiers can follow. Where
 * the ability asks for it, an execution is checked once they apply in full. Firing isn't stored
 * anywhere: it is derived from the weapon's AimTimer and the targets that WeaponAimSystem
 * collects.
 */
#include "simulation/abilities/ability_execution.h"
#include "simulation/basics/ownership.h"
#include "simulation/combat/weapon_modifiers.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/shared/ability_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Tells each weapon's modifiers whether it is firing.
class WeaponModifierSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [weapon, ability, owner, state, aim, modifiers] :
             Entities()
                 .Each<const AbilityImmutableData, const OwnerCharacterImmutableData, const WeaponDynamicData,
                       const AimLogicData, WeaponModifiersData, With<ActiveAbilityData>, IncludeDisabled>()) {
            if (!IsEntityEnabled(owner.Entity)) continue;
            // Having a target isn't enough: the time to aim must have run out, too.
            bool isFiring = state.AimTimer <= 0 && !aim.Targets.empty();
            WeaponModifierUtils::UpdateModifiers(modifiers, isFiring, DeltaTime());
            // This holds in each update in which the modifiers are at their maximum, not just in
            // the first.
            if (ability.AbilityExecutionParams.LogExecuteWhenModifiersAtMax &&
                WeaponModifierUtils::GetApplyPercent(modifiers) >= 1) {
                AbilityExecutionDataUtils::CheckExecution(Entities(), CreateCommandBuffer(), owner.Entity,
                                                          weapon);
            }
        }
    }
};
REGISTER_SYSTEM(WeaponModifierSystem);

} // namespace Quarvel::Gameplay::Core::Logic
