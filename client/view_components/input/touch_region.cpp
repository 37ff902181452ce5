#include "client/view_components/input/touch_region.h"

#include "engine/graphics/screen.h"
#include "engine/time/frame_loop.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(InputTouchRegion);
REGISTER_CONTENT(EventSystemListener);

void InputTouchRegion::OnPointerDown(const Ui::PointerEvent& event) {
    _pointer = &event;
    _pointerDownTime = MainLoop().Clock.Time;
    onPointerDown();
}

void InputTouchRegion::OnPointerUp(const Ui::PointerEvent&) {
    _pointer = nullptr;
    onPointerUp();
}

void InputTouchRegion::OnUpdate() {
    if (_pointer) onDrag(_pointer->Delta * glm::vec2(_axis != Axis::Y, _axis != Axis::X));
}

void InputTouchRegion::OnPointerClick(const Ui::PointerEvent& event) {
    if (glm::distance(event.Position, event.PressPosition) > _onClickThreshold) return;
    if (MainLoop().Clock.Time - _pointerDownTime > _onClickTimeThreshold) return;
    const Ui::Rect& rect = RectTransform();
    glm::vec2 screen = MainScreen().Size();
    glm::vec2 point = glm::abs(event.Position - (1.f - rect.Pivot()) * screen + rect.Size() * rect.Pivot() -
                               rect.ToScreen().Origin);
    Invoke(_onClick, Json::Write(point));
    OnClick(point);
}

void EventSystemListener::SetData(int id, IEventSystemObserver* observer) {
    _id = id;
    _observer = observer;
}

void EventSystemListener::OnPointerDown(const Ui::PointerEvent& event) {
    if (_observer) _observer->Select(_id, event.Position);
}

void EventSystemListener::OnPointerUp(const Ui::PointerEvent& event) {
    if (_observer) _observer->Unselect(_id, event.Position);
}

void EventSystemListener::OnDrag(const Ui::PointerEvent& event) {
    if (_observer) _observer->UpdatePosition(event.Position);
}

} // namespace Quarvel
