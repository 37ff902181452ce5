// Who falls, lies or gets up touches the floor with all of his body, and nothing of that is in it.
#pragma once

#include "foundation/characters/character.h"

namespace Quarvel {

class LevelDressing;

/// The hips rise on what is below them, and the feet stay. Limbs and head bend up from the floor.
void KeepAboveFloor(const CharacterRuntimeInfo& body, const LevelDressing& floors);
/// The same for tails and whatever else hangs on him, once it has swung.
void KeepLooseAboveFloor(const CharacterRuntimeInfo& body, const LevelDressing& floors);

} // namespace Quarvel
