// The one way for errors of the game: a record or an exception, with its category, goes to the installed
// controller.
#pragma once

#include <any>
#include <cstdint>
#include <exception>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/core/fields.h"

namespace Quarvel {

/// How services report a failure.
struct IError {
    std::int64_t Code = 0;
    std::string Name;
    std::string Message;
    std::string StackTrace;
    std::any Data; ///< whatever else its reporter knows
    /// For a kind of error that has a text form of its own.
    std::string (*Text)(const IError&) = nullptr;

    std::string ToString() const;
};

class IErrorController {
public:
    virtual ~IErrorController() = default;
    virtual void ProcessError(std::string_view type, const IError& error) = 0;
    virtual void ProcessError(std::string_view type, const std::exception& exception) = 0;
};

/// Why the player sees an error dialog. Its button reloads the client for the reasons from 1 to 998.
enum class ErrorReason {
    Unknown = 0,
    ReloadRequired = 1,
    MetaConnectionFailed = 2,
    SynchronizationFailed = 3,
    NoReloadRequired = 999,
    MatchmakingFailed = 1000,
    MatchmakingTimedout = 1001,
    MatchConnectionFailed = 1002,
    ApplicationUnpaused = 1003,
    SomethingWentWrong = 1004
};
ENUM_NAMES(ErrorReason, Unknown, ReloadRequired, MetaConnectionFailed, SynchronizationFailed,
           NoReloadRequired, MatchmakingFailed, MatchmakingTimedout, MatchConnectionFailed,
           ApplicationUnpaused, SomethingWentWrong);

/// The controller is installed at the start, before other threads report errors. A simple one, which writes
/// to the engine's log, is installed when an error comes earlier.
namespace ErrorHandler {

void Init(std::shared_ptr<IErrorController> controller);
void HandleError(const IError& error, std::string_view type);
void HandleError(const std::exception& exception, std::string_view type);

/// Without a stack trace it takes the current one.
IError Create(std::string message, int code = 0, std::string name = "SimpleError",
              std::optional<std::string> stackTrace = std::nullopt);

} // namespace ErrorHandler

} // namespace Quarvel
