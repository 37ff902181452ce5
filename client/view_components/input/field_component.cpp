/*
 * Wraps a text field and passes each change of its text on, first to the calls set in the scene
 * and then to the subscribers of OnValueChange.
 */
#include "client/view_components/input/field_component.h"

#include "client/view_components/texts/locale_component.h"
#include "engine/ui/text_field.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(InputFieldComponent);

std::string InputFieldComponent::Text() const {
    return _input->Text();
}

void InputFieldComponent::SetText(const std::string& text) {
    _input->SetText(text);
}

void InputFieldComponent::Focus() {
    _input->Focus();
}

// Read from the text field itself, while the minimum is kept in this element.
int InputFieldComponent::MaxCharacters() const {
    return _input->CharacterLimit;
}

std::string InputFieldComponent::Placeholder() const {
    return _placeholder->Value();
}

void InputFieldComponent::SetPlaceholder(const std::string& text) {
    _placeholder->SetValue(text);
}

void InputFieldComponent::OnIniting() {
    _changes = _input->ValueChanged.Subscribe([this](const std::string& text) {
        // The calls take their argument as JSON, so abc arrives in quotes; the event gets the
        // plain text.
        Invoke(_onValueChange, Json::Write(text));
        OnValueChange(text);
    });
}

} // namespace Quarvel
