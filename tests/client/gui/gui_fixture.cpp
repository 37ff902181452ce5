/*
 * Registers four trial windows and runs a GuiService for the tests that derive from GuiTest. The
 * screens wait a frame when they show and another when they hide, so a test can act in between;
 * the dialogs add nothing to BaseDialog.
 */
#include "tests/client/gui/gui_fixture.h"

#include "engine/time/frame_loop.h"
#include "engine/ui/canvas.h"

using namespace Engine;
using namespace Quarvel;

namespace {

class TrialScreen final : public BaseWindow<TrialModel> {
    Task<> OnShowing() override { co_await MainLoop().NextFrame(); }
    Task<> OnHiding() override { co_await MainLoop().NextFrame(); }
};
class TrialDialog final : public BaseDialog<TrialModel> {};
REGISTER_CONTENT(TrialScreen);
REGISTER_CONTENT(TrialDialog);

} // namespace

REGISTER_WINDOW(ScreenA, "../tests/client/gui/ScreenA");
REGISTER_WINDOW(ScreenB, "../tests/client/gui/ScreenB");
REGISTER_WINDOW(DialogA, "../tests/client/gui/DialogA");
REGISTER_WINDOW(DialogB, "../tests/client/gui/DialogB");

void TrialModel::Show() {
    if (FailsToShow) throw std::runtime_error("it won't show");
}

GuiTest::GuiTest() {
    Services.AddInjectObject<IReloader>(*this);
    Restart();
}

void GuiTest::Restart() {
    // Gui is still null when the constructor calls this. Later on, the old service is disposed
    // before the new one is made.
    if (Gui) Gui->Dispose();
    Gui = &Services.AddDisposebleObject(Services.Make<GuiService>(Services, Settings), 2);
    Frames();
}

std::string GuiTest::CurrentScreen() const {
    const auto& screen = Gui->Logic().CurrentScreen().Peek();
    return screen ? screen->Name() : "";
}

int GuiTest::OrderOf(std::string_view path) const {
    return Find<Ui::Canvas>(path).SortingOrder;
}
