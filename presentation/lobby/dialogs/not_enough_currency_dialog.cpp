#include "presentation/lobby/dialogs/not_enough_currency_dialog.h"

#include "client/gui/transition_service.h"
#include "client/gui/window_view.h"
#include "client/view_components/content/content_component.h"
#include "presentation/lobby/navigation/lobby_scenarios.h"

namespace Quarvel {

using namespace Engine;

class NotEnoughCurrencyDialog final : public BaseDialog<NotEnoughCurrencyDialogModel> {
public:
    void OnToStoreClick() { Model().GoToRoom(RoomType::Shop); }

private:
    void OnIniting() override { _content->SetValue(Model().CurrencyId); }

    Ref<ContentComponent> _content;
    FIELDS_OF(NotEnoughCurrencyDialog, BaseView, _content);
    ACTIONS_OF(NotEnoughCurrencyDialog, BaseView, OnToStoreClick);
};
REGISTER_CONTENT(NotEnoughCurrencyDialog);
REGISTER_WINDOW(NotEnoughCurrencyDialogModel, "Gui/Dialogs/NotEnoughCurrencyDialog");

void NotEnoughCurrencyDialogModel::GoToRoom(RoomType room) const {
    Use<TransitionService>().ExecuteAsync(
        ShowRoomIgnoreStackScenario(Services(), room, {.ContainerIndex = CurrencyId}));
}

} // namespace Quarvel
