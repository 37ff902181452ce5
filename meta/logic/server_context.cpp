/*
 * Replays a batch of client commands against an account loaded from its document and collects
 * either the changes or the first error. Execute hands each command that the account hasn't had to
 * Replay, which runs it and compares the hash of its journaled changes with the client's. A
 * command that passes is committed before the next one starts; one that fails is undone and ends
 * the batch. Everything works on the one _logic, which each Execute loads anew.
 */
#include "meta/logic/server_context.h"

#include <fmt/format.h>

#include "meta/commands/dispatcher.h"

namespace Quarvel::Meta {

ServerContext::ServerContext(const Design::StaticData& staticData, ILogListener& listener, IExternalAPI* api)
    : _logic(staticData, listener, true) {
    _logic.Game.Api = api;
}

ServerValidateResult ServerContext::Execute(std::string_view document, std::span<const CommandData> commands,
                                            std::shared_ptr<ResultData> lastMatchResult) {
    _logic.Load(*StateData::Parse(document));
    // It waits until a command applies it, also when a local match's result has taken its place meanwhile.
    auto keepWaiting = [&] {
        // Once LastAppliedMatchId equals its MatchId the pointer is reset, so that call loads null
        // and later ones return here. If no result was passed in, this leaves the loaded state
        // alone.
        if (!lastMatchResult) return;
        const auto& applied = _logic.State.MatchState->LastAppliedMatchId;
        if (lastMatchResult->MatchId == applied.Get().value_or("")) lastMatchResult.reset();
        _logic.State.LastMatchResult().Load(lastMatchResult);
    };
    keepWaiting();

    std::string label = " Execute commands:\n";
    for (const CommandData& command : commands)
        label += fmt::format("{0} ({1})\n", command.NameCommand, JoinArguments(command.Args, ", "));
    Logger::Block block(_logic.Log, LogActionType::Command, label);

    ServerValidateResult result;
    for (const CommandData& command : commands) {
        // With LastCommandId at 7, commands 6 and 7 are skipped and 8 runs, but a 9 straight after
        // 7 is refused by Replay.
        if (command.CommandId <= _logic.State.LastCommandId) continue;
        result.Error = Replay(command);
        if (result.Error) {
            result.Valid = false;
            result.Error->IndexCommand = fmt::format("{0}:{1}({2})", &command - commands.data(),
                                                     command.NameCommand, JoinArguments(command.Args, ","));
            // The changes and the log message must be read before UndoCommand takes the command
            // back.
            result.Error->Description = _logic.Journal.GetResultChange();
            result.Error->Log = _logic.Log.CurrentMessage();
            _logic.UndoCommand();
            break;
        }
        // Moves only after the command has passed, because Replay expects exactly LastCommandId +
        // 1.
        _logic.State.LastCommandId = command.CommandId;
        std::ranges::move(_logic.Journal.Commit(), std::back_inserter(result.Changes));
        keepWaiting();
    }

    std::vector<ChangeData> logged =
        _logic.Log.Wants(LogLogicType::Change) ? result.Changes : std::vector<ChangeData>();
    // The failed command's changes are added to the log's copy alone; result.Changes keeps to
    // committed ones.
    if (result.Error) std::ranges::copy(result.Error->Description, std::back_inserter(logged));
    _logic.Journal.WriteLog(logged);
    if (result.Valid)
        result.Changes.push_back({"value",
                                  "set",
                                  {std::string(ChangeData::LastCommandIdName)},
                                  MakeArguments(_logic.State.LastCommandId)});
    return result;
}

std::optional<ErrorValidation> ServerContext::Replay(const CommandData& command) {
    _logic.BeginCommand(command.Time);
    try {
        // A name that FindCommand doesn't know runs nothing, but still has to pass the checks of
        // hash and id below.
        if (const CommandInfo* known = FindCommand(command.NameCommand)) {
            if (IsDisableDebug && (known->Group == CommandGroup::Cheat || known->Group == CommandGroup::Tech))
                throw std::runtime_error("Execute cheat command id = " + command.NameCommand);
            known->Run(_logic.Game, command.Args);
        }
    } catch (const std::exception& error) {
        return ErrorValidation{ErrorValidationType::Exception,
                               fmt::format("Logic exception : \n{0} \n ", error.what())};
    }

    std::vector<std::uint8_t> hash = _logic.Journal.GetHashChanges();
    // Compares the first hash.size() bytes; a client hash shorter than that is a mismatch.
    if (command.StateHash.size() < hash.size() ||
        !std::equal(hash.begin(), hash.end(), command.StateHash.begin()))
        return ErrorValidation{ErrorValidationType::Mismatch, "Hashes mismatch"};
    if (std::int64_t expected = _logic.State.LastCommandId + 1; command.CommandId != expected)
        return ErrorValidation{ErrorValidationType::Mismatch,
                               fmt::format("Command ID is {0} instead of {1}", command.CommandId, expected)};
    return std::nullopt;
}

} // namespace Quarvel::Meta
