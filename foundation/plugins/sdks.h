// What the plug-ins need of vendors whose libraries exist on phones only. A build for such a platform
// implements these and names them in the PluginHost; without one, a plug-in reports that it can't start.
// Answers come on the main thread.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <stdexcept>

#include "foundation/analytics/analytic_values.h"

namespace Quarvel {

constexpr const char* NoSdk = "its library doesn't exist on this platform";

/// Only a lazy build hands out providers whose library is missing.
template<class Sdk>
Sdk& Need(Sdk* sdk) {
    if (!sdk) throw std::logic_error(std::string("A plugin is used although ") + NoSdk);
    return *sdk;
}

class AppsFlyerHookHandler;

class IAppsFlyerSdk {
public:
    using Texts = Engine::OrderedMap<std::string, std::optional<std::string>>;

    virtual ~IAppsFlyerSdk() = default;
    virtual void SetIsDebug(bool isDebug) = 0;
    virtual void InitSdk(const std::string& devKey, std::weak_ptr<AppsFlyerHookHandler> hooks) = 0;
    virtual void StartSdk() = 0;
    virtual void SendEvent(const std::string& eventId, const Texts& values) = 0;
    virtual void SetCustomerUserId(const std::string& id) = 0;
};

class IFacebookSdk {
public:
    virtual ~IFacebookSdk() = default;
    virtual bool IsInitialized() = 0;
    virtual void Init(std::function<void()> onComplete) = 0;
    virtual void ActivateApp() = 0;
    virtual void LogAppEvent(const std::string& eventId, const AnalyticValues& values) = 0;
};

/// The publisher's services.
class IVantrelSdk {
public:
    virtual ~IVantrelSdk() = default;
    virtual void Initialize(const std::string& appId, const std::string& secretKey) = 0;
    virtual void SendEvent(const std::string& eventId, const AnalyticValues& values) = 0;
};

enum class SignInStatus { Success, InternalError, Canceled };
ENUM_NAMES(SignInStatus, Success, InternalError, Canceled);

class IPlayGamesSdk {
public:
    virtual ~IPlayGamesSdk() = default;
    virtual void SetDebugLog(bool isOn) = 0;
    virtual void Activate() = 0;
    virtual void Authenticate(std::function<void(SignInStatus)> answer) = 0;
    virtual std::string GetUserId() = 0;
};

class IAppleSignInSdk {
public:
    struct Credential {
        enum class Kind { AppleId, Password };
        friend ENUM_NAMES(Kind, AppleId, Password);

        Kind Type = Kind::AppleId;
        std::string User;
        std::string IdentityToken;
    };

    virtual ~IAppleSignInSdk() = default;
    /// Asks for full name and contact address. One of the two is called from a later Update.
    virtual void LoginWithAppleId(std::function<void(const Credential&)> success,
                                  std::function<void(const std::string& error)> failure) = 0;
    virtual void Update() = 0;
};

} // namespace Quarvel
