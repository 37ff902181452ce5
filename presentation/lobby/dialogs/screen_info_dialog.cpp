/*
 * Shows the explanation of one screen: as the view initialises, the model's screen type becomes
 * the value of its state component.
 */
#include "presentation/lobby/dialogs/screen_info_dialog.h"

#include "client/gui/window_view.h"
#include "client/view_components/states/state_component.h"

namespace Quarvel {

class ScreenInfoDialog final : public BaseDialog<ScreenInfoDialogModel> {
    void OnIniting() override { State().SetValue(Model().Type()); }
};
REGISTER_CONTENT(ScreenInfoDialog);
REGISTER_WINDOW(ScreenInfoDialogModel, "Gui/Dialogs/ScreenInfoDialog");

} // namespace Quarvel
