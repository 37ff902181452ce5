#include "presentation/match/canvas_elements.h"

#include "engine/math/steering.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/rect.h"
#include "presentation/match/canvas_system.h"

namespace Quarvel {

using namespace Engine;

namespace {

/// To where an element belongs. Nothing jumps when two meet.
template<class Value>
void Follow(Value& shift, const Value& goal) {
    shift = Math::Approach(shift, goal, 18, FrameTime());
}

void MoveBy(const CanvasElement& element, glm::vec2 way) {
    Ui::Rect& rect = element.Target->ElementRect();
    rect.SetAnchoredPosition(rect.AnchoredPosition() + way);
}

Ui::Box BoxOf(const CanvasElement& element, float scale = 1) {
    const Ui::Rect& rect = element.Target->ElementRect();
    return Ui::Box::Around(rect.AnchoredPosition(), rect.Size() * scale);
}

/// One of those that keep apart, where it goes. Markers do so along their edge.
struct Bar {
    CanvasElement* Owner;
    Ui::Box Box;
    int Axis = 1;
    float Shift = 0;

    void Move(float way) {
        glm::vec2 move(0);
        move[Axis] = way;
        Box = Box.Moved(move);
        Shift += way;
    }
};
using Bars = std::vector<Bar>;
using Boxes = std::vector<Ui::Box>;

Bars FindBars(const CanvasElements& elements) {
    Bars bars;
    for (const auto& element : elements) {
        if (!element->Target || !element->Target->KeepsApart()) continue;
        const Ui::Box box = BoxOf(*element, element->Target->Scale());
        // What is level with the eye has no place on the screen.
        if (std::isfinite(box.Min.y)) bars.push_back({element.get(), box});
    }
    return bars;
}

/// Who has company keeps it until he is clearly alone.
void TellWhoIsCrowded(const Bars& bars) {
    for (const Bar& bar : bars) {
        const Ui::Box company = bar.Box.Grown(bar.Owner->IsCrowded ? 48 : 24);
        bar.Owner->IsCrowded = std::ranges::any_of(bars, [&](const Bar& other) {
            return &other != &bar && !other.Owner->Target->IsOwn() && !company.Within(other.Box).IsEmpty();
        });
        if (bar.Owner->State) bar.Owner->State->SetCrowded(bar.Owner->IsCrowded);
    }
}

/// Null if the player aims at nobody.
const CanvasElement* FindAim(const Bars& bars) {
    const CanvasElement* nearest = nullptr;
    for (const Bar& bar : bars) {
        if (!bar.Owner->Target->IsAimedAt()) continue;
        if (!nearest || bar.Owner->Distance < nearest->Distance) nearest = bar.Owner;
    }
    return nearest;
}

/// Moves a bar on, up or down, until it meets none of those before it.
void MoveOff(Bars& bars, std::size_t moved, bool isUp) {
    Bar& bar = bars[moved];
    const int axis = bar.Axis;
    for (std::size_t before = 0; before < moved; before++) {
        const Ui::Box& other = bars[before].Box;
        const float way = isUp ? other.Max[axis] - bar.Box.Min[axis] : other.Min[axis] - bar.Box.Max[axis];
        if ((isUp ? way <= 0 : way >= 0) || bar.Box.Within(other).IsEmpty()) continue;
        bar.Move(way);
        before = -1; // there it may meet another
    }
}

/// As in the last frame but for those who have clearly passed each other.
void Sort(Bars& bars, const auto& place) {
    constexpr float clearly = 12;
    std::ranges::stable_sort(bars, {}, [](const Bar& bar) { return bar.Owner->Rank; });
    for (std::size_t i = 1; i < bars.size(); i++)
        for (std::size_t k = i; k > 0 && place(bars[k]) + clearly < place(bars[k - 1]); k--)
            std::swap(bars[k], bars[k - 1]);
    for (std::size_t i = 0; i < bars.size(); i++)
        bars[i].Owner->Rank = i;
}

/// What the player's own bar keeps free above and below. With another there, both would seem to be his.
constexpr float FreeAboveOwn = 36, FreeBelowOwn = 24;

/// Who stands right behind the player's hero has his bar below the hero's own, until he has clearly passed.
bool IsBelowOwn(const Bars& bars, const Bar& bar) {
    if (!bars[0].Owner->Target->IsOwn() || &bar == &bars[0]) return false;
    auto place = [](const Bar& any) { return any.Owner->Target->ElementRect().AnchoredPosition().y; };
    return place(bar) < place(bars[0]) + FreeAboveOwn + (bar.Owner->Shift.y < 0 ? 16 : 4);
}

/// The player's own has its place, then that of whom he aims at, then those that show more than health.
void StackUp(Bars& bars, const CanvasElement* aimedAt) {
    Sort(bars, [](const Bar& bar) { return bar.Box.Min.y; }); // from below to above
    std::ranges::stable_sort(bars, {}, [&](const Bar& bar) {
        const ICanvasTargetObject& target = *bar.Owner->Target;
        return target.IsOwn() ? 0 : bar.Owner == aimedAt ? 1 : target.Headroom().y > 0 ? 2 : 3;
    });
    for (std::size_t i = 0; i < bars.size(); i++)
        MoveOff(bars, i, !IsBelowOwn(bars, bars[i]));
}

void KeepBelow(Bars& bars, const Boxes& ceilings) {
    std::ranges::sort(bars, std::greater(), [](const Bar& bar) { return bar.Box.Max.y; });
    for (std::size_t i = 0; i < bars.size(); i++) {
        const Ui::Box& box = bars[i].Box;
        float way = 0;
        for (const Ui::Box& ceiling : ceilings)
            if (ceiling.Min.x < box.Max.x && box.Min.x < ceiling.Max.x)
                way = std::min(way, ceiling.Min.y - box.Max.y);
        bars[i].Move(way);
        MoveOff(bars, i, false);
    }
}

/// How far a box must rise until it is over nobody and no bar, or further than `most`.
float WayUp(const Ui::Box& box, const Bars& bars, float most) {
    float way = 0;
    for (std::size_t i = 0; i < bars.size() && way <= most; i++)
        for (const Ui::Box& other : {bars[i].Box, bars[i].Owner->Body}) {
            if (other.Within(box.Moved({0, way})).IsEmpty()) continue;
            constexpr float step = 1; // at least, or roundings would keep it there for ever
            way = std::max(way + step, other.Max.y - box.Min.y);
            i = -1; // there it may meet another
            break;
        }
    return way;
}

/// How far the mark of a place may rise within its canvas: not at all at the edge, where it only points the
/// way.
float RoomAbove(const CanvasElement& mark) {
    constexpr float most = 100; // higher up it would seem to mark what is behind
    const float top = mark.Target->ElementRect().Parent()->Size().y / 2;
    return mark.IsAtEdge ? 0 : std::clamp(top - BoxOf(mark).Max.y, 0.0f, most);
}

/// The mark of a place stays on the line above it, where it rises over the heroes there. Without room for
/// that it stays as high as it is. It sinks only after a while, or it would bob as they fight. Says whether
/// it is free.
bool TryRise(CanvasElement& mark, const Bars& bars) {
    constexpr float patience = 1; // seconds
    const Ui::Box box = BoxOf(mark).Moved(mark.Origin);
    const float room = RoomAbove(mark), way = WayUp(box, bars, room);
    const bool isLower = way < mark.Rise;
    mark.CouldSinkFor = isLower ? mark.CouldSinkFor + FrameTime() : 0;
    if (way <= room && (!isLower || mark.CouldSinkFor > patience)) mark.Rise = way;
    mark.Rise = std::min(mark.Rise, room);
    const glm::vec2 up(0, mark.Rise);
    mark.Detour += up;
    MoveBy(mark, up);
    return WayUp(box.Moved(up), bars, 0) == 0;
}

/// Nothing lies over whom the player aims at, nor over his own hero, and marks of places over nobody. Nothing
/// peeps out from below a key.
void TellWhoCovers(const CanvasElements& elements, const Bars& bars, const Boxes& keys,
                   const CanvasElement* aimedAt) {
    const auto own = std::ranges::find_if(bars, [](const Bar& bar) { return bar.Owner->Target->IsOwn(); });
    for (const auto& element : elements) {
        if (!element->Target || !element->State || element->Target->IsOwn()) continue;
        if (element->Target->IsOfPlace()) {
            element->State->SetCovering(element->IsMarker && !TryRise(*element, bars));
            continue;
        }
        constexpr float margin = 3; // so that it steps back as they meet
        const Ui::Box box = BoxOf(*element, element->Target->Scale()).Grown(margin);
        auto isOver = [&](const Ui::Box& other) { return !other.Within(box).IsEmpty(); };
        element->State->SetCovering((own != bars.end() && isOver(own->Owner->Body)) ||
                                    (aimedAt && aimedAt != element.get() && isOver(aimedAt->Body)) ||
                                    std::ranges::any_of(keys, isOver));
    }
}

} // namespace

void KeepBarsApart(const CanvasElements& elements, const Boxes& ceilings, const Boxes& keys) {
    constexpr float gap = 4; // or those of heroes in one line would read as one
    Bars bars = FindBars(elements);
    TellWhoIsCrowded(bars);
    for (Bar& bar : bars) {
        const glm::vec2 above = bar.Owner->Target->Headroom();
        const float wider = std::max((above.x - bar.Box.Size().x) / 2, 0.f);
        bar.Box.Min.x -= wider;
        bar.Box.Max += glm::vec2(wider, above.y + gap);
        if (!bar.Owner->Target->IsOwn()) continue;
        bar.Box.Min.y -= FreeBelowOwn;
        bar.Box.Max.y += FreeAboveOwn;
    }
    const CanvasElement* aimedAt = FindAim(bars);
    StackUp(bars, aimedAt);
    KeepBelow(bars, ceilings);
    for (const Bar& bar : bars) {
        Follow(bar.Owner->Shift.y, bar.Shift);
        MoveBy(*bar.Owner, bar.Owner->Shift);
    }
    TellWhoCovers(elements, bars, keys, aimedAt);
}

namespace {

/// Whether something covers the way between two places that are both free.
bool IsAcross(const Boxes& covers, glm::vec2 from, glm::vec2 to) {
    const Ui::Box way = Ui::Box::Around((from + to) / 2.0f, glm::abs(to - from)).Grown(1);
    return std::ranges::any_of(
        covers, [&](const Ui::Box& cover) { return !cover.Contains(from) && !cover.Within(way).IsEmpty(); });
}

/// It moves with whom it makes way for, and glides only where it would jump. Past what would cover it on the
/// way it does jump, and comes in anew.
void Place(CanvasElement& marker, glm::vec2 shift, const Boxes& covers) {
    const glm::vec2 way = marker.Detour + shift, step = way - std::exchange(marker.Shift, way);
    const glm::vec2 goal = marker.Target->ElementRect().AnchoredPosition() + shift;
    const glm::vec2 before = marker.Before.value_or(goal);
    if (!marker.Before) marker.Behind = glm::vec2(0);
    // A detour may also hold it in its place, while that of its owner moves on.
    auto isJump = [](glm::vec2 move) { return glm::length(move) > 12; };
    if (marker.Before && isJump(step) && isJump(goal + marker.Behind - before)) {
        const bool isPast = IsAcross(covers, before, goal);
        marker.Behind = isPast ? glm::vec2(0) : marker.Behind - step;
        if (isPast && marker.State) marker.State->SetVisible(false);
    }
    Follow(marker.Behind, glm::vec2(0));
    MoveBy(marker, shift + marker.Behind);
    marker.Before = goal + marker.Behind;
}

} // namespace

void SpreadMarkers(const CanvasElements& elements, const Boxes& covers, glm::vec2 canvasSize) {
    Bars markers;
    for (const auto& element : elements) {
        if (!element->Target || !element->IsMarker) {
            element->Before.reset();
            continue;
        }
        const Ui::Box box = BoxOf(*element);
        const glm::vec2 room = (canvasSize - box.Size()) / 2.0f - glm::abs(box.Center());
        markers.push_back({element.get(), box.Grown(-8), room.x < room.y ? 1 : 0});
    }
    // Those nearer to a corner stay, so that nobody is pushed off the screen.
    Sort(markers, [&](const Bar& marker) {
        return canvasSize[marker.Axis] / 2 - std::abs(marker.Box.Center()[marker.Axis]);
    });
    // The mark of a place that is in view stays there, and the others make way.
    auto isInPlace = [](const Bar& marker) {
        return marker.Owner->Target->IsOfPlace() && !marker.Owner->IsAtEdge;
    };
    std::ranges::stable_partition(markers, isInPlace);
    const std::size_t first = covers.size();
    for (const Ui::Box& cover : covers)
        markers.insert(markers.begin(), Bar{nullptr, cover});
    for (std::size_t i = first; i < markers.size(); i++) {
        Bar& marker = markers[i];
        const auto met = std::find_if(markers.begin() + first, markers.begin() + i, [&](const Bar& outer) {
            return !marker.Box.Within(outer.Box).IsEmpty();
        });
        if (!isInPlace(marker) && met != markers.begin() + i)
            MoveOff(markers, i, met->Box.Center()[marker.Axis] < 0);

        glm::vec2 shift(0);
        shift[marker.Axis] = marker.Shift;
        Place(*marker.Owner, shift, covers);
    }
}

} // namespace Quarvel
