// Analytics events as app events of the social network.
#include "foundation/logging/module_logs.h"
#include "foundation/plugins/plugin_factory.h"
#include "foundation/plugins/sdks.h"

namespace Quarvel {

namespace {

class FacebookAnalyticProvider final : public IAnalyticProvider {
public:
    explicit FacebookAnalyticProvider(IFacebookSdk* sdk)
        : IAnalyticProvider(PluginType::Facebook), _sdk(sdk) {}

    void SendEvent(const std::string& eventId, const AnalyticValues& statParam) override {
        Traced(Plugin, "Send event " + eventId, [&] { Need(_sdk).LogAppEvent(eventId, statParam); });
    }

private:
    IFacebookSdk* _sdk;
};

class FacebookFactory final : public IPluginFactory {
public:
    explicit FacebookFactory(IFacebookSdk* sdk) : _sdk(sdk) {}

    Engine::Task<bool> Init() override {
        if (!_sdk) co_return Unavailable(PluginType::Facebook, NoSdk);
        if (_isInitialized) co_return true;
        if (!_sdk->IsInitialized()) {
            Engine::Signal<> completion;
            _sdk->Init([completion] { completion.Complete(); });
            co_await completion;
        }
        if (!_sdk->IsInitialized()) {
            PluginHandlerUtility::Error("FB: Failed to initialize", PluginType::Facebook);
            co_return false;
        }
        _sdk->ActivateApp();
        PluginHandlerUtility::Info("FB: Initialized", PluginType::Facebook);
        co_return _isInitialized = true;
    }
    std::unique_ptr<IPluginProvider> Create(ProviderType provider) override {
        return provider == ProviderType::Analytic ? std::make_unique<FacebookAnalyticProvider>(_sdk)
                                                  : nullptr;
    }

private:
    IFacebookSdk* _sdk;
    bool _isInitialized = false;
};

} // namespace

std::unique_ptr<IPluginFactory> MakeFacebookFactory(const RemotePluginSettings&, const PluginHost& host) {
    return std::make_unique<FacebookFactory>(host.Facebook);
}

} // namespace Quarvel
