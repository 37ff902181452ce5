// The device's one account: its credentials, sealed, and what signing in brings for the meta game to start
// from.
#pragma once

#include "engine/core/platform.h"
#include "engine/preferences/secret_box.h"
#include "foundation/contracts/plugin_types.h"
#include "meta/engine/command_data_storage.h"
#include "network/backend/protocol/account_messages.h"

namespace Quarvel {

struct AuthData {
    std::string PlayerId;
    std::string Secret;
    FIELDS(AuthData, PlayerId, Secret);
};

/// As it is stored.
struct AuthRecord : AuthData {
    std::vector<AuthData> Refused; // by the backend, maybe by mistake; the newest comes last
    FIELDS_OF(AuthRecord, AuthData, Refused);
};

class AuthStorage final : public Meta::IAuthStorage {
public:
    /// The box's key must not lie in the storage. Credentials that it can't open are reported and count as
    /// none.
    AuthStorage(ILocalStorageProvider& storage, const MetaSettings& settings, Engine::SecretBox box,
                Engine::Platform platform = Engine::RunningPlatform,
                Meta::UtcClock clock = Meta::SystemUtcNow);

    ILocalStorageProvider& LocalStorage() override { return _storage; }
    int ServerTimeOffset() const override { return _serverTimeOffset; }

    bool HasAuthData() const { return _authData.has_value(); }
    bool HadAuthDataOnInit() const { return _hadAuthDataOnInit; }
    std::optional<std::string> GetPlayerId() const;
    /// The last command that the backend knew at the last authentication.
    int CurrentCommandId() const { return _currentCommandId; }
    /// That isn't the last one that was executed here.
    bool NeedUpdateLocalState() const;
    /// The stored queue holds all that the backend lacks, so sending it closes the gap, and a refresh would
    /// lose it.
    bool QueueContinuesBackend() const;
    /// The backend would refuse it: it applies a match's result that hadn't come by the last authentication.
    bool QueueAwaitsMatchResult() const;

    void SetRegisterData(const Protocol::SignedInAccount& account);
    Protocol::AuthenticateAccountRequest CreateAuth() const;
    void SetAuthData(const Protocol::AuthenticateAccountResponse& response);
    // What else comes for the meta game, maybe before it is made
    /// They wait behind those that the authentication has brought.
    void AddRemoteCommands(const std::vector<Protocol::RemoteCommand>& commands);
    void SetMatchResult(const std::string& json);
    void ClearAuth();
    /// The next account is stored in place of this one, and these credentials beside it.
    void RefuseAuth();
    /// Goes back to the account that was refused last, or the next time to the one before, and keeps the
    /// present one, too. False when there is none. The next start fetches its state.
    bool ReturnToRefused();
    /// The meta game that is made next starts from this state, with an empty queue.
    void RefreshAccountData(const std::string& state);
    /// For play without a backend.
    void InitDisabled(const std::string& registrationState, std::string id);

    // The platform's sign-in
    std::string CurrentToken;
    bool IsEditor = false; // a developer's machine signs in as an Android device does
    bool HasToken() const { return !CurrentToken.empty(); }
    Protocol::JsonSocialPlatform CurrentPlatform() const;
    /// The platform that this plug-in signs in with on this device.
    std::optional<Protocol::JsonSocialPlatform> TryGetPlatform(PluginType type) const;
    Protocol::LoginBySocialIdRequest CreateLoginForSocial() const {
        return {CurrentPlatform(), CurrentToken};
    }

private:
    void SetAccount(const std::string& state, AuthData credentials);
    void SaveAuth();
    void SetServerTime(int unixNow) { _serverTimeOffset = static_cast<int>(unixNow - _clock()); }

    ILocalStorageProvider& _storage;
    const MetaSettings& _settings;
    Engine::SecretBox _box;
    Engine::Platform _platform;
    Meta::UtcClock _clock;
    std::optional<AuthData> _authData;
    std::vector<AuthData> _refused;
    bool _hadAuthDataOnInit = false;
    int _serverTimeOffset = 0;
    int _currentCommandId = 0;
    bool _hasMatchResult = false;
};

} // namespace Quarvel
