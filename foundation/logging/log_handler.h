// The one way for log lines of the game: a line has a category and a priority, the settings say which of them
// are written, and the installed controller writes them.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "engine/core/fields.h"

namespace Quarvel {

/// Errors have no priority: they go through ErrorHandler.
enum class LogPriority { Trace, Info, Warning };
ENUM_NAMES(LogPriority, Trace, Info, Warning);

using PrioritySwitches = std::map<LogPriority, bool>;

class ILogController {
public:
    virtual ~ILogController() = default;
    virtual void SendLog(std::string_view type, LogPriority priority, std::string_view message) = 0;
};

class ILogSettings {
public:
    virtual ~ILogSettings() = default;
    virtual std::map<std::string, PrioritySwitches, std::less<>> LogTypes() const = 0;
    /// Decide where a category has no switch of its own.
    virtual PrioritySwitches LogDefaultTypes() const = 0;
};

/// A line with an empty type has no category and is always written. Controller and settings are installed at
/// the start, before other threads log.
namespace LogHandler {

void Log(std::string_view message, LogPriority priority, std::string_view type);
bool IsEnable(std::string_view type, LogPriority priority);

void SetSettings(const ILogSettings& settings);
void SetController(std::shared_ptr<ILogController> controller);
/// The installed controller; a simple one is installed when there is none.
ILogController& Instance();

} // namespace LogHandler

} // namespace Quarvel
