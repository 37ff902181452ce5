/*
 * Hosts one match as a server process and turns its outcome into an exit code. ServeCommand builds
 * the session around OwnFleet, which plays both the fleet and the queue, and then runs Serve on
 * the main loop. The fleet hands the start record to the session's callback, catches the result
 * when it is sent, and completes Ended when the session terminates. Serve then lets the plug-ins
 * send their last events and says whether there was a result.
 */
#include "app/commands.h"
#include "app/match_host.h"
#include "app/program.h"
#include "engine/scenes/assets.h"
#include "foundation/settings/about_settings.h"
#include "foundation/storage/json_serializator.h"
#include "network/match/amazon_sqs_sender.h"
#include "network/match/server_analytic_system.h"

namespace Quarvel {

namespace {

/// Stands in for a fleet where there is none: assigns one match to this process, takes its result, and passes
/// that on if there is a queue.
class OwnFleet final : public IGameLiftProvider, public ISqsProvider {
public:
    OwnFleet(StartData start, std::string queueUrl, ISqsProvider& queue)
        : _start(std::move(start)), _queueUrl(std::move(queueUrl)), _queue(queue) {}

    Engine::Signal<> Ended;
    std::optional<ResultData> Result;
    bool IsDelivered = false;

    void InitSDK(int port, const std::string&, SessionCallback callback) override {
        _port = port;
        Protocol::MatchData match{_json.SerializeString(_start), _queueUrl};
        std::string data = _json.SerializeString(match);
        // Left to the main loop, which ServeCommand runs only after the host is built; called at
        // once, the callback would start a match before that. The lambda holds copies and needs
        // nothing of this object.
        Engine::MainLoop().Post([=, id = _start.MatchId] { callback(id, data); });
    }
    void ActivateGameSession() override { Say(fmt::format("Players can join on port {0}", _port)); }
    void TerminateSession() override { Ended.Complete(); }
    void Destroy() override {}

    Engine::Task<> Send(std::string url, std::string data) override {
        // The result is JSON text inside a JSON message, so it is unpacked in two steps.
        auto message = _json.Deserialize<Protocol::MatchResultMessage>(data);
        // Kept before the queue is tried: if sending throws, the result can still be told, and
        // IsDelivered stays false. With an empty URL, taking the result counts as delivery.
        Result = _json.Deserialize<ResultData>(message.MatchResultJson);
        if (!url.empty()) co_await _queue.Send(url, data);
        IsDelivered = true;
    }

private:
    JsonSerializator _json{Engine::Json::Defaults::LeaveOut};
    StartData _start;
    std::string _queueUrl;
    ISqsProvider& _queue;
    int _port = 0;
};

/// A server has an environment and plug-ins of its own, in place of the client's.
PluginSettings ApplyServerEnvironment(ServerMatchSettings& server) {
    auto plugins = Engine::Assets::Read<PluginSettings>("Settings/Server/PluginSettings");
    auto environment = Engine::Assets::Read<ServerEnvironmentSettings>("Settings/Server/EnvironmentSettings");
    if (!plugins || !environment) throw std::runtime_error("the server's settings are missing");
    environment->PatchPlugin(*plugins).PatchServer(server);
    return *plugins;
}

PluginHost ServerPluginHost() {
    // Without a version file the defaults of VersionSettings apply.
    auto version =
        Engine::Assets::Read<VersionSettings>("Settings/VersionSettings").value_or(VersionSettings());
    return {.IsEditor = version.Environment == EnvironmentType::Development,
            .Version = AboutSettings::Load().Version};
}

Engine::Task<bool> Serve(OwnFleet& fleet, ProviderFactory& plugins) {
    constexpr double LastEventsSeconds = 15; // enough for the second attempt after a failure that passes
    co_await plugins.Build();
    // Made once the plug-ins are built, and kept until the coroutine ends, so it is there for the
    // whole match and the draining.
    ServerAnalyticSystem analytics(plugins);
    co_await fleet.Ended;
    co_await Engine::MainLoop().NextFrame(); // the host has cleared everything
    co_await plugins.Drain(LastEventsSeconds);
    co_return fleet.Result.has_value();
}

} // namespace

int ServeCommand(const std::vector<std::string>& words) {
    Arguments arguments(words, {"-port N", "-logFile FILE", "--start FILE", "--result FILE", "--queue URL"});
    if (!arguments.Positional.empty())
        throw std::invalid_argument(arguments.Positional[0] + " means nothing here");
    GameLiftSessionLogic::Process process{.LogFilePath = arguments.Text("-logFile")};
    if (auto port = arguments.Number("-port")) process.Port = ToPort(*port);
    StartLog(process.LogFilePath);
    // Opened before the match, so that a path that can't be written fails now and not after the
    // match has been played.
    std::ofstream resultFile = OpenFile(arguments.Text("--result"));
    SettingsContainer settings = LoadSettings();
    StartData start = ReadStartData(arguments.Text("--start"));
    // The players come over the network, as on the udp road of MatchRun, whatever the record says.
    start.IsLocal = false;

    // The server's settings are patched in place, so this comes before the queue, the session and
    // the host, which are all given them.
    ProviderFactory plugins(ApplyServerEnvironment(*settings.MatchServer), ServerPluginHost());
    AmazonSqsSender queue(*settings.MatchServer);
    OwnFleet fleet(std::move(start), arguments.Text("--queue"), queue);
    EngineCallsProvider frames;
    FramerateAnalyzer framerate(frames);
    // The fleet is passed twice, once as the provider of the session and once as the sender of its
    // result.
    GameLiftSessionLogic session(*settings.MatchServer, settings.MatchShared->GetDefaultInitData(), fleet,
                                 fleet, framerate, process);
    MatchContent content = MatchContent::Load();
    // Declared after the session and the content it is given, and so destroyed before them.
    MatchHost host(settings, content, session);
    // Serve returns false when the session ended without a result; going on would dereference an
    // empty optional.
    if (!RunUntilEnd(Serve(fleet, plugins))) {
        Say("The match couldn't be played");
        return 1;
    }
    TellResult(*fleet.Result, std::move(resultFile));
    // A result that was told but couldn't be passed on to the queue still gives 1.
    return fleet.IsDelivered ? 0 : 1;
}

} // namespace Quarvel
