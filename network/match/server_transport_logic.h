// The server's side of the connections of a match: who is which player, and what he is sent.
//
// A client that has connected sends a Connect packet with its player's id inside the match. It gets the
// snapshot that its views begin with; from then on both sides exchange Data packets. At the end everybody
// gets the result. transport_message_parser.h has the packets.
#pragma once

#include <map>
#include <set>

#include "engine/tasks/task.h"
#include "foundation/contracts/result_data.h"
#include "foundation/contracts/start_data.h"
#include "foundation/logging/repeats.h"
#include "foundation/settings/match_settings.h"
#include "network/transport/transport_message_parser.h"

namespace Quarvel {

class IServerTransportListener {
public:
    virtual ~IServerTransportListener() = default;
    /// Gives the snapshot for the player; an empty one when there is none.
    virtual std::vector<std::uint8_t> ConnectPlayer(int playerMatchId) = 0;
    virtual void DisconnectPlayer(int playerMatchId) = 0;
};

/// Serves one match after the other.
class ServerTransportLogic {
public:
    /// A server transport for matches within this process (true) and one for all others (false).
    using Transports = std::map<bool, ITransportServerConnection*>;

    ServerTransportLogic(Transports connections, const ServerMatchSettings& settings)
        : _settings(settings), _connections(std::move(connections)) {}

    Engine::Event<int, PacketView> OnDataReceived; // by the player's id inside the match

    /// Gives the port at which the players find it, see the transports.
    int Init(int port, const StartData& data, IServerTransportListener& listener);
    void Send(int playerMatchId, Datagram datagram);
    /// The listener hears nothing any more. Who joins later gets the result too.
    void SendFinish(const ResultData& result);
    /// Every human player has his snapshot.
    Engine::Signal<> AllPlayersConnected() const { return _allPlayersConnected; }
    /// Everything that arrives is told in here.
    void GetReceiveEvents();
    /// Takes effect in the next GetReceiveEvents.
    void ForceDisconnect(int playerMatchId);
    /// Gives the players some time to leave.
    Engine::Task<> Clear();

private:
    struct Data {
        std::optional<int> PlayerMatchId; // once he has said who he is
        bool IsComplete = false;          // has his snapshot
    };

    void OnConnectPlayer(int connectId);
    void OnDisconnectPlayer(int connectId);
    void OnReceive(int connectId, PacketView packet);
    void Join(int connectId, PacketView record);
    void SendRestore(int connectId, PacketView snapshot);
    /// Of what a connection has sent.
    void Complain(int connectId, std::string_view text);

    const ServerMatchSettings& _settings;
    Transports _connections;
    ITransportServerConnection* _transport = nullptr; // that of the current match
    std::vector<Engine::Subscription> _subscriptions;
    IServerTransportListener* _listener = nullptr;
    TransportMessageParser _parser;
    std::set<int> _humans;                 // ids of the players inside the match
    std::set<int> _players;                // with the bots
    std::map<int, Data> _connectedPlayers; // by connection id
    std::vector<int> _disconnectedPlayers; // connections to close
    std::map<int, Repeats> _faults;        // by connection id
    std::vector<std::uint8_t> _result;     // as it was sent; empty until the match has ended
    Engine::Signal<> _allPlayersConnected, _allPlayersDisconnected;
};

} // namespace Quarvel
