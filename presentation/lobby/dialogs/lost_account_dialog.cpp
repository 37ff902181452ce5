/*
 * Registers a model and a view that add nothing to their bases, and the model's template.
 */
#include "presentation/lobby/dialogs/lost_account_dialog.h"

#include "client/gui/window_view.h"

namespace Quarvel {

REGISTER_WINDOW(LostAccountDialogModel, "Gui/Dialogs/LostAccountDialog");

class LostAccountDialog final : public BaseDialog<LostAccountDialogModel> {};
REGISTER_CONTENT(LostAccountDialog);

} // namespace Quarvel
