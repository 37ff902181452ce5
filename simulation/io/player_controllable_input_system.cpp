/*
 * Carries the wishes kept in PlayerInputData over to the controlled hero and picks the speed that
 * he may move at. A player counts only while Active is set: RespawnInputSystem sets it, and an
 * enabled RespawnData clears it here. The speed depends on whether the hero stands on the ground
 * and aims, which is read from his weapons in play.
 */
#include "simulation/basics/controls.h"
#include "simulation/basics/ownership.h"
#include "simulation/combat/aim_data.h"
#include "simulation/combat/buffable_value.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/combat/weapon_data.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/heroes/character_movement.h"
#include "simulation/shared/ability_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// What players want, bots or not, reaches the heroes that they control.
class PlayerControllableInputSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [player, controls, id, wanted] :
             Entities().Each<const ControllableEntityData, const NetworkData, PlayerInputData>()) {
            // After a spawn the player must say anew that he is there.
            if (Entities().IsEnabled<RespawnData>(player)) wanted.Active = false;
            // The hero is left alone then: his last input and his speeds stay as they were.
            if (!wanted.Active) continue;
            auto* hero = Entities().Find<ControlledHeroData>(controls.Entity);
            // The hero must also name this player as his own, or the input isn't written to him.
            if (hero && hero->PlayerNetworkId == id.Id) hero->InputData = {wanted.Movement, wanted.Rotation};
            SetSpeed(controls.Entity);
        }
    }

    void SetSpeed(Entity hero) {
        auto* movement = Entities().Find<CharacterMovementDynamicData>(hero);
        if (!movement) return;
        // Whatever has CharacterMovementDynamicData is expected to have BuffableHeroSpeedData too.
        auto& speeds = Entities().Get<BuffableHeroSpeedData>(hero);
        // In the air the running speeds hold, even with a target in sight.
        bool isAiming = movement->IsGrounded && IsAiming(hero);
        const BuffableSpeedData& speed = isAiming ? speeds.AimBuffableSpeedData : speeds.RunBuffableSpeedData;
        movement->CurrentMovementSpeed = speed.ForwardValue.Value();
        movement->CurrentBackwardMovementSpeed = speed.BackwardValue.Value();
    }

    /// Of several weapons that he has in play the last one counts.
    bool IsAiming(Entity hero) {
        bool isAiming = false;
        for (auto [weapon, owner] :
             Entities()
                 .Each<const OwnerCharacterImmutableData, With<ActiveAbilityData, WeaponModifiersData>,
                       IncludeDisabled>()) {
            if (owner.Entity != hero) continue;
            auto* aim = Entities().Find<AimLogicData>(weapon);
            // An assignment, not an "or": if the first weapon has a target and the last has none,
            // the hero isn't aiming.
            isAiming = aim && !aim->Targets.empty();
        }
        return isAiming;
    }
};
REGISTER_SYSTEM(PlayerControllableInputSystem);

} // namespace Quarvel::Gameplay::Core::Logic
