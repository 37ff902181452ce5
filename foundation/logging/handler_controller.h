// What the client installs as its log and its error controller: writes to the engine's log and shows coded
// errors to the player once the error dialog is there.
#pragma once

#include <functional>

#include "engine/core/event.h"
#include "foundation/logging/error_handler.h"
#include "foundation/logging/log_handler.h"

namespace Quarvel {

class HandlerController : public ILogController, public IErrorController {
public:
    /// `showError` opens the error dialog for a reason, until the subscription is dropped or another is
    /// bound.
    [[nodiscard]] Engine::Subscription BindErrorController(std::function<void(ErrorReason)> showError);

    void SendLog(std::string_view type, LogPriority priority, std::string_view message) override;
    void ProcessError(std::string_view type, const IError& error) override;
    void ProcessError(std::string_view type, const std::exception& exception) override;

private:
    std::weak_ptr<std::function<void(ErrorReason)>> _showError;
};

} // namespace Quarvel
