/*
 * Settles which account a platform sign-in belongs to, and deletes an account or fetches its state
 * from the backend. BindToken sends the sign-in's token; the answer either confirms this account
 * or brings another one, and then the player chooses. The outcome is kept as the IsAuth flag of
 * SocialService, which TryCheck reads to decide whether to bind. TryCheck has to run before Bind,
 * because it supplies the providers and the facade.
 */
#include "network/social/auth_controller.h"

#include "engine/time/frame_loop.h"
#include "foundation/logging/module_logs.h"
#include "meta/logic/client_meta_facade.h"

namespace Quarvel {

using Protocol::JsonBindingStatus;

void AuthController::TryCheck(SocialProviders providers, Meta::ClientMetaFacade& facade) {
    _providers = std::move(providers);
    _facade = &facade;
    if (_auth.IsAuth().Peek()) Bind();
}

Engine::Task<> AuthController::BindToken() {
    Protocol::TryBindSocialIdRequest request{_auth.CurrentPlatform()};
    Engine::Task<std::string> token = _auth.GetStatusGetToken(_providers);
    request.SocialId = co_await token;
    // Without a token there is nothing to send. The flag goes up all the same, and with it the
    // next TryCheck tries again.
    if (request.SocialId.empty()) co_return _auth.SetIsAuth(true);

    auto result = co_await _network.SendAsync(request);
    if (result.Error) co_return ClientHandlerUtility::Error(*result.Error, ClientLogType::Auth);
    const Protocol::TryBindSocialIdResponse& response = *result.Response;
    if (response.BindingStatus == JsonBindingStatus::InvalidSocialId)
        co_return ClientHandlerUtility::Error("The backend has refused the token of the sign-in",
                                              ClientLogType::Auth);
    // An answer with this player's own id means that the sign-in already belongs to this account,
    // so there is nothing to choose, whatever the status.
    if (response.BindingStatus == JsonBindingStatus::BindingSuccessful ||
        response.PlayerId == _facade->State().TechnicalState.Id)
        co_return _auth.SetIsAuth(true);

    Meta::OtherState other = _facade->GetOtherState(response.AccountStateJson);
    Engine::Task<bool> keepsLocal = _scenarioTask(other, request.SocialPlatform);
    bool isLocal = co_await keepsLocal;
    // Keeping the local account lowers the flag, so TryCheck doesn't bind and ask again. Otherwise
    // the sign-in data is cleared before the reload, so that the new start doesn't find it.
    if (isLocal) co_return _auth.SetIsAuth(false);
    _auth.ClearAuthData();
    _reloader.Reload();
}

Engine::Task<bool> AuthController::Delete() {
    if (_network.IsDisabled()) {
        co_await Engine::MainLoop().AfterRealTime(1);
        co_return true;
    }
    Protocol::DeleteAccountRequest request;
    auto result = co_await _network.SendAsync(request);
    if (result.Error) {
        ClientHandlerUtility::Error("Error during account deletion " + result.Error->ToString(),
                                    ErrorReason::SomethingWentWrong, ClientLogType::Auth);
        co_return false;
    }
    // Only after the backend has agreed: if the request fails, the account still exists and its
    // local data must stay. Cleaning precedes the reload, or the new start would load the deleted
    // account.
    _cleanLocalStorage();
    _reloader.Reload();
    co_return true;
}

Engine::Task<std::optional<std::string>> AuthController::GetServerState() {
    Protocol::GetAccountRequest request;
    auto result = co_await _network.SendAsync(request);
    if (result.Error) {
        ClientHandlerUtility::Error(*result.Error, ClientLogType::Auth);
        co_return std::nullopt;
    }
    ClientHandlerUtility::Info("Server state : " + result.Response->AccountStateJson, ClientLogType::Auth);
    co_return result.Response->AccountStateJson;
}

Engine::Task<MaybeError> AuthController::UpdateLocalState(AuthStorage& storage) {
    // Asked twice: before the request, to spare it when nothing has parted, and after it, because
    // the storage may change during the wait.
    auto hasParted = [&storage] {
        return storage.NeedUpdateLocalState() && !storage.QueueContinuesBackend();
    };
    if (_network.IsDisabled() || !hasParted()) co_return std::nullopt;
    std::optional<std::string> state = co_await GetServerState();
    if (!state || state->empty()) co_return ErrorHandler::Create("No get server state");
    // A sign-in that has come only now tells where the backend stands: unsent commands may still fit.
    if (hasParted()) storage.RefreshAccountData(*state);
    co_return std::nullopt;
}

} // namespace Quarvel
