// Something locked, which says why when it is tapped: "LockedElementWidget": "WeekHasNotStarted", "Tap":
// "Show".
#include "client/elements/base_element.h"
#include "client/gui/gui_service.h"
#include "presentation/lobby/dialogs/advice_dialog.h"

namespace Quarvel {

class LockedElementWidget final : public BaseWidget {
public:
    void Show() { ShowAdvice(Use<GuiService>(), Message); }

    AdviceDialogModel::MessageType Message = AdviceDialogModel::MessageType::WorkInProgress;
    FIELDS(LockedElementWidget, Message);
    ACTIONS(LockedElementWidget, Show);
};
REGISTER_CONTENT(LockedElementWidget);

} // namespace Quarvel
