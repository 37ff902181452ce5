// The authored log settings: which priorities of which categories are written.
#pragma once

#include "foundation/logging/log_handler.h"

namespace Quarvel {

class HandlerSettings : public ILogSettings {
public:
    enum LogType { Trace = 1, Warning = 2, Info = 4, Error = 8 }; // bits

    /// How much the meta engine tells its log listener.
    enum class LogLogicType { None, Error, Change, Info, Trace };

    struct LogicData {
        LogLogicType Default = LogLogicType::None;
        LogLogicType Emulate = LogLogicType::None; // of the emulated server
        FIELDS(LogicData, Default, Emulate);
    };

    struct Data {
        std::string Type; // the category, as the module's log names it
        std::string Name; // for whoever edits the settings
        int Level = 0;    // bits of LogType
        FIELDS(Data, Type, Name, Level);
    };

    LogicData Logic;

    std::map<std::string, PrioritySwitches, std::less<>> LogTypes() const override;
    PrioritySwitches LogDefaultTypes() const override;

private:
    int _defaultTypes = 0; // bits of LogType
    std::vector<Data> _types;

    FIELDS(HandlerSettings, Logic, _defaultTypes, _types);
};

} // namespace Quarvel
