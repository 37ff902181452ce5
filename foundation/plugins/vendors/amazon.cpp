// Analytics events and log lines as records of two streams in the cloud.
#include "engine/scenes/assets.h"
#include "engine/scenes/scene.h"
#include "foundation/plugins/plugin_factory.h"
#include "foundation/plugins/vendors/record_stream.h"

namespace Quarvel {

namespace {

using AmazonSettings = RemotePluginSettings::AmazonSettings;

template<class Contract>
class AmazonBaseProvider : public Contract {
public:
    AmazonBaseProvider(const AmazonSettings& all, const AmazonSettings::SenderSettings& own,
                       std::string version)
        : Contract(PluginType::Amazon), Stream(all.Common, own, std::move(version)) {}

    void Init() override { Stream.Start(); }
    bool HasUnsent() const override { return Stream.HasUnsent(); }

protected:
    RecordStream Stream;
};

class AmazonAnalyticProvider final : public AmazonBaseProvider<IAnalyticProvider> {
public:
    using AmazonBaseProvider::AmazonBaseProvider;

    void SendEvent(const std::string& eventId, const AnalyticValues& statParam) override {
        AnalyticValues message{{"event_id", eventId}};
        for (const AnalyticValues* values : {&statParam, &std::as_const(_userParams)}) {
            for (const auto& [name, value] : *values)
                message[name] = value;
        }
        Stream.AddBaseAndSend(std::move(message));
    }
    void SetUserProperty(const std::string& propertyId, const AnalyticObject& value) override {
        _userParams[propertyId] = value;
    }

private:
    AnalyticValues _userParams;
};

class AmazonSenderProvider final : public AmazonBaseProvider<ISenderProvider> {
public:
    using AmazonBaseProvider::AmazonBaseProvider;

    void Send(AnalyticValues message) override { Stream.AddBaseAndSend(std::move(message)); }
};

class AmazonFactory final : public IPluginFactory {
public:
    AmazonFactory(const AmazonSettings& settings, const PluginHost& host)
        : _settings(settings), _host(host) {}
    ~AmazonFactory() override {
        if (_instance) Engine::Destroy(*_instance);
    }

    Engine::Task<bool> Init() override {
        if (!_settings.Common.Credentials.IsConfigured())
            co_return Unavailable(PluginType::Amazon, "there are no credentials");
        if (const std::string& path = _settings.Common.PathPrefab; !path.empty()) {
            auto* original = Engine::Assets::Load<Engine::SceneObject>(path);
            if (!original) throw std::runtime_error("There is no template " + path);
            _instance = &Engine::Instantiate(*original);
        }
        co_return true;
    }

    std::unique_ptr<IPluginProvider> Create(ProviderType provider) override {
        if (provider == ProviderType::Analytic)
            return std::make_unique<AmazonAnalyticProvider>(_settings, _settings.Analytic, _host.Version);
        if (provider == ProviderType::Sender)
            return std::make_unique<AmazonSenderProvider>(_settings, _settings.Sender, _host.Version);
        return nullptr;
    }

private:
    const AmazonSettings& _settings;
    const PluginHost& _host;
    Engine::Ref<Engine::SceneObject> _instance;
};

} // namespace

std::unique_ptr<IPluginFactory> MakeAmazonFactory(const RemotePluginSettings& settings,
                                                  const PluginHost& host) {
    return std::make_unique<AmazonFactory>(settings.Amazon, host);
}

} // namespace Quarvel
