// The second hand on a weapon that is made for two. It changes what is drawn, and nothing else.
#pragma once

#include "presentation/match_views/characters/limb.h"

namespace Quarvel {

/// The left hand goes to the grip, and the weapon comes as near as that takes; or a share of it.
void HoldWithBothHands(const CharacterRuntimeInfo& body, const Engine::SceneObject& grip, float share);

} // namespace Quarvel
