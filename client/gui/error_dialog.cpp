/*
 * Shows the dialog for a failure and starts the client anew when the reason asks for it.
 * ProcessError reports the reason and opens the window with it; the dialog picks its text and link
 * from that, and its click goes to the model, which decides about the reload.
 */
#include "client/gui/error_dialog.h"

#include "client/gui/gui_service.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/locale_component.h"
#include "engine/core/platform.h"
#include "foundation/analytics/analytic_event.h"

namespace Quarvel {

class ErrorDialog final : public BaseDialog<ErrorDialogModel> {
public:
    // The Debug type is also what IsDialogShown counts.
    ErrorDialog() { _context = {.SortWindowType = WindowType::Debug, .ShowFade = false}; }

    void Click() {
        // Reload returns at once, so the dialog is still there to be closed afterwards.
        Model().Click();
        Close();
    }

private:
    void OnIniting() override {
        _reasonState->SetValue(Model().Reason);
        auto [address, label] = StoreLink();
        _metaConnectionFailedLocale->SetManualBuild().SetValue(address).SetValue(label).ManualBuild();
        // Without an address for this platform the line with the link is hidden.
        if (address.empty()) _metaConnectionFailedLocale->Object().SetActive(false);
    }

    std::pair<std::string, std::string> StoreLink() const {
        if (Engine::RunningPlatform == Engine::Platform::IOS) return {_iosStorePageUrl, "App Store"};
        if (Engine::RunningPlatform == Engine::Platform::Android)
            return {_androidStorePageUrl, "Google Play"};
        return {_webSiteUrl, "link"};
    }

    Engine::Ref<StateComponent> _reasonState;
    Engine::Ref<LocaleComponent> _metaConnectionFailedLocale;
    std::string _iosStorePageUrl, _androidStorePageUrl, _webSiteUrl;

    FIELDS(ErrorDialog, _reasonState, _metaConnectionFailedLocale, _iosStorePageUrl, _androidStorePageUrl,
           _webSiteUrl);
    ACTIONS(ErrorDialog, Click);
};
REGISTER_CONTENT(ErrorDialog);
REGISTER_WINDOW(ErrorDialogModel, "Gui/Technical/ErrorDialog");

void ErrorDialogModel::Click() const {
    // The order of the enum decides: reasons strictly between these two reload, while those from
    // NoReloadRequired on only close the dialog. A new reason must be placed accordingly.
    if (Reason > ErrorReason::Unknown && Reason < ErrorReason::NoReloadRequired) Use<IReloader>().Reload();
}

void GuiErrorController::ProcessError(ErrorReason reason) {
    // Neither an event nor a dialog comes of an unknown reason.
    if (reason == ErrorReason::Unknown) return;
    AnalyticEvent event(AnalyticEventType::ErrorDialogShown);
    AnalyticHandler::Send(event.AddParam(AnalyticDynamicParamObject::Reason, reason));
    _gui.Get<ErrorDialogModel>().Show([&](ErrorDialogModel& model) { model.Reason = reason; });
}

bool GuiErrorController::IsDialogShown() const {
    // Any window of the Debug type counts, not just this dialog.
    return _gui.Logic().GetCountWindows({WindowType::Debug}) > 0;
}

} // namespace Quarvel
