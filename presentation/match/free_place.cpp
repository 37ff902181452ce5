#include "presentation/match/free_place.h"

#include <algorithm>
#include <limits>
#include <optional>

#include "engine/time/frame_loop.h"

namespace Quarvel {

using namespace Engine;

namespace {

bool Meet(const Ui::Box& one, const Ui::Box& other) {
    return !one.Within(other).IsEmpty();
}

/// Higher up a sign would sooner be another's than beside its place.
float CostOf(glm::vec2 way, glm::vec2 before, const Ui::Box& home, const Boxes& unwanted) {
    constexpr float most = 30, each = 20, up = 2.5f;
    const Ui::Box box = home.Moved(way);
    const auto met = std::ranges::count_if(unwanted, [&](const Ui::Box& other) { return Meet(other, box); });
    return std::abs(way.x) + up * std::abs(way.y) + std::min(glm::distance(way, before), most) +
           each * static_cast<float>(met);
}

/// To its place, to where it is, and to where it just touches what is there.
std::vector<float> FindWays(int axis, const Ui::Box& home, float before, const Boxes& others,
                            const Ui::Box& reach) {
    constexpr float clearance = 1; // or they would seem to meet as sums are rounded
    std::vector<float> ways{std::clamp(0.0f, reach.Min[axis], reach.Max[axis]), before};
    for (const Ui::Box& other : others)
        for (const float way :
             {other.Max[axis] - home.Min[axis] + clearance, other.Min[axis] - home.Max[axis] - clearance})
            if (way > reach.Min[axis] && way < reach.Max[axis]) ways.push_back(way);
    return ways;
}

} // namespace

bool IsOver(const Ui::Box& box, const Boxes& others) {
    return std::ranges::any_of(others, [&](const Ui::Box& other) { return Meet(other, box); });
}

bool FindPlace(Stand& stand, const Ui::Box& home, const Neighbours& around, const Ui::Box& reach) {
    constexpr float toReturn = 1, toClear = 0.3f, clearly = 5; // the first two in seconds
    constexpr float far = 60;                                  // by then he has left what was in its way
    const float moved = glm::distance(std::exchange(stand.Home, home.Center()), home.Center());
    const glm::vec2 now = glm::clamp(stand.Way, reach.Min, reach.Max);
    const bool isFree = !IsOver(home.Moved(now), around.Taken);
    const float cost = CostOf(now, now, home, around.Unwanted);
    if (isFree) stand.Way = now;
    if (isFree && cost == 0) {
        stand.BetterFor = 0;
        return true;
    }

    Boxes near;
    const Ui::Box room{home.Min + reach.Min, home.Max + reach.Max};
    for (const Boxes* boxes : {&around.Taken, &around.Unwanted})
        std::ranges::copy_if(*boxes, std::back_inserter(near),
                             [&](const Ui::Box& box) { return Meet(box, room); });
    const std::vector<float> heights = FindWays(Ui::Y, home, now.y, near, reach);
    std::optional<glm::vec2> best;
    float least = isFree ? cost : std::numeric_limits<float>::max();
    for (const float x : FindWays(Ui::X, home, now.x, near, reach))
        for (const float y : heights) {
            const glm::vec2 way(x, y);
            if (std::abs(x) + std::abs(y) >= least) continue;
            const float its = CostOf(way, now, home, around.Unwanted);
            if (its >= least || IsOver(home.Moved(way), around.Taken)) continue;
            least = its;
            best = way;
        }
    stand.BetterFor = best && cost - least > clearly ? stand.BetterFor + FrameTime() + moved / far : 0;
    const float patience = IsOver(home.Moved(now), around.Unwanted) ? toClear : toReturn;
    if (best && (!isFree || stand.BetterFor > patience)) stand = {.Way = *best, .Home = stand.Home};
    return isFree || best;
}

} // namespace Quarvel
