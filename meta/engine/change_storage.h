// The journal of the running command. For each change it keeps what is hashed and sent, how the change is
// shown once the command is over, and how it is taken back if the command fails.
#pragma once

#include <deque>
#include <functional>
#include <map>

#include "meta/engine/change_data.h"
#include "meta/engine/logger.h"
#include "meta/engine/logic_data.h"

namespace Quarvel::Meta {

enum class ApplyMode { Auto, Manual };

class ChangeStorage {
public:
    using Action = std::function<void()>;

    ChangeStorage(LogicData& data, Logger& log) : Data(data), Log(log) {}
    ChangeStorage(const ChangeStorage&) = delete;

    LogicData& Data;
    Logger& Log;

    void PreCommand() { Data.IsProgress = !Data.IsEmulate; }
    /// Only saved changes are hashed. Outside a command the change is refused with an error line, and only
    /// its way back is kept. Both actions may be empty.
    void AddChange(bool save, ChangeData change, Action applier, Action back);
    bool HasChanges() const { return !_changes.empty(); }
    const std::vector<ChangeData>& GetResultChange() const { return _changes; }
    /// The SHA-256 digest of the saved changes' JSON, with nothing between them.
    std::vector<std::uint8_t> GetHashChanges();
    /// Ends the command and forgets it.
    void Clear();

    /// Ends the command for good: gives its changes, and makes its appliers due.
    std::vector<ChangeData> Commit();
    /// The lines so far, then these changes.
    void WriteLog(std::span<const ChangeData> changes);
    /// Runs the appliers that are due. An observer may issue a command meanwhile, whose appliers wait their
    /// turn. True if AddServerChange was called since the last time.
    bool ApplyChanges();
    bool ApplyAndClear();
    void AddServerChange() { _isNeedUpdateStorage = true; }

    void SetMode(ApplyMode mode);
    bool IsManual() const { return _mode == ApplyMode::Manual; }
    /// Holds back the appliers so far, until the result is called. The journal must still be there then.
    Action Batch(std::function<std::string()> description);
    void ClearAllNoApplyChanges();

    void AddBackAction(Action back) { _backActions.push_back(std::move(back)); }
    /// Takes back everything, the newest first.
    void BackState();
    void ClearBackActions() { _backActions.clear(); }

private:
    struct HeldBatch {
        std::function<std::string()> Description;
        std::vector<Action> Appliers;
    };

    void ApplyBatch(int index);

    std::vector<ChangeData> _changes;
    std::vector<bool> _isSaved;
    std::vector<Action> _appliers;
    std::deque<Action> _due;
    std::vector<Action> _backActions;
    std::map<int, HeldBatch> _noAutoBatches;
    ApplyMode _mode = ApplyMode::Auto;
    bool _isNeedUpdateStorage = false;
};

} // namespace Quarvel::Meta
