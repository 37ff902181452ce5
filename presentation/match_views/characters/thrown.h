// Whomever a blow throws physics make a heap. So he is drawn like a star, with his head up until he lies, and
// the eye sees all of him.
#pragma once

#include "foundation/characters/character.h"

namespace Quarvel {

/// Whether the eye sees who has these hips from before, rather than from behind.
bool FacesEye(const glm::quat& hips);
/// How his hips are turned in the air: upright in the picture, but for so many degrees to its right.
glm::quat Thrown(bool facesEye, float tilt);
/// How they are turned when he lies on his back or on his face, whichever is nearer.
glm::quat Flat(const glm::quat& hips);
/// How far who has his hips so many metres above the floor lies on it.
float LiesAt(float height);
/// By how many degrees who lies turns for the eye to see all of him, rather than his head before the rest.
float AcrossPicture(const glm::quat& lying);

struct Sprawl {
    float Side = 1;     ///< to which he tips: -1 is his left one
    float Lies = 0;     ///< a share; until then he flies
    float Seconds = 0;  ///< since he was thrown
    float Landed = 10;  ///< seconds since he hit the floor
    glm::vec3 Speed{0}; ///< of his flight

    /// He spreads his limbs, by a share. In the air he kicks, and they are left behind. On the floor they
    /// come down after him, and then he wriggles.
    void Apply(const CharacterRuntimeInfo& body, float share) const;
};

} // namespace Quarvel
