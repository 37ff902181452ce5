#include "app/commands.h"
#include "app/match_host.h"
#include "app/program.h"
#include "foundation/storage/json_serializator.h"
#include "network/match/game_lift_session_logic.h"

namespace Quarvel {

namespace {

/// Stands in for a fleet and its queue where there is none: assigns one match to this process and takes its
/// result.
class OwnFleet final : public IGameLiftProvider, public ISqsProvider {
public:
    explicit OwnFleet(StartData start) : _start(std::move(start)) {}

    Engine::Signal<> Ended;
    std::optional<ResultData> Result;

    void InitSDK(int port, const std::string&, SessionCallback callback) override {
        _port = port;
        Protocol::MatchData match{_json.SerializeString(_start), ""};
        std::string data = _json.SerializeString(match);
        Engine::MainLoop().Post([=, id = _start.MatchId] { callback(id, data); });
    }
    void ActivateGameSession() override { Say(fmt::format("Players can join on port {0}", _port)); }
    void TerminateSession() override { Ended.Complete(); }
    void Destroy() override {}

    Engine::Task<> Send(std::string, std::string data) override {
        auto message = _json.Deserialize<Protocol::MatchResultMessage>(data);
        Result = _json.Deserialize<ResultData>(message.MatchResultJson);
        co_return;
    }

private:
    JsonSerializator _json{Engine::Json::Defaults::LeaveOut};
    StartData _start;
    int _port = 0;
};

Engine::Task<bool> Serve(OwnFleet& fleet) {
    co_await fleet.Ended;
    co_await Engine::MainLoop().NextFrame(); // the host has cleared everything
    co_return fleet.Result.has_value();
}

} // namespace

int ServeCommand(const std::vector<std::string>& words) {
    Arguments arguments(words, {"-port N", "-logFile FILE", "--start FILE", "--result FILE"});
    if (!arguments.Positional.empty())
        throw std::invalid_argument(arguments.Positional[0] + " means nothing here");
    GameLiftSessionLogic::Process process{.LogFilePath = arguments.Text("-logFile")};
    if (auto port = arguments.Number("-port")) process.Port = ToPort(*port);
    StartLog(process.LogFilePath);
    std::ofstream resultFile = OpenFile(arguments.Text("--result"));
    SettingsContainer settings = LoadSettings();
    StartData start = ReadStartData(arguments.Text("--start"));
    start.IsLocal = false;

    OwnFleet fleet(std::move(start));
    EngineCallsProvider frames;
    FramerateAnalyzer framerate(frames);
    GameLiftSessionLogic session(*settings.MatchServer, settings.MatchShared->GetDefaultInitData(), fleet,
                                 fleet, framerate, process);
    MatchContent content = MatchContent::Load();
    MatchHost host(settings, content, session);
    if (!RunUntilEnd(Serve(fleet))) {
        Say("The match couldn't be played");
        return 1;
    }
    TellResult(*fleet.Result, std::move(resultFile));
    return 0;
}

} // namespace Quarvel
