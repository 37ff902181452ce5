/*
 * Plays the backend's part for a single account, kept in local storage. The constructor registers
 * a handler for each request, and these share the stored state, credentials, last match result and
 * commands for other players; nothing of the account is held in memory. Registering and
 * authenticating both raise OnSignedIn, and a batch of commands that passes the validator raises
 * OnValidBatch.
 */
#include "devtools/emulation/emulate_account_handler.h"

#include "meta/logic/client_meta_facade.h"
#include "network/backend/auth_storage.h"

namespace Quarvel {

using namespace Protocol;

namespace {

const std::string OutgoingName(EmulateSettings::RemoteCommandsPrefix);

int UnixNow() {
    return static_cast<int>(Meta::SystemUtcNow());
}

} // namespace

EmulateAccountHandler::EmulateAccountHandler(EmulateConnectionSystem& connection,
                                             ILocalStorageProvider& storage, const MetaSettings& settings,
                                             Meta::EmulateServerFacade& validator)
    : _storage(storage), _settings(settings), _validator(validator) {
    // The handlers capture this object, so it must stay in place for as long as the connection can
    // deliver requests.
    connection.Register<RegisterAccountRequest>([this](auto&) { return Register(); });
    connection.Register<AuthenticateAccountRequest>([this](auto&) { return Authenticate(); });
    connection.Register<GetAccountRequest>([this](auto&) { return GetAccountResponse{Document().value()}; });
    connection.Register<ExecuteCommandsRequest>(
        [this](auto& request) { return Execute(request.CommandsJson); });
    connection.Register<DeleteAccountRequest>([this](auto&) {
        // Only the state goes. Without it the next registration counts as a new account, and that
        // clears the old result and outgoing commands.
        _storage.Remove(_settings.StatePrefix());
        return DeleteAccountResponse();
    });
    connection.Register<PingRequest>([this](auto&) {
        _storage.Remove("error");
        return PingResponse();
    });
}

RegisterAccountResponse EmulateAccountHandler::Register() {
    if (!Document()) {
        // Nothing of an earlier account is this one's.
        _storage.Remove(_settings.LastResultPrefix());
        _storage.Remove(OutgoingName);
        _storage.SaveData(Meta::ClientMetaFacade::CreateDefaultData().Document, _settings.StatePrefix());
    } // otherwise only his credentials are lost, and he keeps his progress
    // Read back from storage, so new and returning players take the same path, and the latter get
    // their old id from the state.
    std::string document = Document().value();
    std::string playerId = Meta::StateData::Parse(document)->TechnicalState.Id;
    _storage.SaveData(AuthData{playerId, "emulated"}, _settings.AuthPrefix());
    OnSignedIn(playerId);
    return {{playerId, playerId, document, UnixNow()}};
}

// The secret is compared with nothing: whoever has the device has the account.
AuthenticateAccountResponse EmulateAccountHandler::Authenticate() {
    std::optional<std::string> document = Document();
    if (!document) return {.Success = false};
    auto state = Meta::StateData::Parse(*document);
    AuthenticateAccountResponse response{true, UnixNow(), static_cast<int>(state->LastCommandId)};
    // Loaded but not removed, so the result goes out with each authentication for as long as it is
    // stored.
    if (auto waiting = _storage.LoadData<ResultData>(_settings.LastResultPrefix()))
        response.LastMatchResultJson = Meta::Compact(*waiting);
    OnSignedIn(state->TechnicalState.Id);
    return response;
}

ExecuteCommandsResponse EmulateAccountHandler::Execute(const std::string& commandsJson) {
    auto commands = Engine::Json::Read<std::vector<Meta::CommandData>>(commandsJson);
    // Removed before the check, so that a batch that fails leaves no commands of an earlier one
    // behind.
    _storage.Remove(OutgoingName);
    Meta::EmulateServerFacade::Answer answer = _validator.Execute(commands);
    if (!answer.Result.Valid)
        return {JsonStatus::ChangesValidationFailed, answer.StateBefore, Meta::Compact(answer.Result.Error)};

    std::vector<Outgoing> outgoing;
    for (auto& [playerId, command] : answer.RemoteCommands)
        outgoing.push_back({playerId, command});
    // Stored before the event, so that a listener which calls OutgoingCommands gets this batch's.
    _storage.SaveData(outgoing, OutgoingName);
    OnValidBatch();
    return {JsonStatus::Success};
}

std::vector<EmulateAccountHandler::Outgoing> EmulateAccountHandler::OutgoingCommands() const {
    // With nothing stored, as after a batch that failed, the list is empty.
    return _storage.LoadData<std::vector<Outgoing>>(OutgoingName).value_or(std::vector<Outgoing>());
}

} // namespace Quarvel
