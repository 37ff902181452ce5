// Finds what lies below a place, or above it, without a look at all of the level.
#pragma once

#include <span>
#include <vector>

#include "engine/rendering/bounds.h"

namespace Quarvel {

class GroundGrid {
public:
    /// The things are called by their numbers in the list. Empty ones lie nowhere.
    explicit GroundGrid(const std::vector<Engine::Bounds>& things = {});
    /// Those that may be there, seen from above, in their order.
    std::span<const int> At(const glm::vec3& place) const;

private:
    glm::vec2 _corner{0};
    glm::ivec2 _size{0};
    /// Of each square metre, row by row, its first one among the things; and the end.
    std::vector<int> _firsts, _things;
};

} // namespace Quarvel
