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
/// He spreads his limbs, by a share; the side to which he tips is -1 for his left one. In the air he rows
/// with them, and on the floor only his head still rolls.
void Sprawl(const CharacterRuntimeInfo& body, float side, float lies, float seconds, float share);

} // namespace Quarvel
