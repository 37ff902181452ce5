// Where the camera goes once a match is decided: to who stands on the point or carries the gems, and else to
// the local player's hero; from the front.
#pragma once

#include "presentation/match/entity_view.h"

namespace Quarvel {

class MatchFacade;

/// How the camera stands to a place: turned, then tilted, and away on its boom.
struct CameraShot {
    glm::vec3 Place{0};
    float Yaw = 0; ///< degrees
    ZoomParams Zoom;

    glm::vec3 Eye() const;
    /// On the shorter way round.
    static CameraShot Mix(const CameraShot& from, const CameraShot& to, float share);
};

struct LastLook {
    glm::vec3 Hero; ///< the one in front
    CameraShot Shot;
};

/// Nothing while nobody is on his feet.
std::optional<LastLook> FindLastLook(const MatchFacade& match);

} // namespace Quarvel
