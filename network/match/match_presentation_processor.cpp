/*
 * Runs one match on the client: it joins the connection to the views' handler and turns what
 * happens on the line into a MatchState that others observe. Status changes come in through
 * OnStatus, the result through SetResult, and Update decides each frame whether to wait, try the
 * line again or give the match up. Leaving goes through Unbind, which stops reconnecting first,
 * then waits for the connection to close and at last lets go of the handler.
 */
#include "network/match/match_presentation_processor.h"

#include "foundation/configs/match_creator.h"
#include "foundation/logging/module_logs.h"
#include "replication/core/sync_factory.h"

namespace Quarvel {

using namespace Engine;

namespace {

void TraceProcessor(std::string_view text) {
    ClientHandlerUtility::Trace(text, ClientLogType::MatchPresentationProcessor);
}

double RealTime() {
    return MainLoop().Clock.RealTime;
}

} // namespace

MatchPresentationProcessor::MatchPresentationProcessor(std::unique_ptr<PresentationHandler> handler,
                                                       Line line, IEngineCallsProvider& calls,
                                                       const ClientMatchSettings& settings)
    : _settings(settings), _calls(calls), _type(line.Type), _handler(std::move(handler)),
      _connection(*_handler, line.Transport, line.Pings, line.PlayerId) {
    _handler->SetListener(this);
    // The lambda keeps the previous state and its start time between calls. Idle from second 100
    // and Reconnected at 130 gives an event from Idle to Reconnected with a duration of 30.
    _disposables +=
        _state.SubscribeToChanges([from = MatchState::Idle, since = RealTime()](MatchState to) mutable {
            AnalyticEvent event(AnalyticEventType::MatchStatus);
            event.AddParam(AnalyticDynamicParamObject::To, to)
                .AddParam(AnalyticDynamicParamObject::From, std::exchange(from, to))
                .AddParam(AnalyticDynamicParamFloat::Duration,
                          static_cast<float>(RealTime() - std::exchange(since, RealTime())));
            AnalyticHandler::Send(event);
        });
}

MatchPresentationProcessor::~MatchPresentationProcessor() {
    Dispose();
}

IPresentationHandler& MatchPresentationProcessor::Handler() const {
    return *_handler;
}

int MatchPresentationProcessor::LevelId() const {
    return _handler->StartData().LevelId;
}

void MatchPresentationProcessor::Init(IConfigLoader& loader) {
    MatchCreator(_handler->Creator(), loader).Create(_handler->StartData());
}

Task<bool> MatchPresentationProcessor::BindConnection(std::string address, int port) {
    // Set before the wait, so that Update already drives the connection while it is being bound.
    _needUpdate = _needReconnect = true;
    TraceProcessor("BindConnection match. Start.");
    bool isBound = co_await _connection.BindConnection(address, port, _settings.MaxTryReconnect);
    TraceProcessor("BindConnection match. Finish.");
    // Leave clears _needReconnect and SetResult fills _container, so a failure after either of
    // them isn't reported as an error.
    if (!isBound && _needReconnect && !_container) // else the player himself has left, or the match is over
        ClientHandlerUtility::Error("The match's server can't be joined", ErrorReason::MatchConnectionFailed,
                                    ClientLogType::MatchPresentationProcessor);
    co_return isBound;
}

void MatchPresentationProcessor::StartConnect() {
    TraceProcessor("StartConnect match. Start.");
    _connection.FirstConnect();
    _disposables += _calls.Register(static_cast<IApplicationPauseListener&>(*this));
    OnConnectStarted();
    _disposables += _connection.OnStatus.Subscribe([this](ConnectStatus status) { OnStatus(status); });
    _disposables += _connection.OnRestored.Subscribe([this] { _tryReconnectCount = 0; });
    // The event tells of changes alone, so the status that the connection has by now is taken over
    // by hand.
    OnStatus(_connection.Status());
    TraceProcessor("StartConnect match. Finish.");
}

// Wait and Disconnect both count, so a try that passes through both adds two. The count goes back
// to zero when a snapshot has been read, not when the line is merely up.
void MatchPresentationProcessor::OnStatus(ConnectStatus status) {
    bool isUp = status == ConnectStatus::Connect;
    if (!isUp) _tryReconnectCount++;
    _state.Set(isUp ? MatchState::Idle : MatchState::Reconnected);
}

void MatchPresentationProcessor::Update() {
    if (!_needUpdate) return;
    // Giving up also skips the connection's update for this frame. After Leave has begun,
    // _needReconnect is false and the connection is still updated, but nothing is tried anew.
    if (_needReconnect && _settings.ReconnectLogic && !KeepConnected())
        return _state.Set(MatchState::ErrorReconnect);
    _connection.Update();
}

bool MatchPresentationProcessor::KeepConnected() {
    if (_type == ConnectType::Server) {
        // Measures the gap between two frames, not the silence of the server. With a
        // MaxDisconnectTime of 5, a frame at 106 after one at 100 drops a line that still counts
        // as connected, and the code below then treats it like any other lost one.
        bool hasStalled = _syncTime && RealTime() - *_syncTime > _settings.MaxDisconnectTime;
        if (hasStalled && _connection.Status() == ConnectStatus::Connect)
            _connection.TransportConnection().Disconnect();
        _syncTime = RealTime();
    }
    if (_connection.Status() != ConnectStatus::Disconnect) return true;
    if (_tryReconnectCount > _settings.MaxTryReconnect) return false;
    // The timer runs down only while the status is Disconnect. It starts at zero, so the first try
    // comes without a pause; later pauses grow with the count: with PauseReconnect 2 and a count
    // of 3, the following try is 6 seconds away.
    _timeReconnect -= MainLoop().Clock.DeltaTime;
    if (_timeReconnect < 0) {
        _timeReconnect = _settings.PauseReconnect * _tryReconnectCount;
        _connection.Reconnect();
    }
    return true;
}

void MatchPresentationProcessor::SetPauseApplication(bool paused) {
    if (_type != ConnectType::Server) return;
    TraceProcessor(fmt::format("Set pause : {0}", paused ? "True" : "False"));
    if (paused)
        _syncTime = RealTime();
    else if (_syncTime && RealTime() - *_syncTime > _settings.PauseTimeout)
        _state.Set(MatchState::ErrorReconnect);
}

void MatchPresentationProcessor::SetResult(const ResultData& result) {
    // Stored before the state changes, so that whoever hears of Finished can read GetResult at
    // once.
    _container = result;
    _state.Set(MatchState::Finished);
}

// Has no end of its own; it runs until Dispose drops the task. With a delay of 10, index 0 goes
// out at once, 1 after 10 seconds and 2 after 20.
Task<> MatchPresentationProcessor::SendStatistics(float delay) {
    for (int index = 0;; index++) {
        AnalyticEvent event(AnalyticEventType::MatchStats);
        AnalyticHandler::Send(event.AddParam(AnalyticDynamicParamInt::Index, index));
        co_await _calls.Shedule(delay);
    }
}

IAnalyticTracker::Values MatchPresentationProcessor::TrackValues() {
    // Each value is a function that reads the ping when it is called. It holds `this`, so it must
    // not be called after the processor is gone.
    auto ping = [this](float percentile) {
        return [this, percentile] { return AnalyticObject(_connection.GetPing(percentile)); };
    };
    using enum AnalyticStaticParam;
    return {{Ping80, ping(80)},
            {Ping90, ping(90)},
            {Ping95, ping(95)},
            {Ping99, ping(99)},
            {Ping999, ping(99.9f)}};
}

Signal<> MatchPresentationProcessor::Unbind() {
    if (!_leaving) _leaving = Leave();
    return _leaving.Result();
}

Task<> MatchPresentationProcessor::Leave() {
    ClientHandlerUtility::Info("MatchPresentationProcessor Unbind match.", ClientLogType::Initialize);
    TraceProcessor("Unbind match. Start.");
    OnUnbind();
    // The status subscriptions go before the connection closes; otherwise the closing would show
    // up as Reconnected and be counted as a failed try.
    _disposables.Dispose();
    _needReconnect = false;
    co_await _connection.ClearBind();
    Dispose();
    TraceProcessor("Unbind match. Finish.");
}

// May run more than once: Leave, the storage and the destructor all call it.
void MatchPresentationProcessor::Dispose() {
    _needUpdate = false;
    _statistics.Drop();
    _disposables.Dispose();
    _handler->SetListener(nullptr);
    SyncFactory::ClearLocalPresentation(*_handler);
}

} // namespace Quarvel
