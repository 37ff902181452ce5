/*
 * Joins users, friends and the squad, and runs the platform sign-in. InitLogin registers the
 * providers and starts Login, which leaves the token in AuthStorage; WaitLogin limits how long the
 * start waits for it, and GetStatusGetToken later hands out a token that came too late.
 * _startLogin and _timeoutGetToken tell how far that first sign-in got. The stored wish in _data
 * is separate, and Login itself does not consult it.
 */
#include "network/social/social_service.h"

#include <fmt/format.h>

#include "engine/time/frame_loop.h"
#include "foundation/logging/module_logs.h"

namespace Quarvel {

using Engine::EnumText;
using Protocol::JsonSocialPlatform;

namespace {

constexpr auto DataName = "data";

void TraceLogin(std::string_view line) {
    ClientHandlerUtility::Trace(line, ClientLogType::SocialService);
}

} // namespace

SocialService::SocialService(TcpNetworkProvider& network, NetworkUsersStorage& usersStorage,
                             AuthStorage& storage, const ServicesSettings& settings)
    : _storage(storage), _settings(settings), _users(network, usersStorage), _friends(_users, settings),
      _squad(network, _users, settings) {
    ILocalStorageProvider& records = storage.LocalStorage();
    // Without a stored record both platforms are saved as wanted and read back at once. A platform
    // that has no entry counts as not wanted.
    if (!records.LoadData<Data>(DataName)) SaveDefaultData(records, true);
    _data = records.LoadData<Data>(DataName).value_or(Data());
    auto wish = _data.AuthDict.find(EnumText(CurrentPlatform()));
    _isAuth.Set(wish != _data.AuthDict.end() && wish->second);
}

void SocialService::SaveDefaultData(ILocalStorageProvider& storage, bool flag) {
    storage.SaveData(Data{{{EnumText(JsonSocialPlatform::GooglePlayServices), flag},
                           {EnumText(JsonSocialPlatform::GameCenter), flag}}},
                     DataName);
}

void SocialService::Init(Meta::ClientMetaFacade& facade, const PlayerInfoData& localPlayer,
                         AlertService& alert) {
    // Users come first, since _squad.Init may at once load the members of an already known squad
    // through _users.
    _users.Init(facade, localPlayer);
    _squad.Init(facade);
    _friends.Init(facade, alert);
}

void SocialService::Dispose() {
    _startLogin.Drop();
    _platformData.clear();
    _squad.Dispose();
    _friends.Dispose();
    _users.Dispose();
}

IAnalyticTracker::Values SocialService::TrackValues() {
    return {{AnalyticStaticParam::AuthPlatformName,
             [this] { return _isAuth.Peek() ? AnalyticObject(CurrentPlatform()) : AnalyticObject("None"); }},
            {AnalyticStaticParam::SquadId, [this] { return AnalyticObject(_squad.CurrentSquadId()); }}};
}

void SocialService::SetIsAuth(bool flag) {
    _data.AuthDict[EnumText(CurrentPlatform())] = flag;
    // Saved before _isAuth changes, so that whoever reacts to the change finds the record up to
    // date.
    _storage.LocalStorage().SaveData(_data, DataName);
    _isAuth.Set(flag);
}

void SocialService::ClearAuthData() {
    // Only what is stored goes; _data and _isAuth keep their values for this run.
    _storage.LocalStorage().Remove(DataName);
    _storage.ClearAuth();
}

void SocialService::InitPlugins(const SocialProviders& providers) {
    TraceLogin("Initing social plugins");
    _platformData.clear();
    for (auto [type, provider] : providers) {
        TraceLogin(EnumText(type));
        auto platform = _storage.TryGetPlatform(type);
        if (!platform) continue;
        _platformData[*platform] = {provider};
        TraceLogin("Registering " + EnumText(type));
    }
}

Engine::Task<bool> SocialService::Login() {
    JsonSocialPlatform platform = CurrentPlatform();
    std::string name = EnumText(platform);
    TraceLogin("Trying login with  " + name);
    if (!_platformData.contains(platform)) {
        TraceLogin("No platform=" + name);
    } else if (GetData(platform)) {
        TraceLogin("Already logged in with " + name);
    } else {
        TraceLogin("Waiting for login with in with " + name);
        using Answer = std::pair<std::optional<SocialUserData>, MaybeError>;
        Engine::Signal<Answer> answered;
        // The provider answers through a callback that holds its own copy of the signal, and the
        // coroutine sleeps until it is completed.
        _platformData[platform].Provider->Login(
            [answered](auto user, auto error) { answered.Complete(user, error); }, false);
        Answer answer = co_await answered;
        if (const MaybeError& error = answer.second) {
            ClientHandlerUtility::Error(*error, ClientLogType::SocialService);
            TraceLogin(fmt::format("Login with {0} failed, error: {1}", name, error->ToString()));
            co_return false;
        }
        // InitPlugins may have emptied the map during the wait, and operator[] would then create
        // an entry with a null Provider.
        if (_platformData.contains(platform)) _platformData[platform].User = answer.first;
        TraceLogin(fmt::format("Logged in with {0} successfully", name));
    }
    // Also reached without a provider: the token is then that of a default SocialUserData, and the
    // result is still true. A failed login returns earlier and leaves the previous token in place.
    _storage.CurrentToken = GetData(platform).value_or(SocialUserData()).AuthToken;
    co_return true;
}

void SocialService::InitLogin(const SocialProviders& providers) {
    InitPlugins(providers);
    _startLogin = Login();
}

Engine::Task<> SocialService::WaitLogin() {
    if (!_startLogin) co_return;
    // LoginTimeout is in milliseconds: 5000 gives 5 seconds.
    auto late = Engine::MainLoop().AfterRealTime(_settings.LoginTimeout / 1000.0);
    co_await WhenAny(_startLogin, late);
    // The timeout does not stop the sign-in. The flag makes GetStatusGetToken await this same task
    // instead of starting another.
    if (_startLogin && !_startLogin.Done()) _timeoutGetToken = true;
}

Engine::Task<std::string> SocialService::GetStatusGetToken(SocialProviders providers) {
    if (_timeoutGetToken && _startLogin) {
        co_await _startLogin;
        co_return _storage.CurrentToken;
    }
    // It ended without a timeout, so its token was there for the first connection and is not
    // offered again.
    if (_startLogin && _startLogin.Done()) co_return "";
    InitPlugins(providers);
    bool isSignedIn = co_await Login();
    if (!isSignedIn) co_return "";
    co_return _storage.CurrentToken;
}

std::optional<SocialUserData> SocialService::GetData(JsonSocialPlatform platform) const {
    auto found = _platformData.find(platform);
    return found == _platformData.end() ? std::nullopt : found->second.User;
}

void SocialService::Logout(JsonSocialPlatform platform) {
    auto found = _platformData.find(platform);
    if (found == _platformData.end()) return;
    found->second.Provider->Logout();
    // With User empty, the next Login asks the provider again instead of taking him as signed in.
    found->second.User.reset();
}

} // namespace Quarvel
