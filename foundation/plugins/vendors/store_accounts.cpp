// Signing in with the account of a phone's store. Ids and tokens are never logged: one may be the other.
#include <fmt/format.h>

#include "engine/time/frame_loop.h"
#include "foundation/logging/module_logs.h"
#include "foundation/plugins/plugin_factory.h"
#include "foundation/plugins/sdks.h"

namespace Quarvel {

namespace {

/// Every answer goes to the latest login, and nowhere once the provider is gone.
class StoreSocialProvider : public ISocialProvider {
public:
    using ISocialProvider::ISocialProvider;

    // The callback is stored before Ask, since an SDK may answer while it is still being asked.
    void Login(LoginResult onResult, bool) final {
        _callback = std::move(onResult);
        Traced(Plugin, "Login", [this] { Ask(); });
    }

protected:
    // Starts the sign-in of one store. Implementations wrap their handlers in WhileAlive and end
    // in Succeed or Fail.
    virtual void Ask() = 0;

    // Wraps a handler for an SDK that may answer late. The weak pointer doesn't prolong the
    // provider's life; it expires together with _life, and then the body, which holds a bare
    // pointer to the provider, is not run.
    template<class Body>
    auto WhileAlive(Body body) {
        return [life = std::weak_ptr(_life), body](const auto& answer) {
            if (!life.expired()) body(answer);
        };
    }
    void Trace(std::string_view line) const { PluginHandlerUtility::Trace(line, Plugin); }
    // The callback may log in again, so a copy is called.
    void Succeed(SocialUserData user) const { LoginResult{_callback}(std::move(user), {}); }
    void Fail(std::string reason) const {
        LoginResult{_callback}({}, ErrorHandler::Create(std::move(reason)));
    }

private:
    LoginResult _callback;
    // The number means nothing; what counts is that the provider is the owner. A handler that kept
    // a shared pointer instead of a weak one would defeat the check in WhileAlive.
    std::shared_ptr<int> _life = std::make_shared<int>();
};

class GooglePlaySocialProvider final : public StoreSocialProvider {
public:
    explicit GooglePlaySocialProvider(IPlayGamesSdk* sdk)
        : StoreSocialProvider(PluginType::GooglePlay), _sdk(sdk) {}

private:
    void Ask() override {
        Need(_sdk).Authenticate(WhileAlive([this](SignInStatus status) {
            Trace(fmt::format("OnSignInResult. status = {0} StartProcess", Engine::EnumText(status)));
            // The user's id is asked for only after a success; any other status ends the login
            // with its name as the reason.
            if (status != SignInStatus::Success) return Fail("Status = " + Engine::EnumText(status));
            std::string id = _sdk->GetUserId();
            // The one id serves as both the id and the token, which is why neither may appear in
            // the trace above.
            Succeed({id, id});
        }));
    }

    IPlayGamesSdk* _sdk;
};

class AppleSocialProvider final : public StoreSocialProvider {
public:
    explicit AppleSocialProvider(IAppleSignInSdk* sdk) : StoreSocialProvider(PluginType::Apple), _sdk(sdk) {}

private:
    using Credential = IAppleSignInSdk::Credential;

    void Ask() override {
        Need(_sdk).LoginWithAppleId(WhileAlive([this](const Credential& answer) { OnSignInResult(answer); }),
                                    WhileAlive([this](const std::string& error) { OnError(error); }));
        // From the login on, the SDK is updated in every frame. The lambda copies the SDK's
        // pointer and so doesn't reach into the provider.
        _frames = Engine::MainLoop().On(Engine::Phase::Update, [sdk = _sdk] { sdk->Update(); });
    }

    void OnSignInResult(const Credential& credential) {
        Trace(
            fmt::format("OnSignInResult. credential = {0} StartProcess", Engine::EnumText(credential.Type)));
        // A credential of another kind carries no Apple id to log in with, so it takes the same
        // way as an error of the SDK.
        if (credential.Type != Credential::Kind::AppleId) return OnError("appleIDCredential is null");
        Trace("Sign-in with Apple successfully done.");
        Succeed({credential.User, credential.IdentityToken});
    }

    // Reached from the SDK's error handler and from OnSignInResult, so both kinds of failure are
    // traced and answered alike.
    void OnError(const std::string& error) {
        Trace("Sign-in with Apple error. Message: " + error);
        Fail(error);
    }

    IAppleSignInSdk* _sdk;
    Engine::Subscription _frames;
};

class GooglePlayFactory final : public IPluginFactory {
public:
    explicit GooglePlayFactory(IPlayGamesSdk* sdk) : _sdk(sdk) {}

    Engine::Task<bool> Init() override {
        // Without an SDK nothing is activated, and the answer is that of Unavailable.
        if (!_sdk) co_return Unavailable(PluginType::GooglePlay, NoSdk);
        Traced(PluginType::GooglePlay, "Init plugin", [&] {
            _sdk->SetDebugLog(true);
            _sdk->Activate();
        });
        co_return true;
    }
    std::unique_ptr<IPluginProvider> Create(ProviderType provider) override {
        // Null tells the caller that this plugin has no provider of the requested type.
        return provider == ProviderType::Social ? std::make_unique<GooglePlaySocialProvider>(_sdk) : nullptr;
    }

private:
    IPlayGamesSdk* _sdk;
};

class AppleFactory final : public IPluginFactory {
public:
    explicit AppleFactory(IAppleSignInSdk* sdk) : _sdk(sdk) {}

    Engine::Task<bool> Init() override {
        if (!_sdk) co_return Unavailable(PluginType::Apple, NoSdk);
        // There is nothing to set up before the first login; the empty body is there for the trace
        // alone.
        Traced(PluginType::Apple, "Init plugin", [] {});
        co_return true;
    }
    std::unique_ptr<IPluginProvider> Create(ProviderType provider) override {
        // The provider gets the bare pointer of the factory, so the SDK has to outlive both.
        return provider == ProviderType::Social ? std::make_unique<AppleSocialProvider>(_sdk) : nullptr;
    }

private:
    IAppleSignInSdk* _sdk;
};

} // namespace

// The host's pointer may be null. That is found out in Init, not here.
std::unique_ptr<IPluginFactory> MakeGooglePlayFactory(const RemotePluginSettings&, const PluginHost& host) {
    return std::make_unique<GooglePlayFactory>(host.PlayGames);
}

// As with Google Play, a null pointer is accepted here and dealt with in Init.
std::unique_ptr<IPluginFactory> MakeAppleFactory(const RemotePluginSettings&, const PluginHost& host) {
    return std::make_unique<AppleFactory>(host.Apple);
}

} // namespace Quarvel
