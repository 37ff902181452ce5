#include "presentation/match/open_windows.h"

#include "client/gui/gui_service.h"

namespace Quarvel {

bool IsWindowOpen(const DependencyManager& services) {
    auto* gui = services.TryResolve<GuiService>(); // a level can be played without the client around it
    return gui && gui->Logic().CurrentWindow();
}

} // namespace Quarvel
