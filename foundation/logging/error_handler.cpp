/*
 * Hands errors to one controller that the whole process shares. Both forms of HandleError reach it
 * through Instance, which falls back to a controller that writes to the engine's log; Create fills
 * in a record for callers that have only a message.
 */
#include "foundation/logging/error_handler.h"

#include "engine/core/log.h"

namespace Quarvel {

std::string IError::ToString() const {
    // The function gets the whole record, so it can use Data too, which the common form leaves
    // out.
    if (Text) return Text(*this);
    return fmt::format("Error code = {0}, name = {1}, message = {2}, stackTrace = \n{3}", Code, Name, Message,
                       StackTrace);
}

namespace ErrorHandler {

namespace {

class SimpleErrorController : public IErrorController {
public:
    void ProcessError(std::string_view, const IError& error) override {
        Engine::Log::Error("{0}", error.ToString());
    }
    void ProcessError(std::string_view, const std::exception& exception) override {
        Engine::Log::Exception(exception);
    }
};

std::shared_ptr<IErrorController> Controller;

IErrorController& Instance() {
    if (!Controller) Controller = std::make_shared<SimpleErrorController>();
    return *Controller;
}

} // namespace

// Replaces the earlier controller. After a null one, the next error installs the simple controller
// again.
void Init(std::shared_ptr<IErrorController> controller) {
    Controller = std::move(controller);
}

void HandleError(const IError& error, std::string_view type) {
    Instance().ProcessError(type, error);
}

void HandleError(const std::exception& exception, std::string_view type) {
    Instance().ProcessError(type, exception);
}

IError Create(std::string message, int code, std::string name, std::optional<std::string> stackTrace) {
    // An empty trace counts as given; only a missing one is replaced by the current stack.
    return {code, std::move(name), std::move(message),
            stackTrace ? *std::move(stackTrace) : Engine::Log::StackTrace()};
}

} // namespace ErrorHandler

} // namespace Quarvel
