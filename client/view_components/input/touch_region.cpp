#include "client/view_components/input/touch_region.h"

#include "engine/graphics/screen.h"
#include "engine/time/frame_loop.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(InputTouchRegion);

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

} // namespace Quarvel
