/*
 * Keeps the account's credentials sealed in local storage and, beside them, the state, queue and
 * remote commands that the meta game starts from. The constructor opens the sealed record;
 * registering or playing without a backend then goes through SetAccount, which replaces the state
 * before the credentials. An authentication sets the clock offset and the last command id that the
 * backend knows, and the queue queries compare that id with what is stored. Refused accounts stay
 * in a list that shares one sealed entry with the present credentials.
 */
#include "network/backend/auth_storage.h"

#include <fmt/format.h>

#include "foundation/logging/module_logs.h"

namespace Quarvel {

using Engine::Platform;
using Protocol::JsonSocialPlatform;

AuthStorage::AuthStorage(ILocalStorageProvider& storage, const MetaSettings& settings, Engine::SecretBox box,
                         Platform platform, Meta::UtcClock clock)
    : _storage(storage), _settings(settings), _box(box), _platform(platform), _clock(std::move(clock)) {
    // Kept apart from the opened text, to tell a first start, which has nothing stored, from a
    // record that won't open.
    std::string sealed = storage.LoadText(settings.AuthPrefix());
    if (auto text = _box.Open(sealed)) {
        auto record = Engine::Json::Read<AuthRecord>(*text);
        // Moved out first: the next line takes just the AuthData part of the record, so the list
        // would be dropped with the rest.
        _refused = std::move(record.Refused);
        _authData = std::move(record);
    } else if (!sealed.empty()) {
        ClientHandlerUtility::Error("The stored credentials can't be opened", ClientLogType::Auth);
    }
    // Fixed from here on; a later sign-in doesn't change it.
    _hadAuthDataOnInit = HasAuthData();
}

std::optional<std::string> AuthStorage::GetPlayerId() const {
    return _authData ? std::optional(_authData->PlayerId) : std::nullopt;
}

bool AuthStorage::NeedUpdateLocalState() const {
    // A new player who couldn't register has no state to ask for.
    const bool isLost = HasAuthData() && _storage.LoadText(_settings.StatePrefix()).empty();
    // Without a stored id the last executed command counts as 0, so a backend at 5 asks for an
    // update and one at 0 doesn't.
    return isLost || _currentCommandId != _storage.LoadData<int>(_settings.CommandIdPrefix()).value_or(0);
}

// The queue may begin with a batch that has arrived, though its answer hasn't.
bool AuthStorage::QueueContinuesBackend() const {
    if (_storage.LoadText(_settings.StatePrefix()).empty()) return false; // there is nothing to continue
    auto queue = _storage.LoadData<std::vector<Meta::CommandData>>(_settings.CommandPrefix());
    // With the backend at 7, a queue of 8 to 10 continues it, as 8 - 1 <= 7. So does one of 6 to
    // 9, whose first two have arrived. A queue that begins at 9 leaves a gap at 8, and one that
    // ends at 6 lies behind the backend.
    return queue && !queue->empty() && queue->front().CommandId - 1 <= _currentCommandId &&
           _currentCommandId <= queue->back().CommandId;
}

bool AuthStorage::QueueAwaitsMatchResult() const {
    auto queue = _storage.LoadData<std::vector<Meta::CommandData>>(_settings.CommandPrefix());
    return !_hasMatchResult && queue && std::ranges::any_of(*queue, [this](const Meta::CommandData& command) {
        return command.CommandId > _currentCommandId && command.NameCommand == "ApplyNetworkMatchResult";
    });
}

// The credentials come last: with them stored, the next start relies on the state.
void AuthStorage::SetAccount(const std::string& state, AuthData credentials) {
    RefreshAccountData(state);
    ClientHandlerUtility::Info("Set registration state:\n " + state, ClientLogType::Auth);
    _authData = std::move(credentials);
    SaveAuth();
}

void AuthStorage::SaveAuth() {
    // Needs credentials to be present. The refused list is written along with them, so a change to
    // either one rewrites both.
    _storage.SaveText(_box.Seal(Engine::Json::Write(AuthRecord{*_authData, _refused})),
                      _settings.AuthPrefix());
}

void AuthStorage::SetRegisterData(const Protocol::SignedInAccount& account) {
    SetServerTime(account.UnixNow);
    SetAccount(account.AccountStateJson, {account.PlayerId, account.AuthenticationSecret});
}

void AuthStorage::InitDisabled(const std::string& registrationState, std::string id) {
    SetAccount(registrationState, {std::move(id), ""});
}

// Throws std::bad_optional_access when there are no credentials, so ask HasAuthData first.
Protocol::AuthenticateAccountRequest AuthStorage::CreateAuth() const {
    return {_authData.value().PlayerId, _authData.value().Secret};
}

void AuthStorage::SetAuthData(const Protocol::AuthenticateAccountResponse& response) {
    // The offset is the backend's clock minus the device's: 1000 against 990 gives 10.
    SetServerTime(response.UnixNow);
    _currentCommandId = response.LastCommandId;
    // Reset before the answer is looked at, and set again by SetMatchResult, so that the flag
    // speaks of this authentication and not of an earlier one.
    _hasMatchResult = false;
    if (response.LastMatchResultJson)
        SetMatchResult(*response.LastMatchResultJson);
    else
        _storage.Remove(_settings.LastResultPrefix());
    // An absent list leaves the stored commands alone, while a present one replaces them, even if
    // it is empty.
    if (response.RemoteCommands) _storage.SaveData(*response.RemoteCommands, _settings.RemoteCommandPrefix());
    ClientHandlerUtility::Info(fmt::format("Set auth data:\n commandId = {0} timeOffset = {1}",
                                           _currentCommandId, _serverTimeOffset),
                               ClientLogType::Auth);
}

void AuthStorage::AddRemoteCommands(const std::vector<Protocol::RemoteCommand>& commands) {
    using Commands = std::vector<Protocol::RemoteCommand>;
    auto waiting = _storage.LoadData<Commands>(_settings.RemoteCommandPrefix()).value_or(Commands());
    std::ranges::copy(commands, std::back_inserter(waiting));
    _storage.SaveData(waiting, _settings.RemoteCommandPrefix());
}

void AuthStorage::SetMatchResult(const std::string& json) {
    _hasMatchResult = true;
    _storage.SaveData(json, _settings.LastResultPrefix());
}

// Forgets the refused accounts too, as they lie in the same entry. The state and the queue stay
// stored.
void AuthStorage::ClearAuth() {
    _storage.Remove(_settings.AuthPrefix());
    _authData.reset();
    _refused.clear();
}

// Changes memory alone: the stored record still names this account until SetAccount saves the next
// one together with the longer list.
void AuthStorage::RefuseAuth() {
    _refused.push_back(std::move(_authData.value()));
    _authData.reset();
}

bool AuthStorage::ReturnToRefused() {
    if (_refused.empty()) return false;
    // With C present and A, B refused, the swap makes B present and leaves A, C; the rotation
    // turns that into C, A. The next call therefore leads to A, and a third one back to C.
    std::swap(_authData.value(), _refused.back());
    std::ranges::rotate(_refused, std::prev(_refused.end())); // the next time leads to the one before
    SaveAuth();
    // With credentials but no state, NeedUpdateLocalState answers true and QueueContinuesBackend
    // false.
    _storage.Remove(_settings.StatePrefix()); // it is the other account's
    return true;
}

// The queue goes first: left beside the new state, it would be taken for its continuation.
void AuthStorage::RefreshAccountData(const std::string& state) {
    _storage.SaveText("null", _settings.CommandPrefix());
    _storage.SaveData(state, _settings.StatePrefix());
}

JsonSocialPlatform AuthStorage::CurrentPlatform() const {
    return _platform == Platform::IOS ? JsonSocialPlatform::GameCenter
                                      : JsonSocialPlatform::GooglePlayServices;
}

std::optional<JsonSocialPlatform> AuthStorage::TryGetPlatform(PluginType type) const {
    if (type == PluginType::GooglePlay && (IsEditor || _platform == Platform::Android))
        return JsonSocialPlatform::GooglePlayServices;
    if (type == PluginType::Engine && _platform == Platform::IOS) return JsonSocialPlatform::GameCenter;
    return std::nullopt;
}

} // namespace Quarvel
