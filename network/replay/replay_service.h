// Plays a recorded match without a server: its packets come to the ordinary match connection at the moments
// at which they first came.
#pragma once

#include "foundation/contracts/transport.h"
#include "foundation/frame/engine_calls_provider.h"
#include "network/match/match_meta_provider.h"
#include "network/replay/replay_storage.h"
#include "network/transport/transport_message_parser.h"

namespace Quarvel {

/// One serves all replays in turn. It sends nothing, and never disconnects.
class ReplayTransportConnection final : public ITransportClientConnection {
public:
    Engine::Event<> OnConnect;

    /// For the next poll.
    void SetDataForReplay(PacketView packet) { _pending.emplace_back(packet.begin(), packet.end()); }

    void Connect(const std::string& address, int port, std::function<void()> callback) override;
    void SendData(PacketView packet, bool) override { OnOutDataReceived(packet); }
    void Disconnect() override {}
    void GetReserveEvents() override;

private:
    std::vector<std::vector<std::uint8_t>> _pending;
};

/// The clock of one replay, which stands in for the meta game's side of the match and changes nothing there.
class ReplayReadProcessor final : public IMatchMetaProvider {
public:
    ReplayReadProcessor(IEngineCallsProvider& calls, ReplayTransportConnection& transport, ReplayData data)
        : _calls(calls), _transport(transport), _data(std::move(data)) {}

    ConnectType Type() const override { return ConnectType::Replay; }
    Quarvel::MatchmakingType MatchmakingType() const override { return MatchmakingType::Server; }
    const Quarvel::StartData& StartData() const override { return _data.StartData; }
    int PlayerId() const override { return _data.PlayerId; }

    Engine::Task<MatchAddress> WaitCreateMatch() override;
    std::shared_ptr<ResultContainer> GetResultContainer(const ResultData& data) override;
    Engine::Task<bool> WaitFinishMatch() override;
    Engine::Task<bool> WaitForceExitMatch() override { return WaitFinishMatch(); }
    Engine::Task<bool> WaitErrorMatch() override { return WaitFinishMatch(); }
    void Clear();

private:
    void Play();
    void Update();
    void WaitForViews(double snapshotTime);

    IEngineCallsProvider& _calls;
    ReplayTransportConnection& _transport;
    const ReplayData _data;
    double _time = 0;
    std::size_t _next = 0;
    TransportMessageParser _parser;
    Engine::Subscription _connecting, _updates;
    Engine::Subscription _preparing; ///< the clock stands as long as this is kept
};

class ReplayService {
public:
    ReplayService(ReplayTransportConnection& transport, IEngineCallsProvider& calls,
                  ReplayLocalStorage& storage)
        : _transport(transport), _calls(calls), _storage(storage) {}

    const std::vector<std::string>& GetReplays() const { return _storage.GetReplays(); }
    /// For a MatchInitializer. Throws when there is no such recording.
    std::shared_ptr<IMatchMetaProvider> LoadReplay(const std::string& id);
    void DeleteReplay(const std::string& id) { _storage.DeleteReplay(id); }
    void Dispose();

private:
    ReplayTransportConnection& _transport;
    IEngineCallsProvider& _calls;
    ReplayLocalStorage& _storage;
    std::shared_ptr<ReplayReadProcessor> _current; ///< its result is still asked about in the lobby
};

} // namespace Quarvel
