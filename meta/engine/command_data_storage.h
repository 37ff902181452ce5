// The commands that the backend hasn't confirmed yet. They are stored, so that they survive a restart, and
// handed to the sender a whole batch at a time. A tutorial is sent only once it is complete.
#pragma once

#include "engine/reactive/property.h"
#include "foundation/contracts/protocol.h"
#include "foundation/settings/meta_settings.h"
#include "foundation/storage/local_storage_provider.h"
#include "meta/engine/change_data.h"
#include "meta/engine/command_data.h"
#include "meta/engine/logic_data.h"

namespace Quarvel::Meta {

/// What the meta needs of the signed-in account.
class IAuthStorage {
public:
    virtual ~IAuthStorage() = default;
    virtual ILocalStorageProvider& LocalStorage() = 0;
    /// The backend's clock less the device's, in seconds.
    virtual int ServerTimeOffset() const = 0;
};

/// Whoever takes the batches to the backend.
class ICommandSender {
public:
    virtual ~ICommandSender() = default;
    virtual bool AutoSendCommands() const = 0;
    virtual void SetAutoSendCommands(bool isOn) = 0;
    /// From when a batch is taken until it is confirmed.
    virtual const Engine::Observable<bool>& IsProcessSync() const = 0;
    virtual bool ShowNetworkError() const = 0;
    virtual void SetShowNetworkError(bool isOn) = 0;
};

/// The device's clock, in Unix seconds.
using UtcClock = std::function<std::int64_t()>;
std::int64_t SystemUtcNow();

struct CommandBatch {
    std::vector<CommandData> Commands;
    std::vector<ChangeData> Changes; // of those that weren't restored from storage
    std::vector<std::string> Logs;
};

class CommandDataStorage final : public ITimeProvider {
public:
    /// The queue is stored before the state. Commands beyond `lastCommandId`, the stored state's, never took
    /// effect and are dropped.
    CommandDataStorage(const MetaSettings& settings, IAuthStorage& storage, std::int64_t lastCommandId,
                       UtcClock clock = SystemUtcNow);

    /// A command has been queued and stored.
    Engine::Event<> OnCommandExecute;
    bool LockedSave = false; ///< while a tutorial runs: all is stored, but nothing sent

    /// By the backend's clock.
    std::int64_t TimeNow() const override { return _clock() + _storage.ServerTimeOffset(); }

    /// A command without changes is dropped.
    void SaveCommand(CommandData data, std::vector<ChangeData> stateChanges, std::string log);

    /// All that waits, unless a batch is on its way. The sender ends each batch with one of the next three.
    std::optional<CommandBatch> TryTakeCommandsForProcessing();
    void ProcessedCommandsAreValid() { ProcessingIsFinished(false); }
    /// Also drops what was queued meanwhile: the backend's state has replaced the client's.
    void ProcessedCommandsAreInvalid();
    /// Back to the front of the queue.
    void RetryCommandsLater(CommandBatch batch);

    /// What other players have caused while this one was away.
    std::vector<Protocol::RemoteCommand> TakeAndClearRemoteCommands();

private:
    void SetRestoreCommands();
    void ProcessingIsFinished(bool forceSave);

    const MetaSettings& _settings;
    IAuthStorage& _storage;
    UtcClock _clock;
    CommandBatch _pending;
    std::vector<CommandData> _processingCommands;
    std::int32_t _currentCommandId = 0;
};

} // namespace Quarvel::Meta
