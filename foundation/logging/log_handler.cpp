/*
 * Filters log lines by category and priority and passes those that are switched on to the shared
 * controller. Log asks IsEnable first, so a controller gets no line from it that the settings turn
 * off. Settings and controller can be replaced separately.
 */
#include "foundation/logging/log_handler.h"

#include "engine/core/log.h"

namespace Quarvel::LogHandler {

namespace {

/// Writes until the client installs its own.
class LogController : public ILogController {
public:
    void SendLog(std::string_view type, LogPriority priority, std::string_view message) override {
        std::string text = fmt::format("[{0}]: {1}", type, message);
        // The plain log gets the priority as a word in front, "[Info] [Auth]: ...". The finished
        // text is an argument, not the format, so braces in a message do no harm.
        if (priority == LogPriority::Warning)
            Engine::Log::Warning("{0}", text);
        else
            Engine::Log::Plain("[{0}] {1}", Engine::EnumText(priority), text);
    }
};

std::shared_ptr<ILogController> Controller;
std::map<std::string, PrioritySwitches, std::less<>> Types;
PrioritySwitches DefaultTypes;

} // namespace

void Log(std::string_view message, LogPriority priority, std::string_view type) {
    if (IsEnable(type, priority)) Instance().SendLog(type, priority, message);
}

bool IsEnable(std::string_view type, LogPriority priority) {
    if (type.empty()) return true;
    // A category that has a switch for Warning alone still takes the common one for Info. Without
    // either, the line is off.
    if (auto switches = Types.find(type); switches != Types.end())
        if (auto own = switches->second.find(priority); own != switches->second.end()) return own->second;
    auto common = DefaultTypes.find(priority);
    return common != DefaultTypes.end() && common->second;
}

void SetSettings(const ILogSettings& settings) {
    // Both are replaced whole; nothing of the earlier settings remains.
    Types = settings.LogTypes();
    DefaultTypes = settings.LogDefaultTypes();
}

void SetController(std::shared_ptr<ILogController> controller) {
    Controller = std::move(controller);
}

ILogController& Instance() {
    if (!Controller) Controller = std::make_shared<LogController>();
    return *Controller;
}

} // namespace Quarvel::LogHandler
