// What buttons, toggles and sliders share: they tell their state element of hovering and pressing.
#pragma once

#include "client/elements/base_element.h"
#include "engine/ui/pointers.h"

namespace Quarvel {

class StateComponent;

/// Sets "HoverOn", "HoverOff", "PressOn" and "PressOff".
class Pressable : public Engine::Ui::IHoverHandler, public Engine::Ui::IPressHandler {
public:
    void OnPointerEnter(const Engine::Ui::PointerEvent& event) override;
    void OnPointerExit(const Engine::Ui::PointerEvent& event) override;

protected:
    ~Pressable() = default;

    virtual bool ShowsHover() const { return true; }
    void Press();
    void Release();
    /// For one that is switched off: no release will come.
    void Rest();
    /// For one that is switched on again: its window may have closed while it sank back.
    void Settle();
    void SetState(std::string_view name) const;

    Engine::Ref<StateComponent> _state;
    bool _pressed = false;
    bool _entered = false;
    bool _wasHovered = false; ///< since it was switched on
};

inline bool IsPrimary(const Engine::Ui::PointerEvent& event) {
    return event.Button == Engine::Ui::PointerButton::Primary;
}

} // namespace Quarvel
