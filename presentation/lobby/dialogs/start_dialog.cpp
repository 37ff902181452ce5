/*
 * Passes the player's consent on: the view's one action completes the model's signal first and
 * closes the dialog after it.
 */
#include "presentation/lobby/dialogs/start_dialog.h"

#include "client/gui/window_view.h"

namespace Quarvel {

REGISTER_WINDOW(StartDialogModel, "Gui/Dialogs/StartDialog");

class StartDialog final : public BaseDialog<StartDialogModel> {
public:
    void Agree() {
        Model().Agree();
        Close();
    }
    ACTIONS_OF(StartDialog, BaseView, Agree);
};
REGISTER_CONTENT(StartDialog);

} // namespace Quarvel
