/*
 * Ties a player to the character he controls and turns his input into rotations and directions.
 * The tie is kept on both sides, the character in the player's ControllableEntityData and the
 * player's network id in the character's ControlledHeroData. Posess and ReleaseControls change
 * both together, and other code that changes one must change the other.
 */
#include "simulation/basics/controls.h"

#include "simulation/basics/entity_names.h"

namespace Quarvel::Gameplay::Core::Logic {

using EntityUtils::GetDebugName;

float InputCommandUtils::NormalizeRotation(float rotation) {
    // fmod keeps the sign: 725 gives 5, but -90 stays -90 and needs the 360 added to become 270.
    float rest = std::fmod(rotation, 360.0f);
    return rest < 0 ? rest + 360 : rest;
}

glm::quat InputCommandUtils::GetRotation(const InputCommandData& input) {
    return Math::FromEuler({0, NormalizeRotation(input.Rotation), 0});
}

glm::vec3 InputCommandUtils::GetInputDirection(const InputCommandData& input) {
    return GetRotation(input) * glm::vec3(input.Movement.x, 0, input.Movement.y);
}

void InputCommandUtils::ResetInput(EntityManager& entities, Entity character) {
    // Only the input is cleared; the network id stays, and with it the control.
    if (auto* controlled = entities.Find<ControlledHeroData>(character)) controlled->InputData = {};
}

bool ControllableUtils::Posess(EntityManager& entities, Entity player, Entity character) {
    auto names = [&] {
        return GetDebugName(entities, player) + " failed to posess " + GetDebugName(entities, character);
    };
    if (!player || !character) {
        Log::Error("{0}: something is NULL", names());
        return false;
    }
    auto& controls = entities.Get<ControllableEntityData>(player);
    if (controls.Entity) {
        Log::Error("{0}: payer already controls something else ({1})", names(),
                   GetDebugName(entities, controls.Entity));
        return false;
    }
    auto* controlled = entities.Find<ControlledHeroData>(character);
    // A character that has the component but no network id still counts as free.
    if (controlled && controlled->PlayerNetworkId > NetworkData::NO_NETWORK_ID) {
        Log::Error("{0}: posessing entity already posessed by player with {1} network id", names(),
                   controlled->PlayerNetworkId);
        return false;
    }
    // The input starts empty, so nothing from an earlier player carries over.
    entities.Add(character, ControlledHeroData{entities.Get<NetworkData>(player).Id, {}});
    controls = {true, character};
    return true;
}

void ControllableUtils::ReleaseControls(EntityManager& entities, Entity player) {
    auto* controls = entities.Find<ControllableEntityData>(player);
    // A player who controls nothing is left as he is, so a second call does no harm and reports no
    // change.
    if (!controls || !controls->Entity) return;
    entities.Remove<ControlledHeroData>(controls->Entity);
    *controls = {true, {}};
}

} // namespace Quarvel::Gameplay::Core::Logic
