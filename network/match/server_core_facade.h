// The host of matches: makes a match of its start record, connects the players, and hands on the result. One
// host serves one match after the other.
#pragma once

#include <filesystem>

#include "network/match/match_logic_processor.h"
#include "network/match/server_session.h"
#include "network/match/server_transport_logic.h"
#include "network/match/traffic_profiler.h"

namespace Quarvel {

class ServerCoreFacade final : public IServerSessionListener,
                               private IServerTransportListener,
                               private ILogicSyncListener {
public:
    /// The session may start a match at once, and all must outlive the host.
    ServerCoreFacade(MatchLogicProcessor& logicProcessor, IServerSessionLogic& session,
                     ServerTransportLogic& transport, const ServerMatchSettings& settings,
                     const SharedMatchSettings& realtimeSettings);

    void StartSession(StartData data, int port) override;
    Engine::Signal<> TerminateSession() override;

private:
    /// The whole life of a match.
    Engine::Task<> Host(StartData data, int port);
    Engine::Task<> Start(StartData data, int port);
    Engine::Task<> Finish();
    Engine::Task<> Clear();

    std::vector<std::uint8_t> ConnectPlayer(int playerMatchId) override;
    void DisconnectPlayer(int playerMatchId) override;

    void Send(int playerId, Datagram datagram) override;
    void Finish(const ResultData& result) override { _result.Complete(result); }
    void GetReceive() override { _transport.GetReceiveEvents(); }
    void ForceDisconnect(int playerId) override { _transport.ForceDisconnect(playerId); }

    MatchLogicProcessor& _logicProcessor;
    IServerSessionLogic& _session;
    ServerTransportLogic& _transport;
    const ServerMatchSettings& _settings;
    const SharedMatchSettings& _realtimeSettings;

    // Of the current match
    Engine::Signal<ResultData> _result;
    Engine::Signal<> _termination;
    Engine::Subscription _data;
    std::unique_ptr<TrafficProfiler> _trafficProfiler;
    Engine::Task<> _match;
};

} // namespace Quarvel
