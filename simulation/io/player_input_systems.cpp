/*
 * Turns the inputs of a step into lasting wishes in PlayerInputData, where
 * PlayerControllableInputSystem picks them up for the heroes. Taunts go another way, as a
 * TauntRequestData on the player that TauntOutputSystem shows and removes. Bots are left out of
 * moving and rotating, so that nothing sent can replace what they want.
 */
#include "simulation/basics/controls.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/io/input_system.h"
#include "simulation/shared/player_data.h"
#include "simulation/shared/taunt_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Wherever the stick points, the hero walks there at his full speed.
class MoveInputSystem : public InputSystem {
    void OnUpdate() override {
        for (auto [player, id, wanted] :
             Entities().Each<const NetworkData, PlayerInputData, With<PlayerData>, Without<BotPlayer>>()) {
            // Of several inputs in one step the last to arrive wins. Without any, the former wish
            // stays and the hero walks on.
            for (const IMoveInputComponent& input : InputsOf<IMoveInputComponent>(id))
                wanted.Movement = GetMovement(input.MoveData);
        }
    }

    static glm::vec2 GetMovement(const MoveData& stick) {
        constexpr float deadZone = 0.01f;
        auto cut = [](float axis) { return std::abs(axis) < deadZone ? 0 : axis; };
        // The stick's Y becomes the first component and its X the second. With X at 0.3 and Y at
        // 0.4 the length is 0.5 and the result (0.8, 0.6).
        glm::vec2 movement(cut(stick.MovementY), cut(stick.MovementX));
        float length = glm::length(movement);
        // A stick at rest has the length 0, which must not be divided by.
        return length > 0.00001f ? movement / length : glm::vec2(0);
    }
};
REGISTER_SYSTEM(MoveInputSystem);

class RotationInputSystem : public InputSystem {
    void OnUpdate() override {
        for (auto [player, id, wanted] :
             Entities().Each<const NetworkData, PlayerInputData, Without<BotPlayer>>()) {
            for (const IRotateInputComponent& input : InputsOf<IRotateInputComponent>(id))
                wanted.Rotation = input.Rotate.Angle;
        }
    }
};
REGISTER_SYSTEM(RotationInputSystem);

/// A hero doesn't obey after a spawn until his player says that he is there.
class RespawnInputSystem : public InputSystem {
    void OnUpdate() override {
        for (auto [player, id, wanted] : Entities().Each<const NetworkData, PlayerInputData>()) {
            // That an input came is enough, and its content isn't read. Nothing here clears
            // Active.
            if (!InputsOf<ISpawnInputComponent>(id).empty()) wanted.Active = true;
        }
    }
};
REGISTER_SYSTEM(RespawnInputSystem);

class TauntInputSystem : public InputSystem {
    void OnUpdate() override {
        for (auto [player, id] : Entities().Each<const NetworkData, With<PlayerData>>()) {
            for (const ITauntInputComponent& input : InputsOf<ITauntInputComponent>(id))
                Entities().Add(player, TauntRequestData{input.TauntId});
        }
    }
};
REGISTER_SYSTEM(TauntInputSystem);

} // namespace Quarvel::Gameplay::Core::Logic
