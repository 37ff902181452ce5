// The one dialog for every error that the player must see. Its button reloads the client, or only closes it.
#pragma once

#include "client/gui/window_model.h"
#include "foundation/logging/error_handler.h"

namespace Quarvel {

class GuiService;

class ErrorDialogModel final : public BaseWindowModel {
public:
    ErrorReason Reason = ErrorReason::Unknown;
    void Click() const;
};

class GuiErrorController {
public:
    explicit GuiErrorController(GuiService& gui) : _gui(gui) {}
    /// Shows nothing for Unknown. A second error takes the place of the first.
    void ProcessError(ErrorReason reason);
    bool IsDialogShown() const;

private:
    GuiService& _gui;
};

} // namespace Quarvel
