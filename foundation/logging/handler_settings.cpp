#include "foundation/logging/handler_settings.h"

namespace Quarvel {

namespace {

PrioritySwitches SwitchesOf(int level) {
    return {{LogPriority::Trace, level & HandlerSettings::Trace},
            {LogPriority::Info, level & HandlerSettings::Info},
            {LogPriority::Warning, level & HandlerSettings::Warning}};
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
