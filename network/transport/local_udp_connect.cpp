/*
 * Carries packets between clients and a server in one process through queues in the hub, one per
 * client and direction. Sending draws a delay and copies the bytes; time passes only by polling,
 * since each poll takes one tick off the packets in the queues it reads. Connecting and leaving
 * skip the queues and reach the server at once.
 */
#include "network/transport/local_udp_connect.h"

#include "engine/core/log.h"
#include "foundation/logging/module_logs.h"

namespace Quarvel {

LocalUdpConnect::LocalUdpConnect(const SharedMatchSettings& settings)
    : _settings(settings), _rand(Engine::Random::Range(0, 1 << 30)) {}

std::optional<int> LocalUdpConnect::DrawDelay(bool isReliable) {
    // One fixed delay for all keeps reliable packets in the order of sending, as long as the
    // setting stays the same. Unreliable ones can overtake each other.
    if (isReliable) return _settings.MaxDelayTicks;
    // With PercentNoSync at 90, a draw of 90 or more loses the packet.
    if (_rand.Next(100) >= _settings.PercentNoSync) return {};
    return _rand.Next(_settings.MinDelayTicks, _settings.MaxDelayTicks);
}

std::vector<LocalUdpConnect::Packet> LocalUdpConnect::TakeArrived(Queue& queue, int arrivalTick,
                                                                  int percentNoDouble) {
    std::vector<Packet> arrived;
    Queue waiting;
    for (Data& data : queue) {
        // A delay of 2 arrives at the second poll with arrivalTick 0, at the third with -1; a
        // delay of 0 arrives at the first with either.
        bool stays = --data.Tick > arrivalTick;
        if (!stays) {
            arrived.push_back(data.Packet);
            // A doubled packet stays queued with its tick already run out, so it arrives again at
            // the next poll and is drawn for again. Hence the copy above.
            stays = !data.IsReliable && _rand.Next(100) >= percentNoDouble;
        }
        if (stays) waiting.push_back(std::move(data));
    }
    queue = std::move(waiting);
    return arrived;
}

void LocalUdpConnect::UnbindServer(ITransportServerConnection& server) {
    // A server that ends after another has been bound must not unbind its successor.
    if (_server != &server) return;
    _clientMessages.clear();
    _server = nullptr;
}

void LocalUdpConnect::SendAll(PacketView packet) {
    // One draw for everybody: the packet is lost for all or takes the same number of polls to
    // each.
    auto delay = DrawDelay(false);
    if (!delay) return;
    for (int client : _clients)
        _serverMessages[client].push_back({*delay, Packet(packet.begin(), packet.end()), false});
}

void LocalUdpConnect::SendToPeer(int connectionId, PacketView packet, bool isReliable) {
    if (!_clients.contains(connectionId)) {
        Engine::Log::Error("No connect id = {0}", connectionId);
    } else if (auto delay = DrawDelay(isReliable)) {
        _serverMessages[connectionId].push_back({*delay, Packet(packet.begin(), packet.end()), isReliable});
    }
}

std::vector<std::pair<int, LocalUdpConnect::Packet>> LocalUdpConnect::GetServerEvents() {
    std::vector<std::pair<int, Packet>> events;
    // The 100 rules out doubles on the way to the server, as a draw stays below it.
    for (auto& [client, queue] : _clientMessages)
        for (Packet& packet : TakeArrived(queue, 0, 100))
            events.emplace_back(client, std::move(packet));
    std::erase_if(_clientMessages, [](const auto& messages) { return messages.second.empty(); });
    return events;
}

int LocalUdpConnect::BindClient() {
    int id = _index++;
    // Comes before the server is told, so that it can already send to this id.
    _clients.insert(id);
    if (_server) _server->OnConnectPlayer(id);
    return id;
}

void LocalUdpConnect::UnbindClient(int connectionId) {
    // A second call does nothing, so the server hears of it once. What the client sent before
    // leaving stays queued and is still delivered.
    if (!_clients.erase(connectionId)) return;
    _serverMessages.erase(connectionId);
    if (_server) _server->OnDisconnectPlayer(connectionId);
}

void LocalUdpConnect::SendToServer(int connectionId, PacketView packet, bool isReliable) {
    if (!_server) {
        SharedHandlerUtility::Info("Error. No server bind", SharedLogType::SystemNetwork);
    } else if (auto delay = DrawDelay(isReliable)) {
        _clientMessages[connectionId].push_back({*delay, Packet(packet.begin(), packet.end()), isReliable});
    }
}

std::vector<LocalUdpConnect::Packet> LocalUdpConnect::GetClientEvents(int connectionId) {
    auto messages = _serverMessages.find(connectionId);
    if (messages == _serverMessages.end()) return {};
    return TakeArrived(messages->second, -1, _settings.PercentNoDouble);
}

void LocalTransportClientConnection::SendData(PacketView packet, bool isReliable) {
    if (!_connectId) return;
    _connect.SendToServer(*_connectId, packet, isReliable);
    OnOutDataReceived(packet);
}

void LocalTransportClientConnection::Connect(const std::string&, int, std::function<void()> callback) {
    if (_connectId) _connect.UnbindClient(*_connectId);
    // Set before the callback runs, so that it can send at once.
    _connectId = _connect.BindClient();
    callback();
}

void LocalTransportClientConnection::Disconnect() {
    if (!_connectId) return;
    // The id is emptied before the server hears of it, so a nested call or the destructor finds
    // nothing left to end.
    _connect.UnbindClient(*std::exchange(_connectId, {}));
    OnDisconnect();
}

void LocalTransportClientConnection::GetReserveEvents() {
    if (!_connectId) return;
    // The server has thrown this client out; Disconnect then only clears the id and reports it.
    if (!_connect.IsBound(*_connectId)) return Disconnect();
    for (const auto& packet : _connect.GetClientEvents(*_connectId)) {
        OnInDataReceived(packet);
        OnNetworkLatencyUpdate(2);
    }
}

int LocalTransportServerConnection::Start(int port) {
    SharedHandlerUtility::Info(fmt::format("Start transport: port = {0}", port),
                               SharedLogType::SystemNetwork);
    _connect.BindServer(*this);
    return port;
}

void LocalTransportServerConnection::GetReceiveEvents() {
    for (const auto& [connectionId, packet] : _connect.GetServerEvents())
        OnDataReceived(connectionId, packet);
}

} // namespace Quarvel
