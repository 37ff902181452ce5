/*
 * Writes lines and errors to the engine's log, and passes the reason of a coded error to the bound
 * dialog function, if it is still there.
 */
#include "foundation/logging/handler_controller.h"

#include "engine/core/log.h"

namespace Quarvel {

Engine::Subscription HandlerController::BindErrorController(std::function<void(ErrorReason)> showError) {
    // The subscription is the only lasting owner of the function and the member just a weak
    // pointer, so dropping the subscription unbinds it.
    auto kept = std::make_shared<std::function<void(ErrorReason)>>(std::move(showError));
    _showError = kept;
    return kept;
}

void HandlerController::SendLog(std::string_view type, LogPriority priority, std::string_view message) {
    switch (priority) {
    case LogPriority::Trace:
    case LogPriority::Info:
        Engine::Log::Plain("[{0}]: {1}", type, message);
        break;
    case LogPriority::Warning:
        Engine::Log::Warning("[{0}]: {1}", type, message);
        break;
    }
}

void HandlerController::ProcessError(std::string_view type, const IError& error) {
    // The code is the reason: 2 shows as MetaConnectionFailed.
    auto reason = static_cast<ErrorReason>(static_cast<std::int32_t>(error.Code));
    Engine::Log::Error("[{0}]: ({1}) {2}", type, Engine::EnumText(reason), error.Message);
    // The lock keeps the function alive through the call, even if the subscription is dropped
    // meanwhile.
    if (auto showError = _showError.lock()) (*showError)(reason);
}

void HandlerController::ProcessError(std::string_view, const std::exception& exception) {
    Engine::Log::Exception(exception);
}

} // namespace Quarvel
