/*
 * Turns presses and drags on the screen into axis values and button presses of an InputPlayer.
 * TouchControl does the shared part: a press finds the controller above it, notes its player and
 * the pointer id, and later events count only with that id. The subclasses say through Pressed,
 * Dragged and Released what this does to the player. PackageTouchJoystick stands apart and only
 * places a joystick.
 */
#include "client/services/input/touch_controls.h"

#include "engine/math/numbers.h"
#include "engine/ui/canvas.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(TouchController);
REGISTER_CONTENT(TouchJoystick);
REGISTER_CONTENT(TouchPad);
REGISTER_CONTENT(TouchButton);
REGISTER_CONTENT(PackageTouchJoystick);
REGISTER_CONTENT(PackageTouchJoystickSetup);

void TouchController::ClearControlValues() {
    for (TouchControl* control : Object().FindAllInTree<TouchControl>(Inactive::Include))
        control->LetGo();
    if (auto player = Player.lock()) player->ClearScreen();
}

// ---- what all controls share

void TouchControl::OnPointerDown(const PointerEvent& event) {
    auto* controller = Object().FindInParents<TouchController>();
    auto player = controller && controller->IsRunning() ? controller->Player.lock() : nullptr;
    if (!player || _pointerId || event.Button != Ui::PointerButton::Primary) return;
    if (event.IsMouse() && controller->DisableMouseInputWhenEnabled) return;
    _pointerId = event.Id;
    // Kept from the press on, so that drags and the release reach the same player even if the
    // controller is given another meanwhile.
    _player = player;
    Pressed(event, *player);
}

void TouchControl::OnDrag(const PointerEvent& event) {
    if (auto player = _player.lock(); player && _pointerId == event.Id) Dragged(event, *player);
}

void TouchControl::OnPointerUp(const PointerEvent& event) {
    if (_pointerId == event.Id) LetGo();
}

// The exchange empties _player before Released runs, so a press is released at most once, whether
// the pointer, OnDisable or ClearControlValues comes first.
void TouchControl::LetGo() {
    _pointerId.reset();
    if (auto player = std::exchange(_player, {}).lock()) Released(*player);
}

// ---- the joystick

void TouchJoystick::PlaceAt(glm::vec2 screenPoint) {
    _base->SetShift(_base->Shift() + _base->ScreenToLocal(screenPoint) - _base->LocalBox().Center());
}

void TouchJoystick::Pressed(const PointerEvent& event, InputPlayer& player) {
    _base->Object().SetActive(true);
    if (MoveToTouchPosition || FollowTouchPosition) PlaceAt(event.Position);
    Dragged(event, player);
}

void TouchJoystick::Dragged(const PointerEvent& event, InputPlayer& player) {
    glm::vec2 way = _base->ScreenToLocal(event.Position) - _base->LocalBox().Center();
    // A way within the radius stays as it is, and the divisor is never below the radius. With a
    // radius of 70, a way of 100 is cut to 70, and a following base moves by the other 30.
    glm::vec2 reached = way * (_radius / std::max(glm::length(way), _radius));
    if (FollowTouchPosition) _base->SetShift(_base->Shift() + way - reached);
    Tilt(reached, player);
}

void TouchJoystick::Released(InputPlayer& player) {
    if (_base) _base->SetShift({});
    Tilt({}, player);
}

void TouchJoystick::Tilt(glm::vec2 way, InputPlayer& player) const {
    if (_stick) _stick->SetShift(way);
    float length = glm::length(way);
    // Strength starts from 0 at the edge of the dead zone instead of jumping. With a radius of 70
    // and a dead zone of 0.12, a way of 35 gives (0.5 - 0.12) / 0.88, about 0.43. At 0 the
    // division by length below is skipped.
    float strength = Math::Clamp01((length / _radius - _deadZone) / (1 - _deadZone));
    glm::vec2 value = strength > 0 ? way * (strength / length) : glm::vec2(0);
    player.SetScreenAxis(int(JoystickAxis::Horisontal), value.x);
    player.SetScreenAxis(int(JoystickAxis::Vertical), value.y);
}

void TouchJoystick::OnUpdate() {
    _base->Object().SetActive(MainInput().LastDevice() == Device::Touch);
}

// ---- the others

void TouchPad::Dragged(const PointerEvent& event, InputPlayer& player) {
    // Measured in canvas units: 40 pixels at a scale factor of 2 and 0.05 per unit add 1.
    player.AddScreenDelta(int(JoystickAxis::Touch), event.Delta.x / Ui::Canvas::ScaleFactor() * _perUnit);
}

void TouchButton::Pressed(const PointerEvent&, InputPlayer& player) {
    if (Interactable) player.PressScreenButton(int(Button));
}

void PackageTouchJoystick::OnPointerDown(const Ui::PointerEvent& event) {
    if (_pointerId) return;
    _pointerId = event.Id;
    _joystick->PlaceAt(event.Position);
}

void PackageTouchJoystick::OnPointerUp(const Ui::PointerEvent& event) {
    if (_pointerId == event.Id) _pointerId.reset();
}

} // namespace Quarvel
