#include "client/view_components/input/pressable.h"

#include "client/view_components/states/state_component.h"

namespace Quarvel {

void Pressable::OnPointerEnter(const Engine::Ui::PointerEvent&) {
    // Also while it takes no input: a mouse may rest on it until it does.
    _entered = true;
    if (!ShowsHover()) return;
    _wasHovered = true;
    SetState("HoverOn");
}

void Pressable::OnPointerExit(const Engine::Ui::PointerEvent&) {
    SetState("HoverOff");
    _entered = false;
}

void Pressable::Press() {
    _pressed = true;
    SetState("PressOn");
}

void Pressable::Release() {
    _pressed = false;
    SetState("PressOff");
    SetState("HoverOff");
}

void Pressable::Rest() {
    if (_pressed) Release();
}

void Pressable::Settle() {
    if (std::exchange(_wasHovered, false) && _state) _state->PlayState("HoverOff");
}

void Pressable::SetState(std::string_view name) const {
    TrySet(_state, name);
}

} // namespace Quarvel
