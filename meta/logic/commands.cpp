/*
 * Runs each client command as a transaction. Run begins it in the logic and calls the body; an
 * exception undoes it, while success leads to PostCommand, which numbers the command, queues it
 * and then tells the observers. The two calls by name look up the command table and go through the
 * same path.
 */
#include "meta/logic/commands.h"

#include <fmt/format.h>

#include "meta/commands/dispatcher.h"
#include "meta/engine/command_data_storage.h"
#include "meta/logic/meta_logic.h"
#include "meta/rules/numbers.h"

namespace Quarvel::Meta {

bool CommandFrame::Run(std::string_view name, Arguments args, Engine::FunctionRef<void(Mechanics&)> body) {
    Logger::Block block(_logic.Log, LogActionType::Command,
                        fmt::format(" Execute command = {0}({1})", name, JoinArguments(args, ", ")));
    // Outside the try, so a command begun inside another throws without undoing the one that is
    // running.
    _logic.BeginCommand(_queue.TimeNow());
    try {
        body(_logic.Game);
    } catch (const std::exception& error) {
        _logic.UndoCommand();
        _logic.Log.Exception(error, name, args);
        return false;
    }
    // The time is the one the command began with, not that of its end.
    PostCommand({.NameCommand = std::string(name), .Args = std::move(args), .Time = _logic.Data.CurrentTime});
    return true;
}

// The command is over before anybody hears of it, since the sender and the observers may issue the next.
void CommandFrame::PostCommand(CommandData command) {
    ChangeStorage& journal = _logic.Journal;
    // A command without changes takes no id: after command 41, one that changes nothing leaves
    // LastCommandId at 41, and the next that does gets 42.
    if (journal.HasChanges()) {
        command.CommandId = _logic.State.LastCommandId = WrappingAdd(_logic.State.LastCommandId, 1);
        command.StateHash = journal.GetHashChanges();
    }
    std::string log = _logic.Log.CurrentMessage();
    std::vector<ChangeData> changes = journal.Commit();
    _queue.SaveCommand(std::move(command), changes, std::move(log));
    journal.WriteLog(changes);
    journal.ApplyChanges();
    OnApplyChanges();
}

bool CommandFrame::Run(std::string_view name, const Arguments& args) {
    return Run(name, args, [&](Mechanics& meta) {
        if (const CommandInfo* command = FindCommand(name)) command->Run(meta, args);
    });
}

bool CommandFrame::Execute(int serverCommandId, std::string_view name, Arguments args) {
    args.insert(args.begin(), {std::to_string(serverCommandId)});
    // The frame gets a copy of args, since the body still reads them. A name outside the Remote
    // group runs nothing, yet the result is true.
    return Run(name, args, [&](Mechanics& meta) {
        const CommandInfo* command = FindCommand(name);
        if (command && command->Group == CommandGroup::Remote) command->Run(meta, args);
    });
}

} // namespace Quarvel::Meta
