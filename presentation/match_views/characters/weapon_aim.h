#pragma once

#include "foundation/characters/character.h"

namespace Quarvel {

/// The right hand turns until what it holds points at a place in the world; by a share of the way. The pose
/// below it may lean, kick or run.
void PointWeapon(const CharacterRuntimeInfo& body, const Engine::SceneObject& muzzle, glm::vec3 target,
                 float share);

} // namespace Quarvel
