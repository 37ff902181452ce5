// A switch. It sets "InitOn" or "InitOff" when it is given its value, "ToggleOn" or "ToggleOff" when it is
// flipped.
#pragma once

#include "client/view_components/input/pressable.h"
#include "engine/scenes/call.h"

namespace Quarvel {

class InputToggleComponent final : public BaseElement, public Pressable {
public:
    /// The listener isn't told of this value.
    void SetListener(bool value, std::function<void(bool)> changed);
    bool Value() const { return _value; }
    bool Interactable = true; ///< only kept

    void OnPointerDown(const Engine::Ui::PointerEvent& event) override;
    void OnPointerUp(const Engine::Ui::PointerEvent& event) override;

private:
    void OnEnable() override;
    void OnDisable() override;
    void Flip();

    std::vector<Engine::Call> _onValueChange, _onEnabled, _onDisabled;
    bool _value = false;
    std::function<void(bool)> _onValueChangedCallback;
    FIELDS(InputToggleComponent, _onValueChange, _onEnabled, _onDisabled, _state);
};

} // namespace Quarvel
