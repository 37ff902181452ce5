// A line that the player types into.
#pragma once

#include "client/elements/base_element.h"
#include "engine/scenes/call.h"

namespace Engine::Ui {
class TextField;
}

namespace Quarvel {

class LocaleComponent;

class InputFieldComponent final : public BaseElement {
public:
    std::string Text() const;
    /// Counts as a change.
    void SetText(const std::string& text);
    /// Typing goes here now.
    void Focus();
    std::string Placeholder() const;
    void SetPlaceholder(const std::string& text);
    /// For the view, which judges the text.
    int MinCharacters() const { return _minCharacters; }
    /// More can't be typed. 0: as many as one likes.
    int MaxCharacters() const;

    Engine::Event<const std::string&> OnValueChange;

private:
    void OnIniting() override;

    std::vector<Engine::Call> _onValueChange;
    Engine::Ref<Engine::Ui::TextField> _input;
    Engine::Ref<LocaleComponent> _placeholder;
    int _minCharacters = 3;
    Engine::Subscription _changes; ///< outlasts Dispose, since the element is initialised only once
    FIELDS(InputFieldComponent, FIELD_AS(_onValueChange, "OnValueChange"), _input, _placeholder,
           _minCharacters);
};

} // namespace Quarvel
