#include "foundation/logging/handler_settings.h"

namespace Quarvel {

namespace {

PrioritySwitches SwitchesOf(LogType level) {
    auto has = [&](LogType bit) { return (static_cast<int>(level) & static_cast<int>(bit)) != 0; };
    return {{LogPriority::Trace, has(LogType::Trace)},
            {LogPriority::Info, has(LogType::Info)},
            {LogPriority::Warning, has(LogType::Warning)}};
}

} // namespace

std::map<std::string, PrioritySwitches, std::less<>> HandlerSettings::LogTypes() const {
    std::map<std::string, PrioritySwitches, std::less<>> types;
    for (const Data& data : _types)
        types[data.Type] = SwitchesOf(data.Level);
    return types;
}

PrioritySwitches HandlerSettings::LogDefaultTypes() const {
    return SwitchesOf(_defaultTypes);
}

} // namespace Quarvel
