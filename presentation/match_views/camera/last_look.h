// Where the camera goes once a match is decided: to who stands on the point or carries the gems, and else to
// the local player's hero; from the front.
#pragma once

#include "presentation/match/entity_view.h"

namespace Quarvel {

class MatchFacade;

struct LastLook {
    int HeroId = 0;           ///< the network id of the one it is about
    glm::vec3 Eye{0};         ///< as against him
    float Yaw = 0, Slope = 0; ///< degrees
};

/// From where he and those around him fill the room below the headline. Nothing while nobody is on his feet.
std::optional<LastLook> FindLastLook(const MatchFacade& match, float fieldOfView);

} // namespace Quarvel
