// All canvases that are running, as one: what lies where, and the work of each frame. It starts with the
// first canvas and needs no display.
#pragma once

#include "engine/ui/graphic.h"
#include "engine/ui/pointers.h"

namespace Engine::Ui {

class Canvas;

class Interface {
public:
    struct Item {
        Ui::Graphic* Graphic;
        Ui::Surroundings Surroundings;
    };
    /// From back to front. It holds until the next call.
    const std::vector<Item>& Graphics();

    /// The object whose graphic a pointer at this pixel would hit, or null, as everywhere off the screen.
    SceneObject* ObjectAt(glm::vec2 point) { return TargetAt(point).Object; }
    Ui::Pointers::Target TargetAt(glm::vec2 point);
    /// The objects of all graphics that take pointers where the mouse is, covered or not; the topmost first.
    std::vector<SceneObject*> RaycastMouse();
    /// Calls off all presses and drags, without a click.
    void ClearInput() { Pointers.Clear(); }
    /// Follows the screen and lays out what has changed. Each frame does it late, and again before drawing.
    void Settle();

    Ui::Pointers Pointers{[this](glm::vec2 point) { return TargetAt(point); }};

private:
    friend class Canvas;
    friend Interface& MainInterface();

    Interface();
    void Add(Canvas& canvas) { _canvases.push_back(&canvas); }
    void Remove(Canvas& canvas) { std::erase(_canvases, &canvas); }
    void Gather(const Rect& rect, Surroundings surroundings);

    std::vector<Canvas*> _canvases;
    std::vector<Item> _items;
    std::vector<Subscription> _subscriptions;
};

Interface& MainInterface();

} // namespace Engine::Ui
