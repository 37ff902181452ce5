/*
 * Lets the player edit his name in a text field and sends the result as a command. The model takes
 * a copy of the present name when it is injected, and the view puts that copy in the field on
 * showing. A change of the text runs one length check, which sets the warning state and the accept
 * button together. Accepting measures the name again before it is sent and the window closes.
 */
#include "presentation/lobby/account/change_name_dialog.h"

#include "client/gui/window_view.h"
#include "client/view_components/input/escape.h"
#include "client/view_components/input/field_component.h"
#include "client/view_components/input/tap_component.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/locale_component.h"
#include "engine/text/utf8.h"
#include "meta/logic/client_meta_facade.h"

namespace Quarvel {

using namespace Engine;

void ChangeNameDialogModel::OnInject() {
    // A player without a name yet gets an empty field.
    _name = Use<Meta::ClientMetaFacade>().State().PlayerState->Name.Get().value_or("");
}

void ChangeNameDialogModel::ChangeName(const std::string& newName) const {
    Use<Meta::ClientMetaFacade>().Commands().ChangeName(newName);
}

class ChangeNameDialog final : public BaseDialog<ChangeNameDialogModel> {
public:
    /// Return in the field comes here too, whatever the key's state.
    void ChangeName() {
        if (!IsLongEnough()) return Error();
        // The text sent is the trimmed one that has just been measured, not what stands in the
        // field.
        Model().ChangeName(Text::Encode(NewName()));
        Close();
    }

    /// A click beside it decides nothing about a name; Escape and its own two keys end it.
    bool OnBack() override {
        Error();
        return true;
    }

private:
    void OnIniting() override {
        Disposables += _inputField->OnValueChange.Subscribe([this](const std::string&) { CheckLength(); });
        Disposables += TakeEscape([this] { Close(); });
        _warningLengthLocale->SetValue(_inputField->MinCharacters());
        _fullLocale->SetValue(_inputField->MaxCharacters());
    }

    Task<> OnShowing() override {
        _inputField->SetText(Model().Name());
        // Checked here as well, so that the state and the button fit the name just put in even if
        // SetText reports no change.
        CheckLength();
        _inputField->Focus();
        co_return;
    }

    /// Without the blanks around it: nobody could read a name of blanks.
    std::u32string NewName() const {
        constexpr std::u32string_view Blanks = U" \u00A0";
        std::u32string name = Text::Decode(_inputField->Text());
        // The end goes first. In a text of blanks alone nothing is found, npos + 1 wraps to 0 and
        // all of it is erased; the next line then finds nothing in an empty string and changes
        // nothing.
        name.erase(name.find_last_not_of(Blanks) + 1);
        name.erase(0, name.find_first_not_of(Blanks));
        return name;
    }

    bool IsLongEnough() const { return std::ssize(NewName()) >= _inputField->MinCharacters(); }

    void CheckLength() {
        // The maximum counts the text with its blanks, the minimum without them. With limits of 3
        // and 10, two letters and eight spaces are both full and too short, and the warning about
        // shortness wins.
        const bool isFull = std::ssize(Text::Decode(_inputField->Text())) >= _inputField->MaxCharacters();
        State().SetValue(!IsLongEnough() ? "LengthWarning" : isFull ? "LengthFull" : "NoLengthWarning");
        _acceptButton->SetInteractable(IsLongEnough());
    }

    Ref<InputFieldComponent> _inputField;
    Ref<InputTapComponent> _acceptButton;
    Ref<LocaleComponent> _warningLengthLocale, _fullLocale;
    FIELDS_OF(ChangeNameDialog, BaseView, _inputField, _acceptButton, _warningLengthLocale, _fullLocale);
    ACTIONS_OF(ChangeNameDialog, BaseView, ChangeName);
};
REGISTER_CONTENT(ChangeNameDialog);
REGISTER_WINDOW(ChangeNameDialogModel, "Gui/Dialogs/ChangeNameDialog");

} // namespace Quarvel
