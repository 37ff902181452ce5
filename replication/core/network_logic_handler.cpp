/*
 * Runs the server's end of the connection around each step of the simulation. StartCycle moves the
 * clock on, empties the input lists and asks the listener for what has come in; EndCycle writes to
 * each connected player. Connect answers with a snapshot of the match, and Receive takes inputs
 * and confirmations out of a player's datagrams. A failed write costs the player his connection,
 * while a failed read is only counted and logged.
 */
#include "replication/core/network_logic_handler.h"

#include <fmt/format.h>

#include "foundation/logging/module_logs.h"

namespace Quarvel {

NetworkLogicHandler::NetworkLogicHandler(const SharedMatchSettings& settings, Quarvel::StartData data)
    : LogicHandler(std::move(data)), _widths(settings), _output(settings), _input(_widths),
      _hasTrace(LogHandler::IsEnable("Realtime", LogPriority::Trace)),
      _buffer(settings, _hasTrace ? &_writeTrace : nullptr) {}

void NetworkLogicHandler::BindPlayerId(int playerId, int playerNetworkId) {
    _output.BindPlayerId(playerId, playerNetworkId);
    _input.BindPlayerId(playerId, playerNetworkId);
}

void NetworkLogicHandler::StartCycle(float deltaTime) {
    _time.UpdateCurrentTime(deltaTime);
    // Components read the match clock through this copy, so it has to be set before the simulation
    // changes anything in this cycle.
    _output.CurrentTime = _time.CurrentTime();
    // Emptied before the listener is asked, or inputs that Receive adds during that call would be
    // lost.
    _input.Lists.Clear();
    if (_listener) _listener->GetReceive();
}

void NetworkLogicHandler::EndCycle() {
    // Walks a copy, because ForceDisconnect may lead to Disconnect, which erases from the original
    // list.
    for (int playerId : std::vector(_output.PlayerIds())) {
        _writeTrace.Clear();
        try {
            _buffer.Write(playerId, _output, [&](Datagram datagram) { _listener->Send(playerId, datagram); });
        } catch (const std::exception& exception) {
            RealtimeHandlerUtility::Error(exception);
            RealtimeHandlerUtility::Error(
                fmt::format("Error logic write message player id = {0} \n{1}", playerId, _writeTrace.Text()));
            _listener->ForceDisconnect(playerId);
        }
    }
}

std::vector<std::uint8_t> NetworkLogicHandler::Connect(int playerId) {
    RealtimeHandlerUtility::Info(fmt::format("Restore server playerId = {0}", playerId));
    // Clears what a former connection under this id has left behind, so that the client starts
    // afresh.
    RemovePlayer(playerId);
    _writeTrace.Clear();
    try {
        _buffer.ConnectPlayer(playerId);
        SetStatus(playerId, true); // what it raises belongs to the time before the player
        _output.AddPlayer(playerId);
        std::vector<std::uint8_t> snapshot = _buffer.WriteRestore(playerId, _output);
        if (_hasTrace)
            RealtimeHandlerUtility::Info(
                fmt::format("Logic restore message ({0}): \n{1}", snapshot.size(), _writeTrace.Text()));
        return snapshot;
    } catch (const std::exception& exception) {
        RealtimeHandlerUtility::Error(exception);
        RealtimeHandlerUtility::Error(
            fmt::format("Exception with write {0}\n {1}", exception.what(), _writeTrace.Text()));
    }
    // Undoes a connection that got only part of the way; the empty result then stands for the
    // failure.
    RemovePlayer(playerId);
    if (_listener) _listener->ForceDisconnect(playerId);
    return {};
}

void NetworkLogicHandler::Disconnect(int playerId) {
    RemovePlayer(playerId);
    SetStatus(playerId, false);
}

// Connect calls this for players who aren't connected, too. The binding to the player's entity
// stays, so he needs no new BindPlayerId when he returns.
void NetworkLogicHandler::RemovePlayer(int playerId) {
    _buffer.DisconnectPlayer(playerId);
    _output.RemovePlayer(playerId);
    _input.RemovePlayerId(playerId);
}

void NetworkLogicHandler::Receive(int playerId, PacketView datagram) {
    if (!_buffer.IsConnected(playerId)) return;
    try {
        DatagramReader reader(datagram, BufferType::Data, _widths, _hasTrace ? &_readTrace : nullptr);
        if (int sender = reader.Read(_widths.PlayerId); sender != playerId)
            throw std::runtime_error(fmt::format("it says that it comes from player id = {0}", sender));
        if (_buffer.Received(playerId).TryStartReceive(reader.PackageId))
            Read(playerId, reader, datagram.size());
        if (_hasTrace)
            RealtimeHandlerUtility::Trace(
                fmt::format("Logic read message ({0}): \n{1}", datagram.size(), _readTrace.Text()));
    } catch (const std::exception& exception) {
        // The clock runs in ms and Count gets seconds: 2500 becomes 2.5. The fault is logged only
        // when Count returns a number.
        if (auto times = _faults.at(playerId).Count(_time.CurrentTime() / 1000.0))
            RealtimeHandlerUtility::Error(
                fmt::format("Error logic read message ({0}): \n{1}player id = {2}, {3} times, last: {4}",
                            datagram.size(), _readTrace.Text(), playerId, *times, exception.what()));
    }
}

void NetworkLogicHandler::Read(int playerId, DatagramReader& reader, std::size_t length) {
    for (;;) {
        switch (reader.ReadPacketType()) {
        case WritePacketType::Data:
            _input.Read(reader, playerId);
            // Noted after the inputs were read: if reading them throws, the package isn't added as
            // received.
            _buffer.Received(playerId).Add(reader.PackageId);
            break;
        case WritePacketType::Confirmation:
            _buffer.Confirm(playerId, reader.Read(_widths.PackageId), _output);
            break;
        case WritePacketType::End:
            return;
        case WritePacketType::None:
            throw std::runtime_error(fmt::format(
                "Error message id = {0} packageType = 0, message length = {1}", reader.PackageId, length));
        }
    }
}

} // namespace Quarvel
