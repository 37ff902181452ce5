#include "foundation/plugins/vendors/apps_flyer.h"

#include "engine/json/json.h"
#include "foundation/analytics/analytic_tracker.h"
#include "foundation/logging/module_logs.h"
#include "foundation/plugins/plugin_factory.h"
#include "foundation/plugins/sdks.h"

namespace Quarvel {

namespace {

constexpr PluginType AppsFlyer = PluginType::AppsFlyer;

std::string TextOf(const Engine::JsonText& value) {
    bool isText = value.Text.starts_with('"') || value.Text == "null";
    return isText ? Engine::Json::Read<std::string>(value.Text) : value.Text;
}

class AppsFlyerAnalyticProvider final : public IAnalyticProvider, public IAnalyticTracker {
public:
    AppsFlyerAnalyticProvider(IAppsFlyerSdk* sdk, const ConversionData& conversion)
        : IAnalyticProvider(AppsFlyer), _sdk(sdk), _conversion(conversion) {}

    void SendEvent(const std::string& eventId, const AnalyticValues& statParam) override {
        Traced(Plugin, "Send event " + eventId, [&] {
            IAppsFlyerSdk::Texts texts;
            for (const auto& [name, value] : statParam)
                texts[name] = value.Value ? std::optional(ToText(value)) : std::nullopt;
            Need(_sdk).SendEvent(eventId, texts);
        });
    }
    void SetUserProperty(const std::string&, const AnalyticObject& value) override {
        Need(_sdk).SetCustomerUserId(ToText(value));
    }
    Values TrackValues() override {
        return {{AnalyticStaticParam::AfCampaign, [this] { return _conversion.Campaign; }},
                {AnalyticStaticParam::AfMediaSource, [this] { return _conversion.MediaSource; }},
                {AnalyticStaticParam::AfIsOrganic, [this] { return _conversion.IsOrganic; }}};
    }

private:
    IAppsFlyerSdk* _sdk;
    const ConversionData& _conversion;
};

class AppsFlyerFactory final : public IPluginFactory {
public:
    AppsFlyerFactory(std::string devKey, IAppsFlyerSdk* sdk) : _devKey(std::move(devKey)), _sdk(sdk) {}

    Engine::Task<bool> Init() override {
        if (!_sdk) co_return Unavailable(AppsFlyer, NoSdk);
        _sdk->SetIsDebug(true);
        Traced(AppsFlyer, "Init plugin", [&] {
            _sdk->InitSdk(_devKey, _hooks);
            _sdk->StartSdk();
        });
        co_return true;
    }
    std::unique_ptr<IPluginProvider> Create(ProviderType provider) override {
        if (provider != ProviderType::Analytic) return nullptr;
        return std::make_unique<AppsFlyerAnalyticProvider>(_sdk, _hooks->Conversion);
    }

private:
    std::string _devKey;
    IAppsFlyerSdk* _sdk;
    std::shared_ptr<AppsFlyerHookHandler> _hooks = std::make_shared<AppsFlyerHookHandler>();
};

} // namespace

std::unique_ptr<IPluginFactory> MakeAppsFlyerFactory(const RemotePluginSettings& settings,
                                                     const PluginHost& host) {
    return std::make_unique<AppsFlyerFactory>(settings.AppsFlyer.Common.DevKey, host.AppsFlyer);
}

void AppsFlyerHookHandler::onConversionDataSuccess(const std::string& conversionData) {
    PluginHandlerUtility::Info(conversionData, AppsFlyer);
    if (conversionData.empty()) return;
    try {
        auto values =
            Engine::Json::Read<std::optional<std::map<std::string, Engine::JsonText>>>(conversionData);
        if (!values) return;
        for (const auto& [name, value] : *values) {
            if (name == "campaign") Conversion.Campaign = TextOf(value);
            if (name == "media_source") Conversion.MediaSource = TextOf(value);
            if (name == "af_status") Conversion.IsOrganic = TextOf(value) == "Organic";
        }
        PluginHandlerUtility::Info(fmt::format("ConversionData: Campaign={0}, MediaSource={1}, IsOrganic={2}",
                                               Conversion.Campaign, Conversion.MediaSource,
                                               ToText(Conversion.IsOrganic)),
                                   AppsFlyer);
    } catch (const std::exception& error) {
        PluginHandlerUtility::Error(fmt::format("Error processing conversion data: {0}", error.what()),
                                    AppsFlyer);
    }
}

void AppsFlyerHookHandler::onConversionDataFail(const std::string& error) {
    PluginHandlerUtility::Error("onConversionDataFail: " + error, AppsFlyer);
}

void AppsFlyerHookHandler::onAppOpenAttribution(const std::string& attributionData) {
    PluginHandlerUtility::Trace("onAppOpenAttribution: " + attributionData, AppsFlyer);
}

void AppsFlyerHookHandler::onAppOpenAttributionFailure(const std::string& error) {
    PluginHandlerUtility::Error("onAppOpenAttributionFailure: " + error, AppsFlyer);
}

} // namespace Quarvel
