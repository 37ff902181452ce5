// What bars and markers on the canvas of a match share as they make way for each other.
#pragma once

#include "engine/math/steering.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/rect.h"
#include "presentation/match/canvas_system.h"

namespace Quarvel {

/// To where an element belongs. Nothing jumps when two meet.
inline void Follow(glm::vec2& shift, glm::vec2 goal) {
    shift = Engine::Math::Approach(shift, goal, 18, Engine::FrameTime());
}

inline glm::vec2 Along(int axis, float way) {
    glm::vec2 move(0);
    move[axis] = way;
    return move;
}

inline void MoveBy(const CanvasElement& element, glm::vec2 way) {
    Engine::Ui::Rect& rect = element.Target->ElementRect();
    rect.SetAnchoredPosition(rect.AnchoredPosition() + way);
}

inline Engine::Ui::Box BoxOf(const CanvasElement& element) {
    const Engine::Ui::Rect& rect = element.Target->ElementRect();
    return Engine::Ui::Box::Around(rect.AnchoredPosition(), rect.Size());
}

/// As in the last frame but for those who have clearly passed each other.
void Sort(auto& elements, float clearly, const auto& place) {
    std::ranges::stable_sort(elements, {}, [](const auto& element) { return element.Owner->Rank; });
    for (std::size_t i = 1; i < elements.size(); i++)
        for (std::size_t k = i; k > 0 && place(elements[k]) + clearly < place(elements[k - 1]); k--)
            std::swap(elements[k], elements[k - 1]);
    for (std::size_t i = 0; i < elements.size(); i++)
        elements[i].Owner->Rank = i;
}

} // namespace Quarvel
