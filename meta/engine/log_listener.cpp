/*
 * Forwards what the logger hands over to TurnBasedHandlerUtility, together with this listener's
 * engine type; the kind of action is ignored.
 */
#include "meta/engine/log_listener.h"

#include <fmt/format.h>

namespace Quarvel::Meta {

void ClientLogListener::Log(const std::string& label, const std::string& message, LogActionType,
                            bool hasError) {
    // A block with an error goes out whole as an error, without its label; otherwise the label
    // heads the text.
    if (hasError)
        TurnBasedHandlerUtility::Error(message, _type);
    else
        TurnBasedHandlerUtility::Info(label + ". Log:\n" + message, _type);
}

void ClientLogListener::LogChanges(const std::string& label, std::span<const std::string> changes) {
    TurnBasedHandlerUtility::Info(fmt::format("{0}. Changes: \n {1}\n", label, fmt::join(changes, "\n")),
                                  _type);
}

// The command's name and arguments are left out; only the exception is reported.
void ClientLogListener::Exception(const std::exception& exception, std::string_view,
                                  std::span<const Engine::JsonText>) {
    TurnBasedHandlerUtility::Error(exception, _type);
}

void ClientLogListener::LogImmediately(const std::string& message, LogActionType) {
    TurnBasedHandlerUtility::Info(message, _type);
}

} // namespace Quarvel::Meta
