/*
 * Counts down three kinds of hero timers, each in a small system of its own. Two of them simply
 * stop at zero, while the body state timer asks for a switch when it runs out.
 */
#include "simulation/combat/body_state.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/heroes/character_movement.h"

// The times of a hero run out also while it isn't in play.
namespace Quarvel::Gameplay::Core::Logic {

/// Asks for the change of body state that was put off.
class BodyStateTimerSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [entity, state] : Entities().Each<BodyStateData, IncludeDisabled>()) {
            auto& next = state.AutomaticSwitchSettings;
            // None and Count both mean that no change is waiting, and the timer is then left
            // alone.
            if (next.NewState == EBodyState::None || next.NewState == EBodyState::Count) continue;
            next.Timer -= DeltaTime();
            // A delay of 0 or less takes effect at the first update that sees it.
            if (next.Timer <= 0) BodyStateUtils::SwitchState(state, next.NewState, next.IsSeamless);
        }
    }
};
REGISTER_SYSTEM(BodyStateTimerSystem);

class MovementBlockTimerSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [entity, block] : Entities().Each<MovementBlockData, IncludeDisabled>())
            block.Timer = Math::Max(block.Timer - DeltaTime(), 0);
    }
};
REGISTER_SYSTEM(MovementBlockTimerSystem);

class UngroundedByForceTimerSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [entity, movement] : Entities().Each<CharacterMovementDynamicData, IncludeDisabled>())
            movement.UngroundedByForceTimer = Math::Max(movement.UngroundedByForceTimer - DeltaTime(), 0);
    }
};
REGISTER_SYSTEM(UngroundedByForceTimerSystem);

} // namespace Quarvel::Gameplay::Core::Logic
