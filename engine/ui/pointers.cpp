#include "engine/ui/pointers.h"

#include "engine/core/log.h"
#include "engine/input/input.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/canvas.h"

namespace Engine::Ui {

namespace {

constexpr float DragThreshold = 10; ///< in units
constexpr double DoubleClickTime = 0.5;
constexpr double RowRest = 0.8;     ///< after three presses: whoever clicks on and on doesn't wait so long
constexpr double RhythmRest = 1.25; ///< who clicks again sooner hasn't looked up in between
constexpr double PageRest =
    1; ///< so long it may take to see that another page has come, and to stop clicking

template<class Handler>
std::vector<Ref<SceneComponent>> HandlersOf(const SceneObject* object) {
    std::vector<Ref<SceneComponent>> handlers;
    if (object == nullptr) return handlers;
    for (const auto& component : object->Components()) {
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

/// It takes no clicks, and so doesn't tell what he means.
bool IsLock(SceneObject* under) {
    return under && !Nearest<IPressHandler>(under);
}

/// Below a page there often lies another with the same key at the same place: who goes back and back means
/// it.
bool IsSameKey(const SceneObject* before, SceneObject* under) {
    const SceneObject* now = Nearest<IPressHandler>(under);
    return before && now && before->Name == now->Name;
}

template<class Handler>
void Send(const Ref<SceneObject>& object, void (Handler::*receive)(const PointerEvent&),
          const PointerEvent& event) {
    for (const Ref<SceneComponent>& handler : HandlersOf<Handler>(object.Get())) {
        if (handler) Log::Guard([&] { (dynamic_cast<Handler&>(*handler).*receive)(event); });
    }
}

} // namespace

void Pointers::Update() {
    const FrameClock& clock = MainLoop().Clock;
    _clock += std::min(clock.RealDeltaTime, clock.MaximumDeltaTime);
    UpdateMouse();
    UpdateFingers();
}

void Pointers::UpdateMouse() {
    const Input& input = MainInput();
    constexpr KeyCode buttons[] = {KeyCode::MouseLeft, KeyCode::MouseRight, KeyCode::MouseMiddle};
    Pointer& mouse = _pointers[-1];
    // Searching is the dear part, and mostly nothing has changed.
    bool isStirred = input.MousePosition() != mouse.Event.Position || input.Wheel() != glm::vec2(0);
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
    if (Nearest<IPressHandler>(mouse.Under.Get()) != before)
        _cameByItself = mouse.Event.Delta == glm::vec2(0) ? _clock : 0;
    for (int i = 0; i < 3; i++) {
        Pointer& pointer = _pointers[-1 - i];
        pointer.Under = mouse.Under;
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
        Hover(pointer, nullptr);
    }
}

void Pointers::Aim(Pointer& pointer) {
    Target target = _findTarget(pointer.Event.Position);
    Hover(pointer, target.IsInteractable ? target.Object : nullptr);
}

void Pointers::Hover(Pointer& pointer, SceneObject* object) {
    pointer.Under = object;
    std::vector<Ref<SceneObject>> now;
    for (; object; object = object->Parent())
        now.push_back(object);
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

bool Pointers::IsStray(const Pointer& pointer) {
    SceneObject* const under = pointer.Under.Get();
    bool isNear = glm::distance(pointer.Event.Position, _row.Place) < DragThreshold * Canvas::ScaleFactor();
    if (isNear && _row.HasPageGone && !IsSameKey(_row.Target.Get(), under) &&
        _clock - std::max(_row.PageWent, _cameByItself) < PageRest) {
        _row.WentOn = _clock;
        return true;
    }
    // Wherever on that key: a finger doesn't hit the same spot twice, and what moves takes its middle along.
    const bool isSameKey = _row.Target && _row.Target.Get() == Nearest<IPressHandler>(under);
    if (isSameKey && _row.IsSpent && _clock - _row.LastCounted < DoubleClickTime) return true;
    const double rest = _row.Presses > 2 ? RowRest : DoubleClickTime;
    const bool hasPageGone = _row.HasPageGone && IsLock(under); // while pages change, he means the last one
    const double pause = _clock - _row.WentOn;
    if (!isNear || pause > rest)
        _row = {.Place = pointer.Event.Position, .Began = isNear && pause < RhythmRest ? _row.Began : _clock};
    _row.HasPageGone = hasPageGone;
    _row.Presses++;
    _row.WentOn = _clock;

    if (_row.IsSpent && _clock - _row.LastCounted < DoubleClickTime) return true;
    if (!IsRowsTarget(under)) return true;
    _row.IsSpent = false;
    _row.LastCounted = _clock;
    return false;
}

bool Pointers::IsRowsTarget(SceneObject* under) {
    if (IsLock(under)) return true;
    SceneObject* target = Nearest<IPressHandler>(under);
    if (!std::exchange(_row.HasTarget, true)) {
        _row.Target = target;
        _row.IsBesideInterface = !target;
    }
    return target ? _row.Target.Get() == target : _row.IsBesideInterface;
}

void Pointers::IgnoreSecondPressBelow() {
    _row.IsSpent = _row.HasPageGone = true;
    if (_clock - _row.WentOn < PageRest) _row.PageWent = _clock;
}

bool Pointers::IsTargetKnown() const {
    const double came = std::max(_cameByItself, _cameInFront);
    return _clock - came > PageRest && _row.Began >= came;
}

void Pointers::IgnoreSecondPressIn(const SceneObject& part) {
    const SceneObject* above = _row.Target.Get();
    while (above && above != &part)
        above = above->Parent();
    if (above) _row.IsSpent = true;
}

void Pointers::Press(Pointer& pointer) {
    _isLastPressIgnored = IsStray(pointer);
    if (_isLastPressIgnored) return;
    pointer.IsDown = true;
    pointer.Event.PressPosition = pointer.Event.Position;
    pointer.Event.Delta = {};
    pointer.Event.IsDragging = false;
    pointer.Pressed = Nearest<IPressHandler>(pointer.Under.Get());
    pointer.Dragged = Nearest<IDragHandler>(pointer.Under.Get());
    Pressed(pointer.Under.Get());
    Send(pointer.Pressed, &IPressHandler::OnPointerDown, pointer.Event);
    Send(pointer.Dragged, &IDragHandler::OnPotentialDrag, pointer.Event);
}

void Pointers::Drag(Pointer& pointer) {
    PointerEvent& event = pointer.Event;
    if (!pointer.Dragged || event.Delta == glm::vec2(0)) return;
    if (!event.IsDragging) {
        const auto* handler = pointer.Dragged->Find<IDragHandler>();
        float threshold = handler && handler->WaitsForThreshold() ? DragThreshold * Canvas::ScaleFactor() : 0;
        if (glm::distance(event.Position, event.PressPosition) < threshold) return;
        event.IsDragging = true;
        _row = {}; // who flings a list again and again presses whatever comes by
        if (pointer.Pressed != pointer.Dragged)
            Send(std::exchange(pointer.Pressed, {}), &IPressHandler::OnPointerUp, event);
        Send(pointer.Dragged, &IDragHandler::OnBeginDrag, event);
    }
    Send(pointer.Dragged, &IDragHandler::OnDrag, event);
}

void Pointers::Release(Pointer& pointer) {
    if (!std::exchange(pointer.IsDown, false)) return;
    _row.WentOn = _clock;
    Ref<SceneObject> pressed = std::exchange(pointer.Pressed, {}),
                     dragged = std::exchange(pointer.Dragged, {});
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
    bool wasDragging = std::exchange(pointer.Event.IsDragging, true);
    Send(pressed, &IPressHandler::OnPointerUp, pointer.Event);
    if (wasDragging) Send(dragged, &IDragHandler::OnEndDrag, pointer.Event);
    pointer.Event.IsDragging = false;
}

void Pointers::Clear() {
    for (auto& [id, pointer] : _pointers)
        CallOff(pointer);
}

} // namespace Engine::Ui
