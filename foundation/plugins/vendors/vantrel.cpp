// Analytics events for the publisher.
#include "foundation/plugins/plugin_factory.h"
#include "foundation/plugins/sdks.h"

namespace Quarvel {

namespace {

class VantrelAnalyticProvider final : public IAnalyticProvider {
public:
    explicit VantrelAnalyticProvider(IVantrelSdk* sdk) : IAnalyticProvider(PluginType::Vantrel), _sdk(sdk) {}

    void SendEvent(const std::string& eventId, const AnalyticValues& statParam) override {
        // The trace names the event but not its parameters.
        Traced(Plugin, "Send event " + eventId, [&] { Need(_sdk).SendEvent(eventId, statParam); });
    }

private:
    IVantrelSdk* _sdk;
};

class VantrelFactory final : public IPluginFactory {
public:
    using Settings = RemotePluginSettings::VantrelSettings;

    VantrelFactory(const Settings& settings, IVantrelSdk* sdk) : _settings(settings), _sdk(sdk) {}

    Engine::Task<bool> Init() override {
        // Checked first because the body below uses the pointer without a check of its own.
        if (!_sdk) co_return Unavailable(PluginType::Vantrel, NoSdk);
        Traced(PluginType::Vantrel, "Init plugin", [&] {
            const auto& platforms = _settings.Common.Platforms;
            // The settings list keys per platform, and the first entry for the running one is
            // used. With entries for two other platforms only, the search reaches the end,
            // Initialize is skipped, and Init still answers true.
            auto own = std::ranges::find(platforms, Engine::RunningPlatform,
                                         &Settings::PlatformSpecificParams::Platform);
            if (own != platforms.end()) _sdk->Initialize(own->AppId, own->SecretKey);
        });
        co_return true;
    }
    std::unique_ptr<IPluginProvider> Create(ProviderType provider) override {
        // Analytics is all that this plugin offers; for other types the caller gets null.
        return provider == ProviderType::Analytic ? std::make_unique<VantrelAnalyticProvider>(_sdk) : nullptr;
    }

private:
    // A reference, not a copy: the settings have to live at least until Init has run.
    const Settings& _settings;
    IVantrelSdk* _sdk;
};

} // namespace

std::unique_ptr<IPluginFactory> MakeVantrelFactory(const RemotePluginSettings& settings,
                                                   const PluginHost& host) {
    // Only the plugin's own part of the settings is passed on, by reference into the caller's
    // object.
    return std::make_unique<VantrelFactory>(settings.Vantrel, host.Vantrel);
}

} // namespace Quarvel
