#include "presentation/match/match_input_system.h"

namespace Quarvel {

void MatchInputSystem::Enable(bool value) {
    if (value == IsEnabled()) return;
    if (!value) {
        _dealers.Dispose();
        _input.SetValue<IMoveInputComponent>(MoveData{});
        _noReset = true;
        return;
    }
    _dealers += _service.OnAxis(JoystickAxis::Vertical, [this](float value) { SetAxis(_move.y, value); });
    _dealers += _service.OnAxis(JoystickAxis::Horisontal, [this](float value) { SetAxis(_move.x, value); });
    _dealers += _service.OnAxis(JoystickAxis::Touch, [this](float degrees) { Turn(degrees); });
    using enum InputButtonType;
    for (InputButtonType type :
         {Button1, Button2, Button3, Button4, Button5, Button6, Button7, Button8, Button9})
        _dealers += _service.OnButton(type, [this, type] { _pressed(type); });
}

void MatchInputSystem::SetAxis(float& axis, float value) {
    axis = value;
    _currentMove += std::abs(_move.x) + std::abs(_move.y);
    _input.SetValue<IMoveInputComponent>(MoveData{_move.y, _move.x});
}

void MatchInputSystem::Turn(float degrees) {
    if (_noReset) return;
    _currentAngle += std::abs(degrees);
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

Engine::Subscription MatchInputSystem::AddConsumer(IDirectInputButton& button) {
    return _pressed.Subscribe([this, &button](InputButtonType type) {
        std::optional<int> ability =
            button.AbilityButtonId() == type ? button.AbilityNetworkId() : std::nullopt;
        if (!ability) return;
        _input.SetValue<IChangeAbilityInputComponent>(*ability);
        _uses[type]++;
    });
}

int MatchInputSystem::GetUseAbilities(std::optional<InputButtonType> button) const {
    int count = 0;
    for (auto [type, uses] : _uses)
        if (!button || type == *button) count += uses;
    return count;
}

} // namespace Quarvel
