// The client's commands as typed calls, one for each line of the command table:
//
//     if (auto rewards = commands.BuyProduct(categoryId, productId)) Show(*rewards);
//
// A command takes effect at once, and is queued for the backend if it changed anything. One that fails
// changes nothing, is reported to the log listener, and gives none or false.
#pragma once

#include "engine/core/event.h"
#include "meta/commands/command_table.h"
#include "meta/engine/command_data.h"

namespace Quarvel::Meta {

class CommandDataStorage;
class MetaLogic;

/// What happens around every command on the client.
class CommandFrame {
public:
    CommandFrame(MetaLogic& logic, CommandDataStorage& queue) : _logic(logic), _queue(queue) {}

    /// After each command that succeeded, when its changes are shown; even if there were none.
    Engine::Event<> OnApplyChanges;

    bool Run(std::string_view name, Arguments args, Engine::FunctionRef<void(Mechanics&)> body);
    /// Any command of the table, for tools. An unknown name changes nothing.
    bool Run(std::string_view name, const Arguments& args);
    /// A command that another player has caused. It is queued with the server's id before its arguments.
    bool Execute(int serverCommandId, std::string_view name, Arguments args);

private:
    void PostCommand(CommandData command);

    MetaLogic& _logic;
    CommandDataStorage& _queue;
};

/// What the caller gets for a command's result.
template<class Result>
struct OutcomeOf : std::type_identity<std::optional<Result>> {};
template<class Result>
struct OutcomeOf<std::optional<Result>> : OutcomeOf<Result> {};
template<>
struct OutcomeOf<bool> : std::type_identity<bool> {};
template<>
struct OutcomeOf<void> : OutcomeOf<bool> {};

template<class Signature>
struct Command;

template<class Result, class... Parameters>
struct Command<Result(Parameters...)> {
    CommandFrame& Frame;
    std::string_view Name;
    Result (*Operation)(Mechanics&, Parameters...);

    typename OutcomeOf<Result>::type operator()(Parameters... args) const {
        typename OutcomeOf<Result>::type outcome{};
        Frame.Run(Name, MakeArguments(args...), [&](Mechanics& meta) {
            if constexpr (std::is_void_v<Result>)
                Operation(meta, args...), outcome = true;
            else
                outcome = Operation(meta, args...);
        });
        return outcome;
    }
};

#define META_MEMBER(Module, Result, Name, ...) Command<Result(__VA_ARGS__)> Name{Frame, #Name, Module::Name};

struct Commands {
    CommandFrame& Frame;
    META_PLAYER_COMMANDS(META_MEMBER)
};

struct CommandsCheat {
    CommandFrame& Frame;
    META_CHEAT_COMMANDS(META_MEMBER)
};

struct CommandsTech {
    CommandFrame& Frame;
    META_TECH_COMMANDS(META_MEMBER)
};

#undef META_MEMBER

} // namespace Quarvel::Meta
