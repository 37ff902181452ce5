/*
 * Translates the authored level bits into the switches by priority that LogHandler looks up.
 */
#include "foundation/logging/handler_settings.h"

#include "engine/core/flags.h"

namespace Quarvel {

namespace {

// Level 5 is Trace and Info, 1 + 4, so Warning is off. The Error bit has no switch, as errors have
// no priority.
PrioritySwitches SwitchesOf(LogType level) {
    return {{LogPriority::Trace, Engine::HasAny(level, LogType::Trace)},
            {LogPriority::Info, Engine::HasAny(level, LogType::Info)},
            {LogPriority::Warning, Engine::HasAny(level, LogType::Warning)}};
}

} // namespace

std::map<std::string, PrioritySwitches, std::less<>> HandlerSettings::LogTypes() const {
    std::map<std::string, PrioritySwitches, std::less<>> types;
    // If a category is listed twice, the later entry wins.
    for (const Data& data : _types)
        types[data.Type] = SwitchesOf(data.Level);
    return types;
}

PrioritySwitches HandlerSettings::LogDefaultTypes() const {
    return SwitchesOf(_defaultTypes);
}

} // namespace Quarvel
