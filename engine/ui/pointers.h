// What the mouse and the fingers do to the interface. A component hears of it by deriving from the handlers
// below. An event starts at the graphic that is hit, and goes to the nearest object, there or above, that has
// a running handler of its kind.
#pragma once

#include <map>

#include "engine/core/event.h"
#include "engine/scenes/scene_object.h"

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

    // Whoever clicks twice, or on and on, at one place means what lay there when he began. That another
    // control has come to lie there is seen by itself. These tell the rest.

    /// The same control does something else by now: the second press of a double click doesn't count.
    void IgnoreSecondPress() { _row.IsSpent = true; }
    /// A page goes: who clicks there once more, a moment later, means the page and not what comes after it.
    void IgnoreSecondPressBelow();
    /// The same if the last press was on something in there.
    void IgnoreSecondPressIn(const SceneObject& part);
    /// Something new covers the place: once the double click is over, he may click on there.
    void GoOnInFront() { _row.IsSpent = true, _row.HasTarget = false, _cameInFront = _clock; }
    /// For whoever hears of presses beside the interface: the last one doesn't count.
    bool IsLastPressIgnored() const { return _isLastPressIgnored; }
    /// False while what has come in front, or under the resting mouse, is so new that a click isn't meant
    /// for it, and for as long as he clicks on and on since before.
    bool IsTargetKnown() const;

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
    /// Finds what is under it.
    void Aim(Pointer& pointer);
    void Hover(Pointer& pointer, SceneObject* object);
    void Press(Pointer& pointer);
    /// The press is one of a row, and what it would reach isn't what the row began with.
    bool IsStray(const Pointer& pointer);
    bool IsRowsTarget(SceneObject* under);
    void Drag(Pointer& pointer);
    void Release(Pointer& pointer);
    void CallOff(Pointer& pointer);

    std::function<Target(glm::vec2)> _findTarget;
    std::map<int, Pointer> _pointers;
    /// Of presses at one place, without a rest. Its times are of _clock.
    struct Row {
        glm::vec2 Place{0};
        int Presses = 0;
        double Began = 0, WentOn = 0, LastCounted = 0, PageWent = 0;
        bool IsSpent = false, HasPageGone = false;
        bool HasTarget = false, IsBesideInterface = false;
        Ref<SceneObject> Target; ///< the first thing that it has pressed
    } _row;
    double _clock = 0;        ///< real time, but a frame that hangs doesn't part the clicks of a double click
    double _cameByItself = 0; ///< when what is under the mouse did so; 0 if the mouse went there
    double _cameInFront = 0;
    bool _isLastPressIgnored = false;
    std::uint64_t _changesSeen = 0;
    bool _wasMouseOnScreen = false;
};

} // namespace Engine::Ui
