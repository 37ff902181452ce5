/*
 * Gathers what a running command changes and holds back the effects until it is done. AddChange
 * queues an applier and an undo beside each change; Commit hands out the changes and makes the
 * appliers due for ApplyChanges, while BackState runs the undos instead. The hash has to be taken
 * before Commit, which empties the list it reads. Batch takes the queued appliers out, to be run
 * when its caller chooses.
 */
#include "meta/engine/change_storage.h"

#include <fmt/format.h>

#include "engine/core/sha256.h"

namespace Quarvel::Meta {

void ChangeStorage::AddChange(bool save, ChangeData change, Action applier, Action back) {
    // Stored before the check below, so a change that is refused there can still be undone.
    if (back) AddBackAction(std::move(back));
    if (!Data.IsProgress) {
        Log.ErrorImmediately(
            [&] { return fmt::format("add change = {0} no progressCommand", change.ToString()); });
        return;
    }
    // Queued ahead of the real applier, so the trace precedes the effect. The text is made now
    // because the change is moved away below.
    if (!Data.IsServer && Log.Wants(LogLogicType::Trace))
        _appliers.push_back(
            [this, text = change.ToString()] { Log.TraceImmediately([&] { return "Apply " + text; }); });
    if (applier) _appliers.push_back(std::move(applier));
    _changes.push_back(std::move(change));
    // Matches _changes by index, so the two must grow and be cleared together.
    _isSaved.push_back(save);
}

std::vector<std::uint8_t> ChangeStorage::GetHashChanges() {
    std::string text;
    // Changes not marked as saved stay out of the hash, though Commit still returns them.
    for (std::size_t i = 0; i < _changes.size(); i++)
        if (_isSaved[i]) text += Compact(_changes[i]);
    Log.TraceImmediately([&] { return "Change result = " + text; });
    return Engine::Sha256(text);
}

void ChangeStorage::Clear() {
    _changes.clear();
    _isSaved.clear();
    _appliers.clear();
    _backActions.clear();
    Data.IsProgress = false;
}

std::vector<ChangeData> ChangeStorage::Commit() {
    // The mode falls back to Auto here, so one left over is reported once and doesn't reach the
    // next command.
    if (std::exchange(_mode, ApplyMode::Auto) != ApplyMode::Auto)
        Log.Error("Apply Mode need Auto", "ChangeStorage");
    std::vector<ChangeData> changes = std::move(_changes);
    // Must come before Clear, which empties the appliers. Clear drops the undos too, so BackState
    // can't take back what was committed.
    std::ranges::move(_appliers, std::back_inserter(_due));
    Clear();
    return changes;
}

void ChangeStorage::WriteLog(std::span<const ChangeData> changes) {
    Log.WriteLog();
    Log.WriteChanges([&] { return ToStrings(changes); });
}

bool ChangeStorage::ApplyChanges() {
    while (!_due.empty()) {
        // Taken off the queue before it runs, so an applier that throws isn't tried again, and the
        // rest still run.
        Action applier = std::move(_due.front());
        _due.pop_front();
        try {
            applier();
        } catch (const std::exception& error) {
            Log.ErrorImmediately(
                [&] { return fmt::format("Error apply change {0}. stackTrace: \n ", error.what()); });
        }
    }
    return std::exchange(_isNeedUpdateStorage, false);
}

bool ChangeStorage::ApplyAndClear() {
    WriteLog(Commit());
    return ApplyChanges();
}

void ChangeStorage::SetMode(ApplyMode mode) {
    if (!Data.IsEmulate) _mode = mode;
}

ChangeStorage::Action ChangeStorage::Batch(std::function<std::string()> description) {
    if (Data.IsEmulate) return [] {};
    // One above the highest batch still waiting: with 0 and 2 waiting, the next is 3.
    int index = _noAutoBatches.empty() ? 0 : _noAutoBatches.rbegin()->first + 1;
    Log.Info([&] { return "batch change: " + description(); });
    _noAutoBatches[index] = {std::move(description), std::exchange(_appliers, {})};
    // Holds a pointer to this storage, which must therefore outlive the action.
    return [this, index] { ApplyBatch(index); };
}

void ChangeStorage::ApplyBatch(int index) {
    // Removed before it runs, so a repeated call finds nothing and logs an error.
    auto batch = _noAutoBatches.extract(index);
    if (!batch)
        return Log.Error(fmt::format("Calling an already applied change index = {0}", index),
                         "ChangeStorage");
    for (const Action& applier : batch.mapped().Appliers) {
        try {
            applier();
        } catch (const std::exception& error) {
            Log.ErrorImmediately([&] {
                return fmt::format("Error apply change in batch index: {0} message: {1}. stackTrace: \n ",
                                   index, error.what());
            });
        }
    }
}

void ChangeStorage::ClearAllNoApplyChanges() {
    // The waiting batches are dropped without being run, each with an error line.
    for (const auto& entry : std::exchange(_noAutoBatches, {}))
        Log.ErrorImmediately([&] { return "No apply batch description " + entry.second.Description(); });
}

void ChangeStorage::BackState() {
    // Newest first: after 1 became 2 and then 3, the undos restore 2 and then 1.
    for (auto back = _backActions.rbegin(); back != _backActions.rend(); ++back)
        (*back)();
    _backActions.clear();
}

} // namespace Quarvel::Meta
