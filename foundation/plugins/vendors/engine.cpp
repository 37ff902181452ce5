// What the program can do without any vendor: an account of this installation, and local notifications.
#include <fmt/format.h>

#include "foundation/logging/module_logs.h"
#include "foundation/plugins/device.h"
#include "foundation/plugins/plugin_factory.h"
#include "foundation/plugins/vendors/engine_notifications.h"

namespace Quarvel {

namespace {

/// The id is the token, too: so it is drawn at random, and never logged.
class EngineSocialProvider final : public ISocialProvider {
public:
    explicit EngineSocialProvider(Engine::Preferences* preferences)
        : ISocialProvider(PluginType::Engine), _preferences(preferences) {}

    void Login(LoginResult onResult, bool) override {
        std::string id, message;
        Traced(Plugin, "Login", [&] {
            try {
                if (!_preferences) throw std::runtime_error("there is no place to keep the account");
                id = Device::KeptId(*_preferences, "engine_account_id");
            } catch (const std::exception& error) {
                message = error.what();
            }
        });
        PluginHandlerUtility::Trace(fmt::format("OnSignInResult. status = {0} message = {1} StartProcess",
                                                ToText(!id.empty()), message),
                                    Plugin);
        if (!id.empty()) return onResult(SocialUserData{id, id}, {});
        onResult({}, ErrorHandler::Create("The platform's authentication answered false: " + message));
    }

private:
    Engine::Preferences* _preferences;
};

class EngineFactory final : public IPluginFactory {
public:
    EngineFactory(const RemotePluginSettings::EngineSettings& settings, const PluginHost& host)
        : _settings(settings), _host(host) {}

    Engine::Task<bool> Init() override { co_return true; }

    std::unique_ptr<IPluginProvider> Create(ProviderType provider) override {
        if (provider == ProviderType::Social)
            return std::make_unique<EngineSocialProvider>(_host.Preferences);
        if (provider != ProviderType::Notification) return nullptr;
        if (Engine::RunningPlatform == Engine::Platform::IOS)
            return std::make_unique<EngineIOSNotificationProvider>();
        return std::make_unique<EngineNotificationProvider>(
            _settings.Notification, _host.Notifications ? *_host.Notifications : *_desktop,
            _host.Preferences);
    }

private:
    const RemotePluginSettings::EngineSettings& _settings;
    const PluginHost& _host;
    std::unique_ptr<Engine::INotificationCentre> _desktop = Engine::MakeDesktopNotificationCentre();
};

} // namespace

std::unique_ptr<IPluginFactory> MakeEngineFactory(const RemotePluginSettings& settings,
                                                  const PluginHost& host) {
    return std::make_unique<EngineFactory>(settings.Engine, host);
}

} // namespace Quarvel
