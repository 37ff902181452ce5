/*
 * Turns the mouse and touches of a frame into hover, press, drag and wheel calls on interface
 * objects. Each mouse button and each finger has a Pointer, the buttons under the ids -1 to -3.
 * Aim comes first, as Press and Release rely on the Under that it sets; then follow Press or Drag,
 * and Release or CallOff. Only Release can send a click, while CallOff ends a press without one.
 * Handlers run in the midst of this, so Pressed and Dragged are emptied before the calls that end
 * them.
 */
#include "engine/ui/pointers.h"

#include "engine/core/log.h"
#include "engine/input/input.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/rect.h"

namespace Engine::Ui {

namespace {

template<class Handler>
std::vector<Ref<SceneComponent>> HandlersOf(const SceneObject* object) {
    std::vector<Ref<SceneComponent>> handlers;
    if (object == nullptr) return handlers;
    for (const auto& component : object->Components()) {
        // A component that isn't running still hears of hovering, so one that stopped while the
        // pointer was on it gets its exit.
        bool hears = component->IsRunning() || std::is_same_v<Handler, IHoverHandler>;
        if (hears && dynamic_cast<Handler*>(component.get())) handlers.push_back(component.get());
    }
    return handlers;
}

template<class Handler>
SceneObject* Nearest(SceneObject* object) {
    while (object && HandlersOf<Handler>(object).empty())
        object = object->Parent();
    return object;
}

template<class Handler>
void Send(const Ref<SceneObject>& object, void (Handler::*receive)(const PointerEvent&),
          const PointerEvent& event) {
    // The handlers are gathered before the first call, and each is checked again before its own,
    // as an earlier one may have destroyed it.
    for (const Ref<SceneComponent>& handler : HandlersOf<Handler>(object.Get())) {
        if (handler) Log::Guard([&] { (dynamic_cast<Handler&>(*handler).*receive)(event); });
    }
}

} // namespace

void Pointers::Update() {
    // Neither a frame that hangs nor waiting for the next one parts the clicks of a double click.
    const double frame = MainLoop().Clock.RealDeltaTime, before = std::exchange(_frameBefore, frame);
    // When a frame of 2 seconds stands between two of 0.016, both it and the next count as 0.016.
    // Only several long frames in a row count as long.
    if (!MainInput().IsBehind()) Row.Advance(std::min(frame, before));
    UpdateMouse();
    UpdateFingers();
}

void Pointers::UpdateMouse() {
    const Input& input = MainInput();
    constexpr KeyCode buttons[] = {KeyCode::MouseLeft, KeyCode::MouseRight, KeyCode::MouseMiddle};
    Pointer& mouse = _pointers[-1];
    // Searching is the dear part, and mostly nothing has changed.
    bool isStirred = input.MousePosition() != mouse.Event.Position || input.Wheel() != glm::vec2(0);
    // With |= the exchange runs even if the mouse has moved; || would keep the old count and cause
    // another search in the next frame.
    isStirred |= std::exchange(_changesSeen, ChangeCount()) != ChangeCount();
    isStirred |= std::exchange(_wasMouseOnScreen, input.IsMouseOnScreen()) != input.IsMouseOnScreen();
    for (int i = 0; i < 3; i++) {
        PointerEvent& event = _pointers[-1 - i].Event;
        event.Id = -1 - i;
        event.Button = static_cast<PointerButton>(i);
        event.Delta = input.MousePosition() - std::exchange(event.Position, input.MousePosition());
        event.Wheel = input.Wheel();
        isStirred |= input.WentDown(buttons[i]) || input.WentUp(buttons[i]);
    }
    if (!isStirred) return;

    const SceneObject* before = Nearest<IPressHandler>(mouse.Under.Get());
    input.IsMouseOnScreen() ? Aim(mouse) : Hover(mouse, nullptr);
    // The flag is true when the mouse stood still and the keys changed beneath it.
    if (Nearest<IPressHandler>(mouse.Under.Get()) != before)
        Row.OnKeyUnderMouse(mouse.Event.Delta == glm::vec2(0));
    for (int i = 0; i < 3; i++) {
        Pointer& pointer = _pointers[-1 - i];
        pointer.Under = mouse.Under;
        // The press comes before the question whether the button is held, so one that goes down
        // and up within a frame is both pressed and released.
        if (input.WentDown(buttons[i]) && input.IsMouseOnScreen()) Press(pointer);
        Drag(pointer);
        // A captured pointer is nowhere, so it can't hold anything.
        if (input.IsPointerCaptured())
            CallOff(pointer);
        else if (pointer.IsDown && !input.IsHeld(buttons[i]))
            input.HasFocus() ? Release(pointer) : CallOff(pointer);
    }
    if (input.Wheel() != glm::vec2(0))
        Send(Nearest<IWheelHandler>(mouse.Under.Get()), &IWheelHandler::OnWheel, mouse.Event);
}

void Pointers::UpdateFingers() {
    // A copy, since handlers called in the loop may lead to a change of the list.
    for (const Touch& touch : std::vector(MainInput().Touches())) {
        Pointer& pointer = _pointers[touch.FingerId];
        pointer.Event.Id = touch.FingerId;
        pointer.Event.Position = touch.Position;
        pointer.Event.Delta = touch.Delta;
        if (touch.Phase == TouchPhase::Stationary) continue;
        Aim(pointer);
        touch.Phase == TouchPhase::Began ? Press(pointer) : Drag(pointer);
        if (!touch.IsOver()) continue;
        touch.Phase == TouchPhase::Ended ? Release(pointer) : CallOff(pointer);
        // A lifted finger is over nothing, but only after Release, which needs Under to tell a
        // click.
        Hover(pointer, nullptr);
    }
}

void Pointers::Aim(Pointer& pointer) {
    const bool rests = pointer.IsDown && pointer.Event.Position == pointer.Event.PressPosition;
    if (rests && pointer.Pressed && IsInReach(*pointer.Pressed)) return; // it may have moved, he has not
    Target target = _findTarget(pointer.Event.Position);
    // A target that can't be used isn't looked through: the pointer is then over nothing.
    Hover(pointer, target.IsInteractable ? target.Object : nullptr);
}

bool Pointers::IsInReach(const SceneObject& object) const {
    const auto* rect = object.Find<Rect>();
    // Only the centre is tried. A hit on the object or on something inside it counts; without a
    // Rect the answer is no.
    auto [hit, isInteractable] = rect ? _findTarget(rect->ScreenBox().Center()) : Target{};
    while (hit && hit != &object)
        hit = hit->Parent();
    return hit && isInteractable;
}

void Pointers::Hover(Pointer& pointer, SceneObject* object) {
    pointer.Under = object;
    std::vector<Ref<SceneObject>> now;
    for (; object; object = object->Parent())
        now.push_back(object);
    // Entered is replaced before anything is sent. When the pointer goes from one key to another
    // in the same panel, the panel is in both lists and hears nothing.
    std::vector<Ref<SceneObject>> before = std::exchange(pointer.Entered, now);
    for (const Ref<SceneObject>& left : before) {
        if (std::ranges::find(now, left) == now.end())
            Send(left, &IHoverHandler::OnPointerExit, pointer.Event);
    }
    for (const Ref<SceneObject>& entered : now) {
        if (std::ranges::find(before, entered) == before.end())
            Send(entered, &IHoverHandler::OnPointerEnter, pointer.Event);
    }
}

void Pointers::Press(Pointer& pointer) {
    SceneObject *const under = pointer.Under.Get(), *const key = Nearest<IPressHandler>(under);
    // Row may refuse the press; then nothing is set, and the Release that follows returns at once.
    if (!Row.Press(pointer.Event.Position, key, under && !key)) return;
    pointer.IsDown = true;
    pointer.Event.PressPosition = pointer.Event.Position;
    // UpdateMouse calls Drag right after a press. Without a delta it returns, so movement from
    // before the press starts no drag.
    pointer.Event.Delta = {};
    pointer.Event.IsDragging = false;
    pointer.Pressed = key;
    pointer.Dragged = Nearest<IDragHandler>(under);
    Pressed(under);
    Send(pointer.Pressed, &IPressHandler::OnPointerDown, pointer.Event);
    Send(pointer.Dragged, &IDragHandler::OnPotentialDrag, pointer.Event);
}

void Pointers::Drag(Pointer& pointer) {
    PointerEvent& event = pointer.Event;
    if (!pointer.Dragged || event.Delta == glm::vec2(0)) return;
    if (!event.IsDragging) {
        const auto* handler = pointer.Dragged->Find<IDragHandler>();
        float threshold = handler && handler->WaitsForThreshold() ? PressReach() : 0;
        if (glm::distance(event.Position, event.PressPosition) < threshold) return;
        event.IsDragging = true;
        Row.Fling();
        // A key inside a list that starts to scroll is let go here, and with Pressed empty it gets
        // no click later.
        if (pointer.Pressed != pointer.Dragged)
            Send(std::exchange(pointer.Pressed, {}), &IPressHandler::OnPointerUp, event);
        Send(pointer.Dragged, &IDragHandler::OnBeginDrag, event);
    }
    Send(pointer.Dragged, &IDragHandler::OnDrag, event);
}

void Pointers::Release(Pointer& pointer) {
    if (!std::exchange(pointer.IsDown, false)) return;
    _changesSeen = 0; // what it has held may lie elsewhere by now
    Row.Release();
    Ref<SceneObject> pressed = std::exchange(pointer.Pressed, {}),
                     dragged = std::exchange(pointer.Dragged, {});
    // This also holds with nothing pressed and no key beneath, but Send then finds no handlers.
    bool isClick = pressed.Get() == Nearest<IPressHandler>(pointer.Under.Get());
    Send(pressed, &IPressHandler::OnPointerUp, pointer.Event);
    if (isClick) {
        // Two fingers on one key press it once: it may have sold something by the time the second is lifted.
        for (auto& [id, other] : _pointers)
            if (other.Pressed && other.Pressed.Get() == pressed.Get())
                Send(std::exchange(other.Pressed, {}), &IPressHandler::OnPointerUp, other.Event);
        Send(pressed, &IPressHandler::OnPointerClick, pointer.Event);
    }
    if (pointer.Event.IsDragging) Send(dragged, &IDragHandler::OnEndDrag, pointer.Event);
    pointer.Event.IsDragging = false;
}

void Pointers::CallOff(Pointer& pointer) {
    if (!std::exchange(pointer.IsDown, false)) return;
    Ref<SceneObject> pressed = std::exchange(pointer.Pressed, {}),
                     dragged = std::exchange(pointer.Dragged, {});
    Hover(pointer, nullptr);
    _changesSeen = 0; // so that the mouse enters again
    // OnPointerUp sees IsDragging as true even if no drag had begun; OnEndDrag goes out only if
    // one had.
    bool wasDragging = std::exchange(pointer.Event.IsDragging, true);
    Send(pressed, &IPressHandler::OnPointerUp, pointer.Event);
    if (wasDragging) Send(dragged, &IDragHandler::OnEndDrag, pointer.Event);
    pointer.Event.IsDragging = false;
}

// Pointers that aren't held keep what they hover, as CallOff returns at once for them.
void Pointers::Clear() {
    for (auto& [id, pointer] : _pointers)
        CallOff(pointer);
}

} // namespace Engine::Ui
