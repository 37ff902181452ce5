#include "client/view_components/bars/milestone_progress.h"

#include "engine/math/numbers.h"

namespace Quarvel {

MilestoneProgress MilestoneProgress::At(float counter, int requiredPoints, std::optional<int> previous,
                                        std::optional<int> next) {
    float here = requiredPoints;
    float start = (here + previous.value_or(requiredPoints)) / 2,
          end = (here + next.value_or(requiredPoints)) / 2;
    MilestoneProgress progress{.ShowsMark = start <= counter && counter < end};
    // Between equal levels this divides by 0: the bar is empty until they are reached, and then full.
    if (previous) progress.Left = Engine::Math::Clamp01((counter - start) / (here - start));
    if (next) progress.Right = Engine::Math::Clamp01((counter - here) / (end - here));
    return progress;
}

} // namespace Quarvel
