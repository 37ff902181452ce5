// What the player can do with his account: bind the platform's sign-in to it, or change to the account that
// has it already, and delete it.
#pragma once

#include "client/elements/dependency_manager.h"
#include "network/social/social_service.h"

namespace Quarvel {

class AuthController {
public:
    /// Shows the other account, which is valid until its first wait, and ends with whether the player keeps
    /// his own.
    using SwitchProfile = std::function<Engine::Task<bool>(const Meta::OtherState& other,
                                                           Protocol::JsonSocialPlatform platform)>;

    /// `cleanLocalStorage` deletes all that is stored of the account.
    AuthController(TcpNetworkProvider& network, SocialService& auth, IReloader& reloader,
                   std::function<void()> cleanLocalStorage, SwitchProfile scenario)
        : _network(network), _auth(auth), _reloader(reloader),
          _cleanLocalStorage(std::move(cleanLocalStorage)), _scenarioTask(std::move(scenario)) {}
    void Dispose() { _tasks.Clear(); }

    /// At the end of the start: binds, if the player wants to be signed in.
    void TryCheck(SocialProviders providers, Meta::ClientMetaFacade& facade);
    /// After TryCheck.
    void Bind() { _tasks.Start(BindToken()); }
    void Unbind() { _auth.SetIsAuth(false); }
    /// Goes on without a waiter.
    Engine::Signal<bool> DeleteAccount() { return StartIn(_tasks, Delete()); }

    /// None, and reported, if the request fails.
    Engine::Task<std::optional<std::string>> GetServerState();
    /// After the sign-in and before the meta game is made: takes the backend's state if the stored one has
    /// parted from it.
    Engine::Task<MaybeError> UpdateLocalState(AuthStorage& storage);

private:
    Engine::Task<> BindToken();
    Engine::Task<bool> Delete();

    TcpNetworkProvider& _network;
    SocialService& _auth;
    IReloader& _reloader;
    std::function<void()> _cleanLocalStorage;
    SwitchProfile _scenarioTask;
    SocialProviders _providers;
    Meta::ClientMetaFacade* _facade = nullptr;
    Engine::TaskScope _tasks;
};

} // namespace Quarvel
