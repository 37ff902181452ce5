// The client's hold on the one match that it shows: it has the views made, connects, connects anew when the
// line drops, and says how the match stands.
//
// BindConnection and Init, StartConnect once both are done, Update each frame, and Unbind to leave.
#pragma once

#include "engine/reactive/property.h"
#include "foundation/analytics/analytic_tracker.h"
#include "foundation/configs/shared_config.h"
#include "foundation/frame/engine_calls_provider.h"
#include "network/match/match_connection_mechanic.h"
#include "network/match/match_meta_provider.h"

namespace Quarvel {

class PresentationHandler;

/// Idle is a match that runs; Reconnected one whose connection is down.
enum class MatchState { Idle, Reconnected, Finished, ErrorReconnect, ShowScreen };
ENUM_NAMES(MatchState, Idle, Reconnected, Finished, ErrorReconnect, ShowScreen);

class MatchPresentationProcessor final : public IAnalyticTracker,
                                         private IFinishListener,
                                         private IApplicationPauseListener {
public:
    struct Line {
        ConnectType Type; ///< only a server's line can stall
        ITransportClientConnection& Transport;
        IPercentilesCalculator& Pings;
        int PlayerId;
    };

    MatchPresentationProcessor(std::unique_ptr<PresentationHandler> handler, Line line,
                               IEngineCallsProvider& calls, const ClientMatchSettings& settings);
    ~MatchPresentationProcessor() override;

    const Engine::Observable<MatchState>& State() const { return _state; }
    /// From the state Finished on.
    const std::optional<ResultData>& GetResult() const { return _container; }
    IPresentationHandler& Handler() const;
    int LevelId() const;
    MatchConnectionMechanic& Connection() { return _connection; }
    /// Bound, and the connection is up.
    bool NeedUpdate() const { return _needUpdate && _connection.Status() == ConnectStatus::Connect; }

    /// Walks the start record and has the loader's configs make the views.
    void Init(IConfigLoader& loader);
    Engine::Task<bool> BindConnection(std::string address, int port);
    /// Hands the first snapshot to the views.
    void StartConnect();
    /// One event now, and one after each delay, in seconds.
    void StartSendAnalytic(float delay) { _statistics = SendStatistics(delay); }
    void Update();
    void ShowFinishScreen() { _state.Set(MatchState::ShowScreen); }

    /// Leaves the match. Who asks again waits for the same end.
    Engine::Signal<> Unbind();
    void Dispose();

    Engine::Event<> OnConnectStarted;
    /// First thing in Unbind: whoever has made views of the match lets go of them.
    Engine::Event<> OnUnbind;

    Values TrackValues() override;

private:
    void SetResult(const ResultData& result) override;
    void SetPauseApplication(bool paused) override;
    void OnStatus(ConnectStatus status);
    /// False when it gives the match up.
    bool KeepConnected();
    Engine::Task<> Leave();
    Engine::Task<> SendStatistics(float delay);

    const ClientMatchSettings& _settings;
    IEngineCallsProvider& _calls;
    const ConnectType _type;
    std::unique_ptr<PresentationHandler> _handler;
    MatchConnectionMechanic _connection;
    Engine::Property<MatchState> _state;
    std::optional<ResultData> _container;

    double _timeReconnect = 0;       ///< until the next try
    int _tryReconnectCount = 0;      ///< grows by two or three with each try that fails
    std::optional<double> _syncTime; ///< real time of the last frame, or of the last pause
    bool _needUpdate = false;
    bool _needReconnect = false;
    Engine::DisposableList _disposables;
    Engine::Task<> _statistics, _leaving;
};

} // namespace Quarvel
