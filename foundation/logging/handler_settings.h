// The authored log settings: which priorities of which categories are written.
#pragma once

#include <functional>

#include "foundation/logging/log_handler.h"

namespace Quarvel {

/// Bits.
enum class LogType { Trace = 1, Warning = 2, Info = 4, Error = 8 };
ENUM_NAMES(LogType, Trace, Warning, Info, Error);

/// How much the meta engine tells its log listener.
enum class LogLogicType { None, Error, Change, Info, Trace };
ENUM_NAMES(LogLogicType, None, Error, Change, Info, Trace);

class HandlerSettings : public ILogSettings {
public:
    struct LogicData {
        LogLogicType Default = LogLogicType::None;
        LogLogicType Emulate = LogLogicType::None; // of the emulated server
        FIELDS(LogicData, Default, Emulate);
    };

    struct Data {
        std::string Type; // the category, as the module's log names it
        std::string Name; // for whoever edits the settings
        LogType Level{};
        FIELDS(Data, Type, Name, Level);
    };

    LogicData Logic;

    std::map<std::string, PrioritySwitches, std::less<>> LogTypes() const override;
    PrioritySwitches LogDefaultTypes() const override;

private:
    LogType _defaultTypes{};
    std::vector<Data> _types;

    FIELDS(HandlerSettings, Logic, _defaultTypes, _types);
};

} // namespace Quarvel
