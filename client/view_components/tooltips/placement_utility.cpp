/*
 * Turns a wanted side and the sizes of tooltip, target and canvas into a pivot, a position and a
 * tail shift. SetPosition comes first: it settles Auto, puts the pivot on the target and may swap
 * left and right. CorrectPosition then changes that result in place, and needs its Place to know
 * which pushes the tail must make up for.
 */
#include "client/view_components/tooltips/placement_utility.h"

namespace Quarvel {

using Engine::Ui::Box;

// The point of the tooltip that touches the target, as a fraction of its size. Above the target
// (Top) that is the middle of the lower edge, {0.5, 0}.
glm::vec2 PlacementUtility::GetPivot(Place place) {
    switch (place) {
    case Place::Top:
        return {0.5f, 0};
    case Place::Right:
        return {0, 0.5f};
    case Place::Bottom:
        return {0.5f, 1};
    case Place::Left:
        return {1, 0.5f};
    case Place::TopRight:
        return {0, 0};
    default:
        return {0.5f, 0.5f};
    }
}

Place PlacementUtility::GetTailPlace(Place place) {
    switch (place) {
    case Place::CenterBelow:
        return Place::Bottom;
    case Place::CenterAbove:
    case Place::TopRight:
        return Place::Top;
    case Place::CenterLeft:
        return Place::Left;
    case Place::CenterRight:
        return Place::Right;
    default:
        return place;
    }
}

// A side that was set passes unchanged. Auto tries Top, Left and Bottom in that order, and takes
// Right without a test. With offset 20 the margin is 50: a tooltip 100 high over a target 80 wide
// at y 400 needs 100 + 40 + 400 = 540, within 600 - 50, so Top is chosen; at y 420 it isn't.
Place PlacementUtility::GetNormalizePlace(Place source, glm::vec2 tooltipSize, const Box& target,
                                          glm::vec2 canvas, float offset) {
    if (source != Place::Auto) return source;
    // The target's half width in the vertical test, and the other way round, are meant so.
    glm::vec2 half = target.Size() / 2.f;
    float margin = offset + 30;
    if (tooltipSize.y + half.x + target.Min.y <= canvas.y - margin) return Place::Top;
    if (target.Min.x - half.y - tooltipSize.x > margin) return Place::Left;
    if (target.Min.y - half.y - tooltipSize.y > margin) return Place::Bottom;
    return Place::Right;
}

TooltipPlacement PlacementUtility::SetPosition(glm::vec2 tooltipSize, const Box& target, glm::vec2 canvas,
                                               const UpdatePlacementData& data) {
    using enum Place;
    Place place = GetNormalizePlace(data.Place, tooltipSize, target, canvas, data.MinRequiredVerticalSpace);
    glm::vec2 offset = data.Offset;
    if (data.Place == Auto && place == Top) offset.y = -offset.y;
    // One minus the pivot is the opposite point on the target. For Top, a target at {100, 100} of
    // size {40, 20} gives {120, 120}, its upper middle. The Center places get {0.5, 0.5} there, so
    // they start from the target's centre, while their tail place still decides the pivot.
    TooltipPlacement placement{place, GetPivot(GetTailPlace(place)),
                               target.Min + (1.f - GetPivot(place)) * target.Size() + offset};
    if (data.Place == Auto || data.Mirrored) return placement;

    bool isRight = place == Right || place == CenterRight || place == TopRight,
         isLeft = place == Left || place == CenterLeft;
    float free = isRight ? canvas.x - placement.Position.x : placement.Position.x;
    if ((isRight || isLeft) && target.Size().x > free) {
        placement.Place = place == CenterRight  ? CenterLeft
                          : place == CenterLeft ? CenterRight
                          : isRight             ? Left
                                                : Right;
        placement.Position.x -= 2 * offset.x;
    }
    return placement;
}

void PlacementUtility::CorrectPosition(TooltipPlacement& placement, glm::vec2 tooltipSize, glm::vec2 canvas,
                                       std::optional<glm::vec2> tailSize) {
    using enum Place;
    // These names refer into the caller's placement, so each move below changes it directly.
    auto& [place, pivot, position, tailShift] = placement;
    Place side = GetTailPlace(place);
    // TopRight is neither of the two, so sideways pushes carry its tail along.
    bool isBeside = side == Left || side == Right, isAboveOrBelow = !isBeside && place != TopRight;
    auto move = [&position = position, &tailShift = tailShift](glm::vec2 way, bool tailStays) {
        position += way;
        if (tailStays) tailShift -= way;
    };
    glm::vec2 before = tooltipSize * pivot, behind = tooltipSize - before;
    move({0, std::max(-position.y, 0.f)}, !isAboveOrBelow);
    move({0, std::min(canvas.y - position.y - behind.y, 0.f)}, isBeside);
    // A tooltip 200 wide with its pivot in the middle needs 100 to its left. At x 80 it moves 20
    // to the right, and the tail shifts by -20 to stay at the target.
    move({std::max(before.x - position.x, 0.f), 0}, isAboveOrBelow);
    move({std::min(canvas.x - position.x - behind.x, 0.f), 0}, isAboveOrBelow);
    // Only the plain sides make room for the tail. The factor points away from the target: {0, 1}
    // for Top, {1, 0} for Right.
    if (tailSize && place == side) position += (1.f - 2.f * GetPivot(place)) * *tailSize;
}

} // namespace Quarvel
