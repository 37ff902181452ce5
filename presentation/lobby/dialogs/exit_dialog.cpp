/*
 * Passes the view's Exit through the model to QuitRequested of the main input; nothing here closes
 * the dialog or ends the program itself.
 */
#include "presentation/lobby/dialogs/exit_dialog.h"

#include "client/gui/window_view.h"
#include "engine/input/input.h"

namespace Quarvel {

REGISTER_WINDOW(ExitDialogModel, "Gui/Dialogs/ExitDialog");

void ExitDialogModel::Exit() const {
    Engine::MainInput().QuitRequested();
}

class ExitDialog final : public BaseDialog<ExitDialogModel> {
public:
    void Exit() { Model().Exit(); }
    ACTIONS_OF(ExitDialog, BaseView, Exit);
};
REGISTER_CONTENT(ExitDialog);

} // namespace Quarvel
