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

/// One of those that keep apart, where it goes.
struct Bar {
    CanvasElement* Owner;
    Ui::Box Box;
    float Shift = 0;

    void Move(float way) {
        Box = Box.Moved({0, way});
        Shift += way;
    }
};
using Bars = std::vector<Bar>;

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
    for (std::size_t before = 0; before < moved; before++) {
        const Ui::Box& other = bars[before].Box;
        const float way = isUp ? other.Max.y - bar.Box.Min.y : other.Min.y - bar.Box.Max.y;
        if ((isUp ? way <= 0 : way >= 0) || bar.Box.Within(other).IsEmpty()) continue;
        bar.Move(way);
        before = -1; // there it may meet another
    }
}

/// From below to above, as in the last frame but for those who have clearly passed each other.
void Sort(Bars& bars) {
    constexpr float clearly = 12;
    std::ranges::stable_sort(bars, {}, [](const Bar& bar) { return bar.Owner->Rank; });
    for (std::size_t i = 1; i < bars.size(); i++)
        for (std::size_t k = i; k > 0 && bars[k].Box.Min.y + clearly < bars[k - 1].Box.Min.y; k--)
            std::swap(bars[k], bars[k - 1]);
    for (std::size_t i = 0; i < bars.size(); i++)
        bars[i].Owner->Rank = i;
}

/// The player's own has its place, then that of whom he aims at.
void StackUp(Bars& bars, const CanvasElement* aimedAt) {
    Sort(bars);
    std::ranges::stable_sort(bars, {}, [&](const Bar& bar) {
        return bar.Owner->Target->IsOwn() ? 0 : bar.Owner == aimedAt ? 1 : 2;
    });
    for (std::size_t i = 0; i < bars.size(); i++)
        MoveOff(bars, i, true);
}

void KeepBelow(Bars& bars, const std::vector<Ui::Box>& ceilings) {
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

/// Nothing lies over whom the player aims at, nor over his own hero, and marks of places over nobody.
void TellWhoCovers(const CanvasElements& elements, const Bars& bars, const CanvasElement* aimedAt) {
    const auto own = std::ranges::find_if(bars, [](const Bar& bar) { return bar.Owner->Target->IsOwn(); });
    for (const auto& element : elements) {
        if (!element->Target || !element->State || element->Target->IsOwn()) continue;
        auto isOver = [box = BoxOf(*element).Moved(element->Origin)](const Ui::Box& other) { return !other.Within(box).IsEmpty(); };
        const bool isOverTarget =
            aimedAt != element.get() &&
            ((aimedAt && isOver(aimedAt->Body)) || (own != bars.end() && isOver(own->Owner->Body)));
        auto isOverHero = [&](const Bar& bar) { return isOver(bar.Box) || isOver(bar.Owner->Body); };
        const bool isBar = element->Target->KeepsApart();
        element->State->SetCovering(isOverTarget || (!isBar && std::ranges::any_of(bars, isOverHero)));
    }
}

} // namespace

void KeepBarsApart(const CanvasElements& elements, const std::vector<Ui::Box>& ceilings) {
    Bars bars = FindBars(elements);
    TellWhoIsCrowded(bars);
    for (Bar& bar : bars)
        bar.Box.Max.y += bar.Owner->Target->Headroom();
    const CanvasElement* aimedAt = FindAim(bars);
    StackUp(bars, aimedAt);
    KeepBelow(bars, ceilings);
    for (const Bar& bar : bars) {
        Follow(bar.Owner->Shift.y, bar.Shift);
        MoveBy(*bar.Owner, bar.Owner->Shift);
    }
    TellWhoCovers(elements, bars, aimedAt);
}

void SpreadAlongEdges(const CanvasElements& elements, glm::vec2 canvasSize) {
    struct Marker {
        CanvasElement* Owner;
        int Along; ///< the axis
        Ui::Box Box;
    };
    std::vector<Marker> markers;
    for (const auto& element : elements) {
        if (!element->Target || !element->IsAtEdge) continue;
        const Ui::Box box = BoxOf(*element);
        const glm::vec2 room = (canvasSize - box.Size()) / 2.0f - glm::abs(box.Center());
        markers.push_back({element.get(), room.x < room.y ? 1 : 0, box.Grown(-10)});
    }
    // The outer ones stay, so that nobody is pushed off the screen.
    std::ranges::sort(markers, std::greater(),
                      [](const Marker& marker) { return std::abs(marker.Box.Center()[marker.Along]); });
    for (std::size_t i = 0; i < markers.size(); i++) {
        auto& [element, along, box] = markers[i];
        glm::vec2 shift(0);
        for (std::size_t outer = 0; outer < i; outer++) {
            const Ui::Box& other = markers[outer].Box;
            if (box.Moved(shift).Within(other).IsEmpty()) continue;
            shift[along] = box.Center()[along] < 0 ? other.Max[along] - box.Min[along]
                                                   : other.Min[along] - box.Max[along];
        }
        Follow(element->Shift, shift);
        box = box.Moved(shift);
        MoveBy(*element, element->Shift);
    }
}

} // namespace Quarvel
