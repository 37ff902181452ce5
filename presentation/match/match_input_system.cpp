/*
 * Carries axis and button input into the match's input components and sums up how much was moved,
 * turned and used. The subscriptions in _dealers double as the switch: while there are none, axes
 * aren't heard and presses are dropped. Turning has a lock of its own, which ResetRotation opens
 * after a spawn.
 */
#include "presentation/match/match_input_system.h"

#include "engine/time/frame_loop.h"

namespace Quarvel {

void MatchInputSystem::Enable(bool value) {
    if (value == IsEnabled()) return;
    if (!value) {
        _dealers.Dispose();
        // Sent after the axes are unsubscribed, so that no late axis value can set the hero moving
        // again.
        _input.SetValue<IMoveInputComponent>(MoveData{});
        _noReset = true;
        return;
    }
    _dealers += _service.OnAxis(JoystickAxis::Vertical, [this](float value) { SetAxis(_move.y, value); });
    _dealers += _service.OnAxis(JoystickAxis::Horisontal, [this](float value) { SetAxis(_move.x, value); });
    _dealers += _service.OnAxis(JoystickAxis::Touch, [this](float degrees) { Turn(degrees); });
}

// The axis is one of the two parts of _move, so both parts go out with each change. The sum grows
// by both as well: x to 0.5 and then y to 1 adds 0.5 and 1.5.
void MatchInputSystem::SetAxis(float& axis, float value) {
    axis = value;
    _currentMove += std::abs(_move.x) + std::abs(_move.y);
    _input.SetValue<IMoveInputComponent>(MoveData{_move.y, _move.x});
}

void MatchInputSystem::Turn(float degrees) {
    if (_noReset) return;
    _currentAngle += std::abs(degrees);
    // The remainder keeps its sign: 350 and 20 more give 10, but -350 and 20 less give -10.
    SetAngle(std::fmod(_angle + degrees, 360.0f), false);
}

void MatchInputSystem::SetAngle(float angle, bool force) {
    _angle = angle;
    _input.SetValue<IRotateInputComponent>(RotateData{angle});
    OnRotate(angle, force);
}

void MatchInputSystem::ResetRotation(std::optional<float> angle) {
    if (angle) SetAngle(*angle, true);
    _noReset = false;
    _input.SetValue<ISpawnInputComponent>();
}

// The button is held by reference, so it must outlive the subscription.
Engine::Subscription MatchInputSystem::AddConsumer(IDirectInputButton& button) {
    auto press = std::make_shared<Engine::Task<>>(); // ends with the subscription
    return _service.OnButton(button.AbilityButtonId(), [this, &button, press] { *press = Press(button); });
}

Engine::Task<> MatchInputSystem::Press(IDirectInputButton& button) {
    const Engine::FrameClock& clock = Engine::MainLoop().Clock;
    const InputButtonType type = button.AbilityButtonId();
    // What another ability blocks for a moment isn't lost: the server would refuse it.
    while (type != _lastUsed && button.ShouldWait(clock.Time - _lastUseTime))
        co_await Engine::MainLoop().NextFrame();
    // Asked after the wait, so the answer fits the present moment. If the input was switched off
    // meanwhile, the press is neither sent nor counted.
    std::optional<int> ability = button.AbilityNetworkId();
    if (!ability || !IsEnabled()) co_return;
    _input.SetValue<IChangeAbilityInputComponent>(*ability);
    _uses[type]++;
    _lastUsed = type;
    _lastUseTime = clock.Time;
}

int MatchInputSystem::GetUseAbilities(std::optional<InputButtonType> button) const {
    int count = 0;
    for (auto [type, uses] : _uses)
        if (!button || type == *button) count += uses;
    return count;
}

} // namespace Quarvel
