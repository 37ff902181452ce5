// Objects of a level that fall to pieces when they have no health left. The pieces are there from the start,
// switched off.
#pragma once

#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

struct BreakableObjectTag {};

/// An element of a buffer: a piece, and where it belongs in the whole.
struct BreakableObjectBrokenPart {
    Engine::Entity Entity;
    bool IsStatic = false; ///< it stays where it is
    glm::vec3 PositionOffset{0};
    glm::vec3 RotationOffset{0}; ///< degrees about x, y and z more than the whole
};

} // namespace Quarvel::Gameplay::Core::Logic
