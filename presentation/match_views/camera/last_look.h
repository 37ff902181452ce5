// Where the camera goes once a match is decided: before the local player's hero, with nobody and nothing in
// the way.
#pragma once

#include "presentation/match/entity_view.h"

namespace Engine {
class Camera;
}

namespace Quarvel {

class MatchFacade;

struct LastLook {
    struct Shot {
        glm::vec3 Eye{0}; ///< as against him
        float Slope = 0;  ///< degrees
    };
    int HeroId = 0;
    float Yaw = 0;
    Shot First, Last; ///< from all of him, seen from low down, it comes near
    bool HasWon = false;
};

/// All who are in play take their stand and turn to the eye. It is where he fills the room below the
/// headline, and what is loose and would hide him is gone from then on. Nothing if he has never been in the
/// match.
std::optional<LastLook> StageLastLook(MatchFacade& match, const Engine::Camera& camera);

} // namespace Quarvel
