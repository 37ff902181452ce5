// Analytics events over the service's public HTTP interface: those of a frame leave as one request.
#include "engine/core/log.h"
#include "engine/json/json.h"
#include "engine/net/http.h"
#include "engine/time/frame_loop.h"
#include "foundation/logging/module_logs.h"
#include "foundation/plugins/device.h"
#include "foundation/plugins/plugin_factory.h"

namespace Quarvel {

namespace {

using AmplitudeSettings = RemotePluginSettings::AmplitudeSettings;

std::int64_t MillisecondsNow() {
    using namespace std::chrono;
    return floor<milliseconds>(system_clock::now().time_since_epoch()).count();
}

/// One run of the program, as the service sees it.
class AmplitudeSession {
public:
    AmplitudeSession(const AmplitudeSettings::CommonSettings& settings, const PluginHost& host)
        : _settings(settings), _host(host) {}

    bool Start() {
        if (_settings.ApiKey.empty() || _settings.ServerUrl.empty() || !_host.Preferences)
            return Unavailable(PluginType::Amplitude, "it needs a key, an address and stored preferences");
        _deviceId = Device::KeptId(*_host.Preferences, "amplitude_device_id");
        _sessionId = MillisecondsNow();
        _posting = Post();
        LogEvent("session_start", {}, {}, {});
        return true;
    }

    void LogEvent(const std::string& eventId, const AnalyticValues& properties, const std::string& userId,
                  const AnalyticValues& userProperties) {
        if (!_posting || _events.size() >= MaxWaitingEvents) return;
        _events.push_back({{},
                           userId,
                           _deviceId,
                           eventId,
                           MillisecondsNow(),
                           _sessionId,
                           {ToJson(properties)},
                           {ToJson(userProperties)},
                           _host.Version,
                           Engine::EnumText(Engine::RunningPlatform)});
    }

    bool HasUnsent() const { return _isPosting || !_events.empty(); }

private:
    /// What the service takes in one request.
    static constexpr std::size_t MaxWaitingEvents = 2000;

    struct Wire {
        friend constexpr Engine::KeyStyle KeysOf(const Wire*) { return Engine::KeyStyle::SnakeCase; }
    };
    struct Event : Wire {
        std::string UserId, DeviceId, EventType;
        std::int64_t Time = 0, SessionId = 0;
        Engine::JsonText EventProperties, UserProperties;
        std::string AppVersion, Platform;
        FIELDS(Event, UserId, DeviceId, EventType, Time, SessionId, EventProperties, UserProperties,
               AppVersion, Platform);
    };
    struct Upload : Wire {
        std::string ApiKey;
        std::vector<Event> Events;
        FIELDS(Upload, ApiKey, Events);
    };

    Engine::Task<> Post() {
        while (true) {
            co_await Engine::MainLoop().NextFrame();
            if (_events.empty()) continue;
            Upload upload{{}, _settings.ApiKey, std::exchange(_events, {})};
            Engine::Http::Request request{"POST",
                                          _settings.ServerUrl,
                                          {{"Content-Type", "application/json"}},
                                          Engine::Json::Write(upload, Engine::Json::Defaults::LeaveOut)};
            _isPosting = true;
            Engine::Http::Response response = co_await Engine::Http::Send(request);
            _isPosting = false;
            std::string count = fmt::format("{0} events", upload.Events.size());
            if (!response.IsSuccess())
                PluginHandlerUtility::Warning(count + " are lost: " + response.Error, PluginType::Amplitude);
            else if (_settings.Logging)
                PluginHandlerUtility::Info(count + " are sent", PluginType::Amplitude);
        }
    }

    const AmplitudeSettings::CommonSettings& _settings;
    const PluginHost& _host;
    std::string _deviceId;
    std::int64_t _sessionId = 0;
    std::vector<Event> _events;
    bool _isPosting = false;
    Engine::Task<> _posting;
};

class AmplitudeAnalyticProvider final : public IAnalyticProvider {
public:
    AmplitudeAnalyticProvider(const AmplitudeSettings& settings, AmplitudeSession& session)
        : IAnalyticProvider(PluginType::Amplitude), _userIdKey(settings.Analytic.UserIdKey),
          _session(session) {}

    void SendEvent(const std::string& eventId, const AnalyticValues& statParam) override {
        _query.emplace_back(eventId, statParam);
    }
    void SetUserProperty(const std::string& propertyId, const AnalyticObject& value) override {
        if (propertyId == _userIdKey)
            _userId = ToText(value);
        else
            _userParams[propertyId] = value;
    }
    bool HasUnsent() const override { return !_query.empty() || _session.HasUnsent(); }

private:
    void Update() {
        for (const auto& event : std::exchange(_query, {})) {
            auto send = [&] { _session.LogEvent(event.first, event.second, _userId, _userParams); };
            Engine::Log::Guard([&] { Traced(Plugin, "Send event " + event.first, send); });
        }
    }

    std::string _userIdKey, _userId;
    AmplitudeSession& _session;
    AnalyticValues _userParams;
    std::vector<std::pair<std::string, AnalyticValues>> _query;
    Engine::Subscription _frames = Engine::MainLoop().On(Engine::Phase::Update, [this] { Update(); });
};

class AmplitudeFactory final : public IPluginFactory {
public:
    AmplitudeFactory(const AmplitudeSettings& settings, const PluginHost& host)
        : _settings(settings), _session(settings.Common, host) {}

    Engine::Task<bool> Init() override {
        bool isUp = false;
        Traced(PluginType::Amplitude, "Init plugin", [&] { isUp = _session.Start(); });
        co_return isUp;
    }
    std::unique_ptr<IPluginProvider> Create(ProviderType provider) override {
        if (provider != ProviderType::Analytic) return nullptr;
        return std::make_unique<AmplitudeAnalyticProvider>(_settings, _session);
    }

private:
    const AmplitudeSettings& _settings;
    AmplitudeSession _session;
};

} // namespace

std::unique_ptr<IPluginFactory> MakeAmplitudeFactory(const RemotePluginSettings& settings,
                                                     const PluginHost& host) {
    return std::make_unique<AmplitudeFactory>(settings.Amplitude, host);
}

} // namespace Quarvel
