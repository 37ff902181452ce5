/*
 * Shows the content that belongs to the road given to the dialog's model, and follows that road
 * while the dialog is set up. Without a road the content stays as it is.
 */
#include "presentation/lobby/roads/road_info_dialog.h"

#include "client/gui/window_view.h"
#include "client/view_components/content/content_component.h"
#include "presentation/models/roads_model.h"

namespace Quarvel {

class RoadInfoDialog final : public BaseDialog<RoadInfoDialogModel> {
    void OnIniting() override {
        if (!Model().Road) return;
        Disposables += Model().Road->Subscribe([this](const RoadEntityModel* road) {
            if (road) _content->SetValue(road->Road.Id);
        });
    }

    Engine::Ref<ContentComponent> _content;
    FIELDS_OF(RoadInfoDialog, BaseView, _content);
};
REGISTER_CONTENT(RoadInfoDialog);
REGISTER_WINDOW(RoadInfoDialogModel, "Gui/Dialogs/RoadInfoDialog");

} // namespace Quarvel
