/*
 * Ties the dialog's Quit action to the callback in its model, which must be set before the press,
 * as calling an empty std::function throws.
 */
#include "presentation/match_end/leave_match_dialog.h"

#include "client/gui/window_view.h"

namespace Quarvel {

class LeaveMatchDialog final : public BaseDialog<LeaveMatchDialogModel> {
public:
    void Quit() { Model().Quit(); }

private:
    ACTIONS_OF(LeaveMatchDialog, BaseView, Quit);
};
REGISTER_CONTENT(LeaveMatchDialog);
REGISTER_WINDOW(LeaveMatchDialogModel, "Gui/MatchEnd/LeaveDialog");

} // namespace Quarvel
