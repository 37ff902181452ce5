// How full the two bars at a milestone of a road are, and whether the player stands there.
#pragma once

#include <optional>

namespace Quarvel {

struct MilestoneProgress {
    std::optional<float> Left, Right; ///< none at an end of the road
    bool ShowsMark = false;
    bool operator==(const MilestoneProgress&) const = default;

    /// Each bar reaches half-way to the neighbour.
    static MilestoneProgress At(float counter, int requiredPoints, std::optional<int> previous,
                                std::optional<int> next);
};

} // namespace Quarvel
