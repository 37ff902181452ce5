/*
 * Sends the queued commands to the backend and brings the client's state in line with the verdict.
 * An executed command starts SendBatches, which goes on until no batch is to be had, sending is
 * switched off or a batch fails. Success releases the batch, a failed validation puts the
 * backend's state in place, and otherwise the commands go back for later. Reaching the
 * authenticated state starts CatchUp, which fetches the state if the backend is ahead and then
 * runs the waiting remote commands.
 */
#include "network/backend/command_sender.h"

#include "engine/core/log.h"
#include "engine/time/frame_loop.h"
#include "foundation/logging/module_logs.h"
#include "meta/engine/validation.h"
#include "meta/logic/client_meta_facade.h"
#include "network/backend/auth_storage.h"

namespace Quarvel {

using Protocol::JsonStatus;

NoSyncSender::NoSyncSender(Meta::CommandDataStorage& commands) {
    // Holds the storage by reference, so the storage has to outlive the subscription that keeps
    // this function.
    auto release = [&commands] {
        if (commands.TryTakeCommandsForProcessing()) commands.ProcessedCommandsAreValid();
    };
    release(); // what earlier versions have kept
    _release = commands.OnCommandExecute.Subscribe(release);
}

CommandSender::CommandSender(Meta::ClientMetaFacade& facade, TcpNetworkProvider& network,
                             const AuthStorage& auth)
    : _facade(facade), _commands(facade.CommandStorage()), _network(network), _auth(auth) {
    // The base version just sets the flag; sending has to wait until the subscriptions below
    // exist.
    BaseCommandSender::SetAutoSendCommands(!auth.QueueAwaitsMatchResult());
    _disposables += _commands.OnCommandExecute.Subscribe([this] { _tasks.Start(SendBatches()); });
    _tasks.Start(FollowConnection());
}

// The subscriptions end first, so that no event can start another task once the tasks are cleared.
void CommandSender::Dispose() {
    _disposables.Dispose();
    _tasks.Clear();
}

void CommandSender::SetAutoSendCommands(bool isOn) {
    BaseCommandSender::SetAutoSendCommands(isOn);
    // An empty list means that Dispose has run, and then the flag changes but nothing is sent.
    if (isOn && !_disposables.IsEmpty()) _tasks.Start(SendBatches());
}

Engine::Task<> CommandSender::SendBatches() {
    // Read again before a batch is taken: switching off lets the one under way finish and holds
    // back the next.
    while (AutoSendCommands()) {
        std::optional<Meta::CommandBatch> batch = _commands.TryTakeCommandsForProcessing();
        if (!batch) break;
        _isProcessSync.Set(true);
        // Lives across the wait, because Reject puts the very text that was sent into its report.
        Protocol::ExecuteCommandsRequest request{Meta::Compact(batch->Commands)};
        auto result = co_await _network.SendAsync(request);

        if (result.Response && result.Response->Status == JsonStatus::Success) {
            // Released first: whoever hears of it may run the next command.
            _commands.ProcessedCommandsAreValid();
            _isProcessSync.Set(false);
            continue;
        }
        if (result.Response && result.Response->Status == JsonStatus::ChangesValidationFailed) {
            Reject(*batch, request.CommandsJson, *result.Response);
            break;
        }
        // Reached without an answer or with an unknown status. The batch goes back before the
        // throw and the error message below, so that neither can lose it.
        _commands.RetryCommandsLater(std::move(*batch));
        if (result.Response)
            throw std::out_of_range("Unknown status " + Engine::EnumText(result.Response->Status));
        if (ShowNetworkError())
            ClientHandlerUtility::Error(result.Error->Message, ErrorReason::MetaConnectionFailed,
                                        ClientLogType::CommandSender);
        break;
    }
}

/// The backend's state takes the place of the client's.
void CommandSender::Reject(const Meta::CommandBatch& batch, const std::string& commandsJson,
                           const Protocol::ExecuteCommandsResponse& response) {
    // Copied before SetState replaces it, since the report shows both sides.
    std::string clientState = _facade.StateStorage().RawState();
    _commands.ProcessedCommandsAreInvalid(); // first: whoever sees the new state may run the next command
    // Declared outside the guarded step because the report reads it. It is filled after the state
    // is set, so a failure there leaves its defaults.
    Meta::ErrorValidation error;
    Engine::Log::Guard([&] {
        _facade.StateStorage().SetState(response.AccountStateJson);
        error = Engine::Json::Read<Meta::ErrorValidation>(response.ErrorJson);
    });

    // Decides the headline alone: any other type is reported as a difference between the states,
    // and just a mismatch lists the changes of both sides.
    bool isException = error.Type == Meta::ErrorValidationType::Exception;
    std::string report =
        fmt::format("{0}\nMessage:\n{1}\nIndexCommand:\n{2}\nserialized commands:\n{3}\n",
                    isException ? "Exception in server" : "No synchronize server and client state changes",
                    error.Message, error.IndexCommand, commandsJson);
    if (error.Type == Meta::ErrorValidationType::Mismatch)
        report += fmt::format("serverState changes:\n{0}\nclientState changes:\n{1}\n",
                              fmt::join(ToStrings(error.Description), "\n"),
                              fmt::join(ToStrings(batch.Changes), "\n"));
    report += fmt::format("server logs:\n{0}\nclient logs:\n{1}\nserver state:\n{2}\nclient state:\n{3}\n",
                          error.Log, fmt::join(batch.Logs, "\n\n"), response.AccountStateJson, clientState);
    ClientHandlerUtility::Error(report, ErrorReason::SynchronizationFailed, ClientLogType::CommandSender);
}

Engine::Task<> CommandSender::FollowConnection() {
    co_await Engine::MainLoop().NextFrame();
    // Both subscriptions join _disposables, so that Dispose ends them as well.
    _disposables += _network.AddEventHandler<Protocol::RemoteCommandsAddedEvent>(
        [this](const auto&) { ExecuteRemoteCommands(); });
    _disposables += _network.CurrentState().Subscribe([this](NetworkState state) {
        if (state == NetworkState::Authed) _tasks.Start(CatchUp());
    });
}

/// While this client was away, its player may have gone on with another device. The backend would take the
/// next commands here for some that it knows, and skip them.
Engine::Task<> CommandSender::CatchUp() {
    if (HasPlayedElsewhere()) {
        Protocol::GetAccountRequest request;
        auto result = co_await _network.SendAsync(request);
        // The remote commands haven't been taken yet at this point, so they go on waiting.
        if (!result.Response) co_return; // the next sign-in tries again
        // Asked again after the wait: if another catch-up has set the state meanwhile, this answer
        // is outdated and would undo what was played since.
        if (HasPlayedElsewhere()) {
            // Comes before SetState for the same reason as in Reject.
            _commands.ProcessedCommandsAreInvalid();
            _facade.StateStorage().SetState(result.Response->AccountStateJson);
        }
    }
    ExecuteRemoteCommands();
}

bool CommandSender::HasPlayedElsewhere() const {
    // A backend at 12 with the local state at 10 has two commands from elsewhere. A local 14
    // against 12 is no such case: the client is merely ahead.
    return _auth.CurrentCommandId() > _facade.State().LastCommandId;
}

/// Not on a state that is about to be replaced.
void CommandSender::ExecuteRemoteCommands() {
    // Returns before the take, which empties the list, so that the commands are still there when
    // CatchUp has replaced the state.
    if (HasPlayedElsewhere()) return;
    for (const Protocol::RemoteCommand& command : _commands.TakeAndClearRemoteCommands())
        _facade.Processor().Execute(command.RemoteCommandId, command.CommandName, command.CommandArgs);
}

} // namespace Quarvel
