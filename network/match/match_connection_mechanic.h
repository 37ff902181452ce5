// The client's connection to the server of a match: connects, connects anew when it is told to, and carries
// packets between the transport and the views' side of the replication.
//
// BindConnection, FirstConnect, then Update each frame and FixedUpdate each fixed step. Who watches the
// status decides about Reconnect. ClearBind leaves the match.
#pragma once

#include "engine/tasks/semaphore.h"
#include "foundation/frame/percentiles_calculator.h"
#include "network/match/client_transport_listener.h"
#include "replication/core/sync_managers.h"

namespace Quarvel {

enum class ConnectStatus { Wait, Connect, Disconnect };
ENUM_NAMES(ConnectStatus, Wait, Connect, Disconnect);

/// What the development tools watch of a match's connection.
class IEventMatchListener {
public:
    virtual ~IEventMatchListener() = default;

    Engine::Event<float, float> OnServerTimeDelay; // offset and median delay of what is shown (ms)
    Engine::Event<int> OnPlayData;                 // match time that is shown (ms)
    Engine::Event<int> OnReadPackage;              // match time of a datagram (ms)

    virtual ITransportClientConnection& TransportConnection() const = 0;
};

class MatchConnectionMechanic final : public IEventMatchListener, private IPresentationSyncListener {
public:
    using Snapshot = std::vector<std::uint8_t>;

    /// All of them outlive the mechanic. `playerId` is the player's id inside the match.
    MatchConnectionMechanic(IPresentationSyncManager& manager, ITransportClientConnection& transport,
                            IPercentilesCalculator& calculator, int playerId)
        : _syncManager(manager), _transport(&transport), _calculator(calculator), _playerId(playerId) {}

    Engine::Event<ConnectStatus> OnStatus; // on a change
    Engine::Event<> OnRestored;            // a snapshot has been read; a connection alone is no match yet

    ITransportClientConnection& TransportConnection() const override { return *_transport; }
    /// Before BindConnection.
    void SetTransportConnection(ITransportClientConnection& transport) { _transport = &transport; }
    ConnectStatus Status() const { return _status; }

    /// Tries once and `tryReconnect` times more. True when the server has let the player in.
    Engine::Task<bool> BindConnection(std::string address, int port, int tryReconnect);
    /// Hands the first snapshot to the views.
    void FirstConnect();
    void Reconnect();
    Engine::Task<> ClearBind();

    void Update();
    void FixedUpdate();
    int GetPing(float percentile) { return _calculator.GetPercentile(percentile); }

private:
    /// One attempt; an empty snapshot when it failed.
    Engine::Task<Snapshot> Connect();
    Engine::Task<> ReconnectOnce();
    void Apply(const Snapshot& snapshot);

    void OnConnect();
    void OnRestore(PacketView snapshot);
    void OnDisconnect();
    Engine::Task<> FinishMatch(std::string json);
    void SetStatus(ConnectStatus status);

    void Send(Datagram datagram) override;
    void ForceDisconnect() override;
    void GetReserveEvents() override;
    void PlayDataInTime(int presentationTime, int offsetTime, int medianDelay) override;
    void ReadPackage(int packageTime, int) override { OnReadPackage(packageTime); }

    IPresentationSyncManager& _syncManager;
    ITransportClientConnection* _transport;
    IPercentilesCalculator& _calculator;
    const int _playerId;

    ConnectStatus _status = ConnectStatus::Wait;
    int _binding = 0;      // counts them
    bool _isBound = false; // the first connection has succeeded
    Snapshot _initData;    // what it brought
    std::unique_ptr<ClientTransportListener> _transportListener;
    std::vector<Engine::Subscription> _subscriptions; // to the listener and the transport
    Engine::Subscription _data;                       // datagrams, while connected
    Engine::Semaphore _connecting;                    // one attempt at a time
    Engine::Signal<Snapshot> _attempt;
    Engine::TaskScope _reconnects;
    Engine::TaskScope _results;
};

} // namespace Quarvel
