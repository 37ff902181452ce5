/*
 * Deletes the account after a second step in the same window. The view only switches its state and
 * passes the final tap on; the model then starts a task that shows a busy dialog, waits for the
 * answer to end and hides the dialog again.
 */
#include "presentation/lobby/account/delete_account_dialog.h"

#include "client/gui/gui_service.h"
#include "client/view_components/states/state_component.h"
#include "network/social/auth_controller.h"
#include "presentation/lobby/dialogs/performing_operation_dialog.h"

namespace Quarvel {

using namespace Engine;

namespace {

// Holds references to the two services and nothing of the model or its window, which is why it can
// outlast both.
Task<> DeleteBehindBusyDialog(GuiService& gui, AuthController& account) {
    auto busy = gui.Get<PerformingOperationDialogModel>();
    busy.Show();
    Signal<bool> answer = account.DeleteAccount();
    co_await answer.End();
    busy.Hide(); // also after a yes: without a backend no reload follows
}

} // namespace

void DeleteAccountDialogModel::DeleteAccount() const {
    Services().Tasks.Start(DeleteBehindBusyDialog(Use<GuiService>(), Use<AuthController>()));
}

class DeleteAccountDialog final : public BaseDialog<DeleteAccountDialogModel> {
public:
    void SecondStep() { State().SetValue("SecondStep"); }
    void DeleteAccount() { Model().DeleteAccount(); }

private:
    void OnIniting() override { State().SetValue("FirstStep"); }

    ACTIONS_OF(DeleteAccountDialog, BaseView, SecondStep, DeleteAccount);
};
REGISTER_CONTENT(DeleteAccountDialog);
REGISTER_WINDOW(DeleteAccountDialogModel, "Gui/Dialogs/DeleteAccountDialog");

} // namespace Quarvel
