// What the mouse and the fingers do to the interface. A component hears of it by deriving from the handlers
// below. An event starts at the graphic that is hit, and goes to the nearest object, there or above, that has
// a running handler of its kind.
#pragma once

#include <map>

#include "engine/core/event.h"
#include "engine/ui/press_row.h"

namespace Engine::Ui {

enum class PointerButton { Primary, Secondary, Middle };

/// In pixels. There is one for each finger and mouse button, and it stays where it is: a handler may keep its
/// address and read it in later frames.
struct PointerEvent {
    int Id = -1; ///< fingers count from 0; the mouse's buttons are -1, -2 and -3
    PointerButton Button = PointerButton::Primary;
    glm::vec2 Position{0}, PressPosition{0};
    glm::vec2 Delta{0}; ///< in this frame
    glm::vec2 Wheel{0};
    bool IsDragging = false;

    bool IsMouse() const { return Id < 0; }
};

/// All of these above the hit are told, running or not, so that each enter has its exit. A finger enters
/// before it goes down, and exits after it went up.
class IHoverHandler {
public:
    virtual void OnPointerEnter(const PointerEvent& event) = 0;
    virtual void OnPointerExit(const PointerEvent& event) = 0;

protected:
    ~IHoverHandler() = default;
};

class IPressHandler {
public:
    virtual void OnPointerDown(const PointerEvent&) {}
    /// To whoever got the down. When another object takes the pointer for a drag, or the press is called off,
    /// it comes at once, with IsDragging.
    virtual void OnPointerUp(const PointerEvent&) {}
    /// After the up, when the pointer is still over the object.
    virtual void OnPointerClick(const PointerEvent&) {}

protected:
    ~IPressHandler() = default;
};

class IDragHandler {
public:
    /// Otherwise the drag begins with the first movement.
    virtual bool WaitsForThreshold() const { return true; }
    /// The pointer went down, and a drag may follow.
    virtual void OnPotentialDrag(const PointerEvent&) {}
    virtual void OnBeginDrag(const PointerEvent&) {}
    /// In each frame in which the pointer has moved.
    virtual void OnDrag(const PointerEvent& event) = 0;
    virtual void OnEndDrag(const PointerEvent&) {}

protected:
    ~IDragHandler() = default;
};

class IWheelHandler {
public:
    virtual void OnWheel(const PointerEvent& event) = 0;

protected:
    ~IWheelHandler() = default;
};

/// Makes those events of what MainInput says.
class Pointers {
public:
    struct Target {
        SceneObject* Object = nullptr;
        bool IsInteractable = true;
    };
    explicit Pointers(std::function<Target(glm::vec2 point)> findTarget)
        : _findTarget(std::move(findTarget)) {}

    void Update();
    /// Calls off all presses and drags, without a click.
    void Clear();
    /// A pointer at its middle would reach it.
    bool IsInReach(const SceneObject& object) const;

    /// For whoever changes what is clicked.
    PressRow Row;
    /// Any pointer went down: on this object, or beside the interface.
    Event<SceneObject*> Pressed;

private:
    struct Pointer {
        PointerEvent Event;
        Ref<SceneObject> Under, Pressed, Dragged;
        std::vector<Ref<SceneObject>> Entered;
        bool IsDown = false;
    };

    void UpdateMouse();
    void UpdateFingers();
    /// Finds what is under it. While it is down and rests, that is what it has pressed.
    void Aim(Pointer& pointer);
    void Hover(Pointer& pointer, SceneObject* object);
    void Press(Pointer& pointer);
    void Drag(Pointer& pointer);
    void Release(Pointer& pointer);
    void CallOff(Pointer& pointer);

    std::function<Target(glm::vec2)> _findTarget;
    std::map<int, Pointer> _pointers;
    double _frameBefore = 0; ///< its seconds
    std::uint64_t _changesSeen = 0;
    bool _wasMouseOnScreen = false;
};

} // namespace Engine::Ui
