// How a player's input reaches the character that he controls.
#pragma once

#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// What a player wants a character to do.
struct InputCommandData {
    glm::vec2 Movement{0}; ///< x to the right, y ahead; 1 is full speed
    float Rotation = 0;    ///< the way to face, in degrees about the vertical axis
};

// On a player

/// What he wants now.
struct PlayerInputData {
    glm::vec2 Movement{0};
    float Rotation = 0;
    bool Active = false;
};
struct ControllableEntityData {
    bool SynchronizationFlag = false; ///< the players must be told of a change
    Engine::Entity Entity;            ///< the character, if any
};

/// On a character while a player controls it.
struct ControlledHeroData {
    int PlayerNetworkId = NetworkData::NO_NETWORK_ID;
    InputCommandData InputData;
};

namespace InputCommandUtils {

/// Degrees from 0 to 360.
float NormalizeRotation(float rotation);
glm::quat GetRotation(const InputCommandData& input);
/// In the world; as long as the movement that is wanted.
glm::vec3 GetInputDirection(const InputCommandData& input);
/// The character stands still, and goes on being controlled.
void ResetInput(EntityManager& entities, Entity character);

} // namespace InputCommandUtils

namespace ControllableUtils {

/// False, with an error, when one of the two isn't free.
bool Posess(EntityManager& entities, Entity player, Entity character);
void ReleaseControls(EntityManager& entities, Entity player);

} // namespace ControllableUtils

} // namespace Quarvel::Gameplay::Core::Logic
