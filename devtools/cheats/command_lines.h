// Makes lines of the rows of the meta game's command table:
//
//     const Meta::CommandsTech& commands = ...;
//     META_TECH_COMMANDS(ADD_COMMAND_LINE)     adds them to the OperationList called `tab`
#pragma once

#include "devtools/panels/operation.h"
#include "meta/logic/commands.h"

namespace Quarvel {

/// Of "int roadId, bool isPremium".
std::vector<OperationParameter> ParametersOf(std::string_view declaration);

/// One that gives an answer gets no line.
template<class Result, class... Args>
void AddCommandLine(OperationList& tab, const Meta::Command<Result(Args...)>& command,
                    std::string_view declaration) {
    if constexpr (std::is_void_v<Result>)
        tab.Add(std::string(command.Name), ParametersOf(declaration),
                [&command](Args... args) { command(args...); });
}

#define ADD_COMMAND_LINE(Module, Result, Name, ...) AddCommandLine(tab, commands.Name, #__VA_ARGS__);

} // namespace Quarvel
