// Browsing in a ring: past the last comes the first.
#pragma once

#include <algorithm>
#include <vector>

namespace Quarvel {

constexpr int WrapAround(int index, int count) {
    return index >= count ? 0 : index < 0 ? count - 1 : index;
}

/// The id so many steps from the current one. One that isn't in the ring stands before the first.
inline int Neighbour(const std::vector<int>& ring, int current, int steps) {
    if (ring.empty()) return current;
    auto found = std::ranges::find(ring, current);
    int index = found == ring.end() ? -1 : int(found - ring.begin());
    return ring[WrapAround(index + steps, int(ring.size()))];
}

} // namespace Quarvel
