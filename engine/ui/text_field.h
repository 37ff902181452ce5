// One line that the player types into. A label below it shows the text; the field draws caret and selection.
#pragma once

#include "engine/scenes/call.h"
#include "engine/ui/label.h"
#include "engine/ui/pointers.h"

namespace Engine {
struct KeyStroke;
}

namespace Engine::Ui {

/// A control that can be told to take no input.
class Selectable : public Graphic {
public:
    bool Interactable = true;
};

class TextField final : public Selectable, public IPressHandler, public IDragHandler {
public:
    Ref<Ui::Label> Label;
    Ref<SceneObject> Placeholder; ///< active while there is no text
    int CharacterLimit = 0;       ///< 0: none
    bool KeepsFocus = false;      ///< neither Escape nor a press elsewhere ends it
    std::vector<Call> OnFocus, OnBlur, OnSubmit;
    FIELDS(TextField, Label, Placeholder, CharacterLimit, KeepsFocus, Color, Interactable, OnFocus, OnBlur,
           OnSubmit);

    std::string Text() const;
    /// As if it were typed: without control characters, and cut at the limit.
    void SetText(const std::string& text);
    Event<const std::string&> ValueChanged;

    /// It ends with Escape, a press elsewhere, and Return if that submits nothing.
    bool HasFocus() const { return _pressElsewhere != nullptr; }
    void Focus();
    void Blur();
    ACTIONS(TextField, SetText, Focus, Blur);

    void Draw(Painter& painter) override;
    void OnPointerDown(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;

private:
    void OnEnable() override;
    void OnDisable() override;
    void OnUpdate() override;
    void Leave() {
        if (!KeepsFocus) Blur();
    }
    void Take(const KeyStroke& stroke);
    void MoveCaret(std::size_t place, bool selects);
    void Replace(std::size_t first, std::size_t end, std::string_view text);
    void ReplaceSelection(std::string_view text) {
        Replace(std::min(_caret, _anchor), std::max(_caret, _anchor), text);
    }
    std::size_t PlaceAt(glm::vec2 screenPoint) const;
    void Show();

    std::u32string _characters;
    std::size_t _caret = 0, _anchor = 0; ///< what lies between them is selected
    double _caretMovedAt = 0;
    Subscription _pressElsewhere;
};

} // namespace Engine::Ui
