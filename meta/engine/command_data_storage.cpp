/*
 * Queues the commands that changed something, mirrors the queue in local storage and hands it out
 * one batch at a time. SaveCommand adds to the pending batch; TryTakeCommandsForProcessing gives
 * that batch away but keeps a copy of its commands, which marks the storage as busy until the
 * batch is reported valid, invalid or to be retried. What gets stored is that copy followed by the
 * pending commands, so a restart finds them in their order.
 */
#include "meta/engine/command_data_storage.h"

#include "engine/time/calendar.h"

#include <fmt/format.h>

#include "foundation/logging/module_logs.h"

namespace Quarvel::Meta {

namespace {

/// These wait for another command to take them along.
bool StartsNoBatch(const CommandData& command) {
    return command.NameCommand == "RefreshSeason" || command.NameCommand == "RefreshDailyQuest" ||
           command.NameCommand == "RefreshWeeklyQuest";
}

template<class T>
void Append(std::vector<T>& to, std::vector<T> more) {
    std::ranges::move(more, std::back_inserter(to));
}

} // namespace

std::int64_t SystemUtcNow() {
    return Engine::Calendar::Now();
}

CommandDataStorage::CommandDataStorage(const MetaSettings& settings, IAuthStorage& storage,
                                       std::int64_t lastCommandId, UtcClock clock)
    : _settings(settings), _storage(storage), _clock(std::move(clock)) {
    auto& commands = _pending.Commands;
    commands = storage.LocalStorage()
                   .LoadData<std::vector<CommandData>>(settings.CommandPrefix())
                   .value_or(commands);
    // With lastCommandId 7, stored commands 6, 7 and 8 leave 6 and 7 in the queue.
    std::erase_if(commands, [&](const CommandData& command) { return command.CommandId > lastCommandId; });
    if (!commands.empty()) TurnBasedHandlerUtility::Trace("Get serializedCommands to " + Compact(commands));
}

void CommandDataStorage::SaveCommand(CommandData data, std::vector<ChangeData> stateChanges,
                                     std::string log) {
    // Noted now because data may be moved away below, but acted on only at the end: while
    // OnCommandExecute runs, StartTutorial hasn't locked the queue yet, so it can still be taken.
    bool locks = data.NameCommand == "StartTutorial";
    // Even if it changes nothing itself: what was held back may now be sent.
    bool isNews = data.NameCommand == "CompleteTutorial" && std::exchange(LockedSave, false) &&
                  !_pending.Commands.empty();
    if (!stateChanges.empty()) {
        _currentCommandId = static_cast<std::int32_t>(data.CommandId);
        _pending.Commands.push_back(std::move(data));
        _pending.Logs.push_back(std::move(log));
        Append(_pending.Changes, std::move(stateChanges));
        isNews = true;
    }
    if (isNews) {
        SetRestoreCommands();
        OnCommandExecute();
    }
    if (locks) LockedSave = true;
}

void CommandDataStorage::SetRestoreCommands() {
    // The batch on its way stays stored: if it never arrives, the ids would have a gap. If it does, the
    // backend skips what it knows.
    std::vector<CommandData> unconfirmed = _processingCommands;
    // A copy, so the pending queue stays whole. With 5 and 6 on their way and 7 waiting, 5, 6, 7
    // are stored.
    Append(unconfirmed, _pending.Commands);
    _storage.LocalStorage().SaveData(unconfirmed, _settings.CommandPrefix());
    _storage.LocalStorage().SaveData(_currentCommandId, _settings.CommandIdPrefix());
}

std::optional<CommandBatch> CommandDataStorage::TryTakeCommandsForProcessing() {
    bool isBusy = !_processingCommands.empty();
    // The last test also holds for an empty queue, so no empty batch is handed out.
    if (LockedSave || isBusy || std::ranges::all_of(_pending.Commands, StartsNoBatch)) {
        TurnBasedHandlerUtility::Trace(fmt::format("Couldn't take {0} commands for processing. {1}",
                                                   _pending.Commands.size(),
                                                   LockedSave ? "Locked save"
                                                   : isBusy   ? "Is Busy: True"
                                                              : "Is Busy: False"));
        return std::nullopt;
    }
    _processingCommands = _pending.Commands;
    return std::exchange(_pending, {});
}

void CommandDataStorage::ProcessedCommandsAreInvalid() {
    _pending = {};
    // Forced, so that the emptied queue replaces the stored one even during a tutorial.
    ProcessingIsFinished(true);
}

void CommandDataStorage::RetryCommandsLater(CommandBatch batch) {
    // The batch goes before what was queued meanwhile, and must be pending again before the
    // processing copy is cleared, or the save that follows would lose it.
    Append(batch.Commands, std::move(_pending.Commands));
    Append(batch.Changes, std::move(_pending.Changes));
    Append(batch.Logs, std::move(_pending.Logs));
    _pending = std::move(batch);
    ProcessingIsFinished(false);
}

void CommandDataStorage::ProcessingIsFinished(bool forceSave) {
    _processingCommands.clear();
    if (!LockedSave || forceSave) SetRestoreCommands();
}

std::vector<Protocol::RemoteCommand> CommandDataStorage::TakeAndClearRemoteCommands() {
    std::string name = _settings.RemoteCommandPrefix();
    auto commands = _storage.LocalStorage().LoadData<std::vector<Protocol::RemoteCommand>>(name);
    if (!commands) return {};
    TurnBasedHandlerUtility::Trace("Get remote commands to " + Compact(*commands));
    _storage.LocalStorage().Remove(name);
    return *commands;
}

} // namespace Quarvel::Meta
