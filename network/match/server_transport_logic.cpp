/*
 * Ties the connections of a match to its players. Init binds the transport's events to this
 * object, and GetReceiveEvents drives them: a connection is nameless until its Connect packet
 * names a player, and its Data counts only after the snapshot was sent. SendFinish drops the
 * listener and keeps the packed result, which then answers later joins. Clear waits a limited time
 * for the players to leave and lets go of the transport, so the next match needs Init again.
 */
#include "network/match/server_transport_logic.h"

#include <fmt/format.h>

#include "engine/time/frame_loop.h"
#include "foundation/logging/module_logs.h"
#include "foundation/storage/json_serializator.h"
#include "network/match/connect_data.h"

namespace Quarvel {

using Engine::MainLoop;

namespace {

constexpr auto TransportLog = ServerLogType::GameLogicServer;
const JsonSerializator Json(Engine::Json::Defaults::LeaveOut);

template<class... Args>
void Trace(fmt::format_string<Args...> text, Args&&... args) {
    if (LogHandler::IsEnable(Engine::EnumText(TransportLog), LogPriority::Trace))
        ServerHandlerUtility::Trace(fmt::format(text, std::forward<Args>(args)...), TransportLog);
}

} // namespace

int ServerTransportLogic::Init(int port, const StartData& data, IServerTransportListener& listener) {
    _allPlayersConnected = {};
    _connectedPlayers.clear();
    _disconnectedPlayers.clear();
    _faults.clear();
    _humans.clear();
    _players.clear();
    _result.clear();
    for (const StartPlayerData& player : data.Players) {
        _players.insert(player.PlayerMatchId);
        if (!player.IsBot) _humans.insert(player.PlayerMatchId);
    }
    _listener = &listener;
    // Throws std::out_of_range when no transport was given for this kind of match.
    _transport = _connections.at(data.IsLocal);
    // Subscribed before Start, so an event that it raises already finds its handler.
    _subscriptions = {
        _transport->OnConnectPlayer.Subscribe([this](int id) { OnConnectPlayer(id); }),
        _transport->OnDisconnectPlayer.Subscribe([this](int id) { OnDisconnectPlayer(id); }),
        _transport->OnDataReceived.Subscribe([this](int id, PacketView packet) { OnReceive(id, packet); })};
    return _transport->Start(port);
}

void ServerTransportLogic::OnConnectPlayer(int connectId) {
    Trace("OnConnectPlayer connectId = {0}", connectId);
    _connectedPlayers[connectId] = {};
}

void ServerTransportLogic::OnReceive(int connectId, PacketView packet) {
    auto entry = _connectedPlayers.find(connectId);
    if (entry == _connectedPlayers.end()) { // often the last words of one who has just left
        if (_faults[connectId].Count(MainLoop().Clock.RealTime))
            ServerHandlerUtility::Info(
                fmt::format("ERROR! No find player connectId = {0}, bytes = {1}", connectId, packet.size()),
                TransportLog);
        return;
    }
    auto message = _parser.Parse(packet);
    if (!message) {
        Trace("No parsed result bytes = {0}", fmt::join(packet, ","));
        return;
    }
    switch (message->Kind) {
    case TransportMessage::Connect:
        Join(connectId, message->Payload);
        break;
    case TransportMessage::Data:
        // The whole packet goes on, not the payload. A complete connection has a player's id,
        // because Join sets it before SendRestore marks it complete; Data that comes earlier is
        // dropped.
        if (entry->second.IsComplete) OnDataReceived(*entry->second.PlayerMatchId, packet);
        break;
    default:
        Complain(connectId,
                 fmt::format("connection {0} sent a packet of kind {1}", connectId, int(message->Kind)));
    }
}

void ServerTransportLogic::Complain(int connectId, std::string_view text) {
    if (auto times = _faults[connectId].Count(MainLoop().Clock.RealTime))
        ServerHandlerUtility::Error(fmt::format("{0} ({1} times)", text, *times), TransportLog);
}

void ServerTransportLogic::Join(int connectId, PacketView record) {
    int playerId = 0;
    try {
        playerId = Json.Deserialize<ConnectData>(record).PlayerMatchId;
    } catch (const std::exception& error) {
        return Complain(connectId, fmt::format("connection {0}: {1}", connectId, error.what()));
    }
    if (!_players.contains(playerId)) {
        ServerHandlerUtility::Warning(
            fmt::format("Received non existing PlayerMatchId {0} from connection {1}", playerId, connectId),
            TransportLog);
        // Only queued, as this runs while the transport delivers a packet; the next
        // GetReceiveEvents closes the connection.
        _disconnectedPlayers.push_back(connectId);
        return;
    }
    // He comes back before the server has noticed that his old connection is dead.
    std::erase_if(_connectedPlayers, [&](const auto& other) {
        // The old entry goes without DisconnectPlayer, since the player stays in the match. If
        // connection 4 is player 2 and connection 7 now names player 2 as well, entry 4 is erased;
        // when 4 is lost later, OnDisconnectPlayer finds nothing and player 2 is not reported as
        // gone.
        return other.first != connectId && other.second.PlayerMatchId == playerId;
    });
    auto previous = std::exchange(_connectedPlayers[connectId].PlayerMatchId, playerId);
    // A first Connect has no previous id and a repeated one has the same; only a change of id
    // means that the earlier player has left.
    if (_listener && previous && previous != playerId) _listener->DisconnectPlayer(*previous);
    Trace("OnInitConnect connectId = {0}, playerId = {1}", connectId, playerId);
    if (_listener)
        SendRestore(connectId, _listener->ConnectPlayer(playerId));
    else if (!_result.empty())
        _transport->SendPeer(connectId, _result, true); // the match has ended while he was away
}

void ServerTransportLogic::SendRestore(int connectId, PacketView snapshot) {
    // Without a snapshot a new connection stays incomplete: its Data is still ignored and its
    // player counts as missing.
    if (snapshot.empty()) return;
    Trace("SendRestore connectId = {0}, restore bytes count = {1}", connectId, snapshot.size());
    for (const auto& packet : TransportMessageParser::PackRestore(snapshot))
        _transport->SendPeer(connectId, packet, true);
    _connectedPlayers[connectId].IsComplete = true;

    // Bots are not in _humans. With humans 1 and 2 and only 1 complete, 2 is left over and the
    // signal waits.
    std::set<int> missing = _humans;
    for (const auto& [id, player] : _connectedPlayers)
        if (player.IsComplete) missing.erase(*player.PlayerMatchId);
    if (missing.empty()) _allPlayersConnected.Complete();
}

void ServerTransportLogic::Send(int playerMatchId, Datagram datagram) {
    TransportMessageParser::PackData(datagram);
    for (const auto& [id, player] : _connectedPlayers)
        if (player.PlayerMatchId == playerMatchId) _transport->SendPeer(id, datagram, false);
}

void ServerTransportLogic::SendFinish(const ResultData& result) {
    Trace("SendFinish. Start");
    _listener = nullptr;
    _result = TransportMessageParser::Pack(TransportMessage::SendResult, Json.SerializeByte(result));
    for (const auto& [id, player] : _connectedPlayers)
        _transport->SendPeer(id, _result, true);
    Trace("SendFinish. Finish. Count connected players = {0}", _connectedPlayers.size());
}

void ServerTransportLogic::ForceDisconnect(int playerMatchId) {
    for (const auto& [id, player] : _connectedPlayers) {
        if (player.PlayerMatchId != playerMatchId) continue;
        _disconnectedPlayers.push_back(id);
        return;
    }
}

void ServerTransportLogic::GetReceiveEvents() {
    // The queue is emptied before the transport is called, so a request made meanwhile waits for
    // the next call. A connection that has left since it was queued is skipped.
    for (int id : std::exchange(_disconnectedPlayers, {}))
        if (_connectedPlayers.contains(id)) _transport->ForceDisconnect(id);
    if (_transport) _transport->GetReceiveEvents();
}

void ServerTransportLogic::OnDisconnectPlayer(int connectId) {
    Trace("OnDisconnectPlayer connectId = {0}", connectId);
    auto entry = _connectedPlayers.extract(connectId);
    if (!entry) return;
    if (auto playerId = entry.mapped().PlayerMatchId; playerId && _listener)
        _listener->DisconnectPlayer(*playerId);
    if (_connectedPlayers.empty()) _allPlayersDisconnected.Complete();
}

Engine::Task<> ServerTransportLogic::Clear() {
    if (!_transport) co_return;
    _listener = nullptr;
    // The old signal may have completed during the match, when the last connection left for a
    // while; waiting on it would end at once.
    _allPlayersDisconnected = {};
    if (!_connectedPlayers.empty()) {
        // Departures are told in GetReceiveEvents, so it has to be called during this wait, or the
        // full MaxDisconnectTime passes.
        auto late = MainLoop().AfterRealTime(_settings.MaxDisconnectTime);
        co_await WhenAny(_allPlayersDisconnected, late);
    }
    // The handlers go first, so nothing that the transport raises in Finish reaches this object.
    _subscriptions.clear();
    std::exchange(_transport, nullptr)->Finish();
}

} // namespace Quarvel
