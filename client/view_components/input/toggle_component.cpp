#include "client/view_components/input/toggle_component.h"

#include "client/view_components/states/state_component.h"
#include "engine/core/log.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(InputToggleComponent);

void InputToggleComponent::SetListener(bool value, std::function<void(bool)> changed) {
    _onValueChangedCallback = std::move(changed);
    _value = value;
    SetState(value ? "InitOn" : "InitOff");
}

void InputToggleComponent::OnPointerDown(const Ui::PointerEvent& event) {
    if (IsPrimary(event)) Press();
}

void InputToggleComponent::OnPointerUp(const Ui::PointerEvent&) {
    if (_entered && _pressed) Log::Guard([this] { Flip(); });
    Release();
}

void InputToggleComponent::Flip() {
    bool value = _value = !_value;
    Invoke(value ? _onEnabled : _onDisabled);
    SetState(value ? "ToggleOn" : "ToggleOff");
    if (auto callback = _onValueChangedCallback) callback(value);
    Invoke(_onValueChange, Json::Write(value));
}

void InputToggleComponent::OnEnable() {
    BaseElement::OnEnable();
    Settle();
}

void InputToggleComponent::OnDisable() {
    Rest();
    BaseElement::OnDisable();
}

} // namespace Quarvel
