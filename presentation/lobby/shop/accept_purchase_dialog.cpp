/*
 * Shows a price and one of two types of purchase, and passes the answer to the actions that
 * SetData stored in the model. SetData must come before the view's OnIniting, which reads price
 * and type once.
 */
#include "presentation/lobby/shop/accept_purchase_dialog.h"

#include "client/gui/window_view.h"
#include "client/view_components/states/state_component.h"
#include "presentation/lobby/common/price_component.h"
#include "presentation/models/roads_model.h"

namespace Quarvel {

using namespace Engine;

class AcceptPurchaseDialog final : public BaseDialog<AcceptPurchaseDialogModel> {
public:
    void Decline() { Model().Decline(); }

private:
    void OnIniting() override {
        _price->SetData(Model().Price, [this] {
            // The action runs while the dialog is still open; it closes afterwards whatever the
            // outcome.
            Model().Purchase();
            Close();
        });
        _typeState->SetValue(Model().Type);
    }

    Ref<PriceComponent> _price;
    Ref<StateComponent> _typeState;
    FIELDS_OF(AcceptPurchaseDialog, BaseView, _price, _typeState);
    ACTIONS_OF(AcceptPurchaseDialog, BaseView, Decline);
};
REGISTER_CONTENT(AcceptPurchaseDialog);
REGISTER_WINDOW(AcceptPurchaseDialogModel, "Gui/Dialogs/AcceptPurchaseDialog");

void AcceptPurchaseDialogModel::SetData(DialogType type, Design::Price price,
                                        std::function<void()> purchaseAction,
                                        std::function<void()> declineAction) {
    Type = type;
    Price = std::move(price);
    _purchaseAction = std::move(purchaseAction);
    _declineAction = std::move(declineAction);
}

void AcceptPurchaseDialogModel::Show() {
    // An offer belongs to its season, so the dialog closes when that ends.
    Disposables += OnSeasonEnd(Use<RoadsModel>(), [this] { Close(); });
}

} // namespace Quarvel
