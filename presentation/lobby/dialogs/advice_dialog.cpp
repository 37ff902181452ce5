/*
 * Shows a message that closes itself, and offers two functions to open it. ShowAdvice fills the
 * model before the dialog reads it; the dialog then runs its own closing task. OpenPage hands an
 * address to the desktop and reports it the same way.
 */
#include "presentation/lobby/dialogs/advice_dialog.h"

#include "client/gui/gui_service.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/locale_component.h"
#include "engine/input/desktop.h"
#include "engine/input/input.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/interface.h"
#include "presentation/lobby/navigation/free_moment.h"

namespace Quarvel {

using namespace Engine;

class AdviceDialog final : public BaseDialog<AdviceDialogModel> {
    void OnIniting() override {
        State().PlayState(Model().Message);
        if (!Model().Value.empty()) _locale->SetValue(Model().Value);
    }

    Task<> OnShowing() override {
        // Started rather than awaited, so that the showing ends at once and doesn't last as long
        // as the message.
        Tasks.Start(CloseInTime());
        co_return;
    }

    Task<> CloseInTime() {
        Signal<> end = MainLoop().After(AdviceDialogModel::LifeTime);
        // A press ends the wait early, but not within GraceTime, so the click that opened the
        // message can't also close it.
        Disposables += Ui::MainInterface().Pointers.Pressed.Subscribe(
            [end, since = MainLoop().Clock.RealTime](SceneObject*) {
                if (MainLoop().Clock.RealTime - since > GraceTime) end.Complete();
            });
        co_await end;
        // A closing window takes the input for a moment, and that press is meant for something else.
        while (MainInput().IsAnythingHeld())
            co_await MainLoop().NextFrame();
        Close();
    }

    Ref<LocaleComponent> _locale;
    FIELDS_OF(AdviceDialog, BaseView, _locale);
};
REGISTER_CONTENT(AdviceDialog);
REGISTER_WINDOW(AdviceDialogModel, "Gui/Dialogs/AdviceDialog");

void ShowAdvice(GuiService& gui, AdviceDialogModel::MessageType message, const std::string& value) {
    gui.Get<AdviceDialogModel>().Show([&](AdviceDialogModel& advice) {
        advice.Message = message;
        advice.Value = value;
    });
}

void OpenPage(GuiService& gui, const std::string& url) {
    Desktop::OpenUrl(url);
    // Leaves out the scheme and its slashes. With a one-letter scheme the colon is at 1, the
    // search starts at 2, passes two slashes, and the text from 4 on is shown. Without a colon,
    // npos + 1 is 0 and the search starts at the beginning. If nothing but slashes is left, min
    // turns npos into the size, so substr gives an empty text and doesn't throw.
    size_t address = url.find_first_not_of('/', url.find(':') + 1);
    ShowAdvice(gui, AdviceDialogModel::MessageType::OpeningPage, url.substr(std::min(address, url.size())));
}

} // namespace Quarvel
