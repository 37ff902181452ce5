/*
 * Turns the keys, sticks, mouse and on-screen controls bound to an action into one axis value and
 * one pressed flag. Update works them out once a frame through Read and Tilt, and Axis then looks
 * up what it stored. On-screen input gathers in _screen between updates; Update uses up its
 * presses and deltas, while its axes stay.
 */
#include "engine/input/input_player.h"

#include <cmath>

#include <glm/geometric.hpp>

#include "engine/time/frame_loop.h"

namespace Engine {

REGISTER_CONTENT(InputManager);

namespace {

/// What is typed into a text field is not meant for the game. Escape is: it also closes the window around the
/// field.
bool Any(const std::vector<KeyCode>& keys, bool (Input::*is)(KeyCode) const) {
    const Input& input = MainInput();
    return std::ranges::any_of(keys, [&](KeyCode key) {
        // Keyboard codes lie below MouseLeft in KeyCode, so mouse and pad buttons still count
        // while a field takes the keys.
        bool isTyped = input.AreKeysTaken() && key < KeyCode::MouseLeft && key != KeyCode::Escape;
        return (input.*is)(key) && !isTyped;
    });
}

} // namespace

InputPlayer::~InputPlayer() {
    WantPointer(false);
}

void InputPlayer::Update() {
    _wentDown = std::exchange(_screen.Presses, {});
    for (const auto& [action, binding] : _bindings.Actions) {
        _axes[action] = Read(action, binding);
        if (Any(binding.Keys, &Input::WentDown)) _wentDown.insert(action);
    }
    // A second pass, because the first would overwrite a partner that comes later in the map. Two
    // axes of 1 have length 1.41 and become 0.71 each; within the circle the divisor is 1.
    for (const auto& [action, binding] : _bindings.Actions) {
        if (!binding.PairedWith) continue;
        float &one = _axes[action], &other = _axes[*binding.PairedWith];
        float length = std::max(std::hypot(one, other), 1.f);
        one /= length;
        other /= length;
    }
    // Last, so that the way of a pointer that was still free doesn't turn anybody.
    if (_wantsPointer) {
        Input& input = MainInput();
        input.CapturePointer(input.HasFocus() && input.LastDevice() != Device::Touch &&
                             !Any(_bindings.FreePointerKeys, &Input::IsHeld));
    }
}

float InputPlayer::Read(int action, const ActionBinding& binding) {
    float keys = Any(binding.Keys, &Input::IsHeld) - Any(binding.NegativeKeys, &Input::IsHeld);
    float value = std::clamp(keys + Tilt(binding.Stick) + _screen.Axes[action], -1.f, 1.f);
    if (binding.PerSecond) {
        const FrameClock& clock = MainLoop().Clock;
        value *= *binding.PerSecond * float(std::min(clock.RealDeltaTime, clock.MaximumDeltaTime));
    }
    // Mouse and screen deltas are distances already, so they join after the clamp and the frame
    // time.
    if (MainInput().IsPointerCaptured()) value += MainInput().MouseDelta().x * binding.PerMousePoint;
    return value + std::exchange(_screen.Deltas[action], 0);
}

float InputPlayer::Tilt(StickAxis axis) const {
    if (axis == StickAxis::None) return 0;
    glm::vec2 position = MainInput().StickPosition(axis <= StickAxis::LeftY ? Stick::Left : Stick::Right);
    float length = glm::length(position);
    if (length <= _bindings.DeadZone) return 0;
    // Stretches what lies beyond the dead zone, so that the axis starts from 0 at its edge: with a
    // zone of 0.2, a length of 0.6 becomes 0.4 / 0.8 = 0.5.
    position *= std::min((length - _bindings.DeadZone) / (1 - _bindings.DeadZone), 1.f) / length;
    return axis == StickAxis::LeftX || axis == StickAxis::RightX ? position.x : position.y;
}

float InputPlayer::Axis(int action) const {
    auto axis = _axes.find(action);
    return axis == _axes.end() ? 0 : axis->second;
}

bool InputPlayer::WentDown(KeyCode key) const {
    return Any({key}, &Input::WentDown) || std::ranges::any_of(_bindings.StandIns, [&](const auto& standIn) {
               return standIn.second == key && MainInput().WentDown(standIn.first);
           });
}

KeyCode InputPlayer::KeyOf(int action, Device device) const {
    auto binding = _bindings.Actions.find(action);
    if (binding == _bindings.Actions.end()) return KeyCode::None;
    // DeviceOf never gives Touch, so asking for that device ends in None.
    auto key = std::ranges::find(binding->second.Keys, device, DeviceOf);
    return key == binding->second.Keys.end() ? KeyCode::None : *key;
}

void InputPlayer::WantPointer(bool wanted) {
    // Frees the pointer just when the wish ends; capturing is left to the next Update.
    if (std::exchange(_wantsPointer, wanted) && !wanted) MainInput().CapturePointer(false);
}

} // namespace Engine
