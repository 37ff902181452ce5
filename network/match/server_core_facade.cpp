/*
 * Hosts one match at a time as a single coroutine, Host, which leads through Start, the wait for a
 * result, Finish and Clear. Two signals steer it: _result ends the match in the normal way, and
 * _termination cuts short whichever wait is going on. Clear runs after a failed start and a
 * termination too, and the next session is accepted only when it is through. Packets go from the
 * transport to the logic's manager, and answers come back through Send.
 */
#include "network/match/server_core_facade.h"

#include <fmt/format.h>

#include "foundation/logging/module_logs.h"

namespace Quarvel {

using Engine::MainLoop;

namespace {

constexpr auto HostLog = ServerLogType::GameLogicServer;

void TraceHost(std::string_view text) {
    ServerHandlerUtility::Trace(text, HostLog);
}

} // namespace

ServerCoreFacade::ServerCoreFacade(MatchLogicProcessor& logicProcessor, IServerSessionLogic& session,
                                   ServerTransportLogic& transport, const ServerMatchSettings& settings,
                                   const SharedMatchSettings& realtimeSettings)
    : _logicProcessor(logicProcessor), _session(session), _transport(transport), _settings(settings),
      _realtimeSettings(realtimeSettings) {
    TraceHost("Start init server");
    _session.SetListener(*this);
}

void ServerCoreFacade::StartSession(StartData data, int port) {
    // The task is done only after Clear, so a new match can't meet the remains of the last.
    if (_match && !_match.Done()) throw std::logic_error("the host is still busy with another match");
    // Both signals must be fresh before Host runs: one completed by the last match would end the
    // new one at once.
    _result = {};
    _termination = {};
    _match = Host(std::move(data), port);
}

Engine::Signal<> ServerCoreFacade::TerminateSession() {
    _termination.Complete();
    // The returned signal ends when Host has cleared up, not when the termination is noticed.
    // Without a session it is complete already.
    return _match ? _match.Result() : Engine::Signal<>::Completed();
}

Engine::Task<> ServerCoreFacade::Host(StartData data, int port) {
    ServerHandlerUtility::Info(fmt::format("Start session port = {0} data = {1}", port, data.ToString()),
                               HostLog);
    Engine::Task<> start = Start(std::move(data), port);
    co_await WhenAny(start, _termination);
    bool failed = false;
    // False when the termination came first. A failed start is reported to the session and not
    // thrown on, so that the clearing below still happens.
    if (start.Done()) {
        try {
            start.Result().ThrowIfFailed();
        } catch (const std::exception& error) {
            ServerHandlerUtility::Info(fmt::format("Error Exception {0}", error.what()), HostLog);
            _session.FailMatch(error);
            failed = true;
        }
    }
    // Stops a start that the termination has overtaken, before Clear takes down what it was
    // building.
    start.Drop();

    if (!failed) co_await WhenAny(_result, _termination);
    // The step in which this happens goes on with all that is cleared below.
    co_await MainLoop().EndOfFrame();
    // If both have come by the end of the frame, the termination wins and no result is sent.
    if (_result.Done() && !_termination.Done()) {
        Engine::Task<> finish = Finish();
        co_await finish.Result().End(); // whoever is told of the result may fail
    }
    Engine::Task<> clear = Clear();
    co_await clear;
}

Engine::Task<> ServerCoreFacade::Start(StartData data, int port) {
    TraceHost("Start init logic server");
    Engine::Task<> logic = _logicProcessor.Init(_session.InitData, _session.IsLocalProtocol, data, *this);
    co_await logic;
    if (_realtimeSettings.EnableTrafficProfiler)
        _trafficProfiler = std::make_unique<TrafficProfiler>(
            _realtimeSettings, std::filesystem::current_path() / "TrafficProfilerDumps");
    TraceHost("End init logic server");

    TraceHost("Start init transport server");
    _session.Port = _transport.Init(port, data, *this);
    TraceHost("End init transport server");
    _data = _transport.OnDataReceived.Subscribe([this](int playerId, PacketView packet) {
        if (auto* manager = _logicProcessor.Manager()) manager->Receive(playerId, packet);
    });
    _session.InitComplete();

    TraceHost("Start wait all players");
    auto everybody = _transport.AllPlayersConnected();
    // A missing player holds the match up for MaxConnectionTime at most; then it runs with those
    // who are there.
    auto late = MainLoop().AfterRealTime(_settings.MaxConnectionTime);
    co_await WhenAny(everybody, late);
    _logicProcessor.Manager()->SetRunning(true);
    TraceHost("End wait all players");
    TraceHost("End init server");
}

Engine::Task<> ServerCoreFacade::Finish() {
    ResultData result = co_await _result;
    _session.FinishMatch(result);
    _transport.SendFinish(result);
    if (!_session.WaitDelay) co_return;
    int delay = _session.IsLocalProtocol ? _settings.LocalDelayFinishGame() : _settings.DelayFinishGame();
    // The settings give milliseconds: 1500 becomes 1.5 seconds. Dividing by an integer would lose
    // the fraction.
    auto pause = MainLoop().AfterRealTime(delay / 1000.0);
    co_await WhenAny(pause, _termination);
}

Engine::Task<> ServerCoreFacade::Clear() {
    TraceHost("Start finish match server");
    // The match's steps don't do it any more.
    Engine::Subscription pump =
        MainLoop().On(Engine::Phase::Update, [this] { _transport.GetReceiveEvents(); });
    // Goes before the logic is cleared: the pump keeps receiving during the waits below, and its
    // packets mustn't reach a manager that is being taken down.
    _data.reset();
    _trafficProfiler.reset();
    Engine::Task<> logic = _logicProcessor.Clear();
    co_await logic;
    Engine::Task<> players = _transport.Clear();
    co_await players;
    ServerHandlerUtility::Info("End finish match server", HostLog);
    Engine::Task<> session = _session.Clear();
    co_await session;
}

std::vector<std::uint8_t> ServerCoreFacade::ConnectPlayer(int playerMatchId) {
    TraceHost(fmt::format("Connect player {0}", playerMatchId));
    auto* manager = _logicProcessor.Manager();
    // Without a manager the player gets an empty answer.
    return manager ? manager->Connect(playerMatchId) : std::vector<std::uint8_t>();
}

void ServerCoreFacade::DisconnectPlayer(int playerMatchId) {
    TraceHost(fmt::format("Disconnect player {0}", playerMatchId));
    if (auto* manager = _logicProcessor.Manager()) manager->Disconnect(playerMatchId);
}

void ServerCoreFacade::Send(int playerId, Datagram datagram) {
    _transport.Send(playerId, datagram);
    // The profiler is made after the logic's Init and reset before its Clear, which is why
    // Manager() is used unchecked below. Keep that order.
    if (!_trafficProfiler) return;
    if (auto package = _logicProcessor.Manager()->GetDebug())
        _trafficProfiler->UpdatePackage(std::move(*package));
}

} // namespace Quarvel
