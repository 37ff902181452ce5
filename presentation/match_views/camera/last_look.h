// Where the camera goes once a match is decided: before the local player's hero, who stands there even if he
// was knocked out, with nobody and nothing in the way.
#pragma once

#include "presentation/match/entity_view.h"

namespace Quarvel {

class MatchFacade;

struct LastLook {
    int HeroId = 0;
    glm::vec3 Eye{0};         ///< as against him
    float Yaw = 0, Slope = 0; ///< degrees
};

/// From where he fills the room below the headline. What is loose and would hide him is gone from then on.
/// Nothing for an id without a hero.
std::optional<LastLook> StageLastLook(MatchFacade& match, int heroId, float fieldOfView);

} // namespace Quarvel
