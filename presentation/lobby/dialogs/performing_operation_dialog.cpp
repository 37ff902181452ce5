/*
 * Ties the waiting dialog's model to its layout and to a view that adds no action or logic of its
 * own.
 */
#include "presentation/lobby/dialogs/performing_operation_dialog.h"

#include "client/gui/window_view.h"

namespace Quarvel {

class PerformingOperationDialog final : public BaseDialog<PerformingOperationDialogModel> {};
REGISTER_CONTENT(PerformingOperationDialog);
REGISTER_WINDOW(PerformingOperationDialogModel, "Gui/Dialogs/PerformingOperationDialog");

} // namespace Quarvel
