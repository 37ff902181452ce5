/*
 * Hosts a match that a fleet assigns, from registration to the report. SetListener registers the
 * process, and each session then arrives as JSON, is unpacked and goes to the listener.
 * InitComplete opens the session to players and starts the measuring. FinishMatch only begins to
 * send the result, and Clear reports the match and waits for that sending before it ends the
 * session.
 */
#include "network/match/game_lift_session_logic.h"

#include <fmt/format.h>

#include "engine/time/frame_loop.h"
#include "foundation/analytics/analytic_event.h"
#include "foundation/logging/module_logs.h"
#include "foundation/storage/json_serializator.h"

namespace Quarvel {

namespace {

constexpr auto SessionLog = ServerLogType::GameLogicServer;
const JsonSerializator Json(Engine::Json::Defaults::LeaveOut);

} // namespace

GameLiftSessionLogic::GameLiftSessionLogic(const ServerMatchSettings& settings, CoreLogicInitData data,
                                           ISqsProvider& sender, IGameLiftProvider& gameLiftProvider,
                                           IFramerateAnalyzer& framerateAnalyzer, Process process)
    : _sender(sender), _gameLiftProvider(gameLiftProvider), _framerateAnalyzer(framerateAnalyzer),
      _process(std::move(process)) {
    InitData = data;
    // Cheats follow the server's settings, whatever the passed data says.
    InitData.IsEnableCheats = settings.IsEnableCheats;
}

GameLiftSessionLogic::~GameLiftSessionLogic() {
    ServerHandlerUtility::Info("Dispose from GameLift", SessionLog);
    _gameLiftProvider.Destroy();
}

void GameLiftSessionLogic::SetListener(IServerSessionListener& listener) {
    // Set before InitSDK, because a session that comes through the callback goes straight to the
    // listener.
    _listener = &listener;
    auto start = [this](const std::string& id, const std::string& data) { OnStartGameSession(id, data); };
    _gameLiftProvider.InitSDK(_process.Port, _process.LogFilePath, start);
}

void GameLiftSessionLogic::OnStartGameSession(const std::string& id, const std::string& data) {
    try {
        _matchData = Json.Deserialize<Protocol::MatchData>(data);
        // Raised before the start data is read, so subscribers learn the id even when that part
        // turns out to be damaged and the match never starts.
        OnSession(id);
        ServerHandlerUtility::Info(
            fmt::format("OnStartGameSession command received \nsessionId = {0} \ndata = {1}", id, data),
            SessionLog);
        // This is JSON inside JSON: the string within the match data is parsed a second time.
        _startData = Json.Deserialize<StartData>(_matchData.StartDataJson);
        Engine::MainLoop().Clock.MaximumDeltaTime = InitData.MaxDeltaTime;
        _listener->StartSession(_startData, _process.Port);
    } catch (const std::exception& error) {
        ServerHandlerUtility::Error(error, SessionLog);
    }
}

void GameLiftSessionLogic::InitComplete() {
    _gameLiftProvider.ActivateGameSession();
    ServerHandlerUtility::Trace("Game session activated", SessionLog);
    _framerateAnalyzer.StartNew();
    // Also marks that there is a match to report, which Clear checks.
    _matchStart = Engine::MainLoop().Clock.RealTime;
}

void GameLiftSessionLogic::FinishMatch(const ResultData& result) {
    Protocol::MatchResultMessage message{{}, Json.SerializeString(result)};
    // Bots get no entry: with two people and one bot the message carries two ids.
    for (const StartPlayerData& player : _startData.Players)
        if (!player.IsBot) message.PlayerIds.push_back(player.PlayerId);
    // Kept instead of awaited, since this method can't wait; Clear does so later.
    _sendingResults = SendResult(std::move(message));
}

void GameLiftSessionLogic::FailMatch(const std::exception& reason) {
    ServerHandlerUtility::Error(reason, SessionLog);
}

Engine::Task<> GameLiftSessionLogic::SendResult(Protocol::MatchResultMessage message) {
    std::string text = Json.SerializeString(message);
    ServerHandlerUtility::Trace("FinishMatchData Send result to SQS: " + text, SessionLog);
    // A failure ends here, with the result in the log, so that Clear still gets as far as ending
    // the session.
    try {
        Engine::Task<> sending = _sender.Send(_matchData.ResultQueueUrl, text);
        co_await sending;
    } catch (const std::exception&) {
        ServerHandlerUtility::Error("Error during match result sending: " + text, SessionLog);
    }
}

/// How long it took, and how steadily this machine has stepped it.
void GameLiftSessionLogic::ReportMatch(double duration) {
    using Key = AnalyticDynamicParamInt;
    static constexpr std::pair<Key, float> percentiles[]{
        {Key::Fps80, 80}, {Key::Fps90, 90}, {Key::Fps95, 95}, {Key::Fps99, 99}, {Key::Fps999, 99.9f}};

    _framerateAnalyzer.Stop();
    AnalyticEvent event(AnalyticEventType::MatchFinish);
    event.AddParam(AnalyticDynamicParamObject::MatchId, _startData.MatchId);
    for (auto [key, percentile] : percentiles)
        event.AddParam(key, _framerateAnalyzer.GetAvgFps(percentile));
    event.AddParam(AnalyticDynamicParamFloat::Duration, static_cast<float>(duration));
    AnalyticHandler::Send(event);
}

Engine::Task<> GameLiftSessionLogic::Clear() {
    // The exchange empties the start time, so a second Clear doesn't report again, and a session
    // that never opened to players isn't reported at all.
    if (auto start = std::exchange(_matchStart, {})) ReportMatch(Engine::MainLoop().Clock.RealTime - *start);
    // The task is empty when there was no result. Ending the session before this wait could cut
    // off a result that is still on its way.
    if (_sendingResults) co_await _sendingResults;
    _gameLiftProvider.TerminateSession();
}

} // namespace Quarvel
