// The lobby's one way to other players, friends and the squad. It also signs in with the platform's account,
// if the player wants that, and hands the token on to the account's storage.
#pragma once

#include "engine/core/ordered_map.h"
#include "foundation/analytics/analytic_tracker.h"
#include "foundation/plugins/providers.h"
#include "network/backend/auth_storage.h"
#include "network/social/friends_logic.h"
#include "network/social/squad_logic.h"

namespace Quarvel {

/// As the plug-ins' factory gives them.
using SocialProviders = Engine::OrderedMap<PluginType, ISocialProvider*>;

class SocialService final : public IAnalyticTracker {
public:
    SocialService(TcpNetworkProvider& network, NetworkUsersStorage& usersStorage, AuthStorage& storage,
                  const ServicesSettings& settings);
    /// Once there is a meta game.
    void Init(Meta::ClientMetaFacade& facade, const PlayerInfoData& localPlayer, AlertService& alert);
    void Dispose();

    UsersLogic& Users() { return _users; }
    FriendsLogic& Friends() { return _friends; }
    SquadLogic& Squad() { return _squad; }
    Values TrackValues() override;

    /// Whether the player wants to be signed in with this platform's account.
    const Engine::Observable<bool>& IsAuth() const { return _isAuth; }
    void SetIsAuth(bool flag);
    /// Stores that wish for every platform, for a service that is made later.
    static void SaveDefaultData(ILocalStorageProvider& storage, bool flag);
    /// Forgets the wish and the credentials, from the next start on.
    void ClearAuthData();

    /// The sign-in before the first connection; nobody need wait for it.
    void InitLogin(const SocialProviders& providers);
    /// Until that has ended, as long as the settings allow.
    Engine::Task<> WaitLogin();
    /// A token that hasn't been used to get the account, so that it can be bound to it; empty when there is
    /// none.
    Engine::Task<std::string> GetStatusGetToken(SocialProviders providers);
    Protocol::JsonSocialPlatform CurrentPlatform() const { return _storage.CurrentPlatform(); }
    /// Who is signed in there.
    std::optional<SocialUserData> GetData(Protocol::JsonSocialPlatform platform) const;
    void Logout(Protocol::JsonSocialPlatform platform);

private:
    struct Data {
        Engine::OrderedMap<std::string, bool> AuthDict; // by the platform's name
        FIELDS(Data, AuthDict);
    };
    struct PluginAuthData {
        ISocialProvider* Provider = nullptr;
        std::optional<SocialUserData> User;
    };

    void InitPlugins(const SocialProviders& providers);
    /// Hands the token to the storage, unless it fails.
    Engine::Task<bool> Login();

    AuthStorage& _storage;
    const ServicesSettings& _settings;
    Data _data;
    Engine::Property<bool> _isAuth;
    UsersLogic _users;
    FriendsLogic _friends;
    SquadLogic _squad;
    std::map<Protocol::JsonSocialPlatform, PluginAuthData> _platformData;
    bool _timeoutGetToken = false;
    Engine::Task<bool> _startLogin;
};

} // namespace Quarvel
