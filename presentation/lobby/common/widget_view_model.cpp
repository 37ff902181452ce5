/*
 * Counts the holds that keep the currency counters still, and opens dialogs through the GUI
 * service.
 */
#include "presentation/lobby/common/widget_view_model.h"

#include "client/gui/gui_service.h"
#include "engine/input/desktop.h"
#include "presentation/lobby/dialogs/advice_dialog.h"
#include "presentation/lobby/dialogs/not_enough_currency_dialog.h"

namespace Quarvel {

using namespace Engine;

Subscription WidgetViewModel::HoldCurrencies() {
    ++_holds;
    SetCanUpdateCurrencies(false);
    // With two holds the count is 2: the first release leaves 1 and the counters stay still, the
    // second reaches 0 and frees them. A release after the model has gone does nothing.
    return OnRelease([self = Ref(this)] {
        if (self && --self->_holds == 0) self->SetCanUpdateCurrencies(true);
    });
}

void WidgetViewModel::ShowNotEnoughCurrencyDialog(const Design::Price& price) const {
    _gui.Get<NotEnoughCurrencyDialogModel>().Show([&](auto& dialog) { dialog.Init(price); });
}

void WidgetViewModel::CopyToClipboard(const std::string& value) const {
    Desktop::SetClipboard(value);
    ShowAdvice(_gui, AdviceDialogModel::MessageType::CopiedToClipboard);
}

} // namespace Quarvel
