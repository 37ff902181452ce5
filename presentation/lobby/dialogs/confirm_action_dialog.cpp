/*
 * Asks a question and hands the answer to a waiting coroutine through the model's Result. Answer
 * writes it before closing, since AskToConfirm reads it as soon as the window has gone.
 */
#include "presentation/lobby/dialogs/confirm_action_dialog.h"

#include "client/gui/gui_service.h"
#include "client/view_components/texts/locale_component.h"

namespace Quarvel {

using namespace Engine;

class ConfirmActionDialog final : public BaseDialog<ConfirmActionDialogModel> {
public:
    void Confirm() { Answer(true); }
    void Cancel() { Answer(false); }

private:
    void OnIniting() override { _locale->SetValue(Model().Locale()); }
    void Answer(bool result) {
        Model().Result = result;
        Close();
    }

    Ref<LocaleComponent> _locale;
    FIELDS_OF(ConfirmActionDialog, BaseView, _locale);
    ACTIONS_OF(ConfirmActionDialog, BaseView, Confirm, Cancel);
};
REGISTER_CONTENT(ConfirmActionDialog);
REGISTER_WINDOW(ConfirmActionDialogModel, "Gui/Dialogs/ConfirmActionDialog");

// The question is taken by value because a coroutine can outlive its caller's text. It must be set
// before the dialog is shown, as OnIniting reads it once.
Task<bool> AskToConfirm(GuiService& gui, std::string question) {
    auto dialog = gui.Get<ConfirmActionDialogModel>();
    dialog.Model().SetData(std::move(question));
    Task<> closed = gui.WaitWindowCloseFinish(dialog);
    co_await closed;
    co_return dialog.Model().Result;
}

} // namespace Quarvel
