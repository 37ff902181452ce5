/*
 * Turns one finger on the canvas into an offset and an angle for others to read. A press claims
 * the stick by its pointer id, drags with that id move it, and the matching release or
 * Enable(false) gives it back. Positions are worked out in canvas units.
 */
#include "client/services/input/screen_joystick.h"

#include "engine/math/numbers.h"
#include "engine/ui/canvas.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(ScreenJoystick);

void ScreenJoystick::Enable(bool enabled) {
    _enabled = enabled;
    _draggableArea->SetActive(enabled);
    if (enabled) return;
    _pointerId.reset();
    _delta = {};
    Hide();
}

float ScreenJoystick::DistanceNormalized() const {
    // Full at one radius, though the stick reaches two: with a radius of 100, 50 gives 0.5 and 150
    // gives 1.
    return Math::Clamp01(Distance() / _radius);
}

void ScreenJoystick::DisableVisual() const {
    _base->Object().SetActive(false);
    _stick->Object().SetActive(false);
}

void ScreenJoystick::ResetJoystick() const {
    _base->SetAnchoredPosition({});
    _stick->SetAnchoredPosition({});
}

glm::vec2 ScreenJoystick::ScreenToCanvas(glm::vec2 point) {
    return point / Ui::Canvas::ScaleFactor();
}

void ScreenJoystick::OnPointerDown(const Ui::PointerEvent& event) {
    if (_pointerId) return;
    _pointerId = event.Id;
    if (!IsFixed) _base->SetAnchoredPosition(ScreenToCanvas(event.Position));
    Show();
    OnDrag(event);
}

void ScreenJoystick::OnDrag(const Ui::PointerEvent& event) {
    if (_pointerId != event.Id) return;
    glm::vec2 base = _base->AnchoredPosition();
    _delta = ScreenToCanvas(event.Position) - base;
    // With a radius of 100 and a finger 300 from the base, this is 200. A fixed joystick stops
    // there; otherwise the base is pulled the other 100.
    glm::vec2 within = Distance() > 2 * _radius ? _delta * (2 * _radius / Distance()) : _delta;
    if (IsFixed) _delta = within;
    _stick->SetAnchoredPosition(base + _delta);
    _base->SetAnchoredPosition(base + _delta - within);
    // Close to the centre the angle would jump about, so the last one is kept.
    if (Distance() > 0.01f)
        _direction = Math::DeltaAngle(0, std::atan2(_delta.y, _delta.x) * Math::RadiansToDegrees);
}

void ScreenJoystick::OnPointerUp(const Ui::PointerEvent& event) {
    if (_pointerId != event.Id) return;
    _pointerId.reset();
    if (!IsFixed) Hide();
    _stick->SetAnchoredPosition(_base->AnchoredPosition());
    _delta = {};
}

} // namespace Quarvel
