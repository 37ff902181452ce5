/*
 * Splits one step's records for a player into datagrams below a bit limit and appends the
 * confirmations he is owed. Each Write takes one package id, shared by all its datagrams, while
 * every datagram takes its own stream id. Open starts a datagram and Close ends, remembers and
 * sends it; Confirm later turns a stream id back into the package and the range of entities it
 * carried.
 */
#include "replication/core/logic_buffer_mechanic.h"

#include <fmt/format.h>

#include "foundation/logging/module_logs.h"

namespace Quarvel {

void LogicBufferMechanic::DisconnectPlayer(int playerId) {
    _received.erase(playerId);
    // The remaining entries keep their order, which the binary search in Confirm needs.
    std::erase_if(_sent, [&](const SentDatagram& sent) { return sent.PlayerId == playerId; });
}

void LogicBufferMechanic::Write(int playerId, LogicOutput& output, Send send) {
    int time = output.CurrentTime;
    _packageId++;
    Open(time, true);
    int headerBits = _datagram.Offset();
    output.Write(playerId, _packageId, _record, [&](int index, int entityId, const DatagramWriter& record) {
        // Behind a bare header the record is already too long, so a fresh datagram wouldn't help.
        if (headerBits + record.Offset() >= _maxBits)
            throw std::length_error(
                fmt::format("Error write entity id = {0} packageId  = {1} streamId = {2}. "
                            "Size entity = {3} > max message length = {4}",
                            entityId, _packageId, _streamId, record.Offset(), _maxBits));
        if (_datagram.Offset() + record.Offset() >= _maxBits) {
            _datagram.Write(Frame::Type, EndOfList);
            Close(playerId, send);
            Open(time, true);
        }
        _datagram.Append(record);
        _open.FirstEntity = std::min(_open.FirstEntity, index);
        // Takes the newest index as the last, so the output must pass its entities in ascending
        // order.
        _open.LastEntity = index;
    });
    _datagram.Write(Frame::Type, EndOfList);
    WriteConfirmations(playerId, time, send);
    Close(playerId, send);
}

// What doesn't fit goes into datagrams that hold nothing else, which nobody confirms.
void LogicBufferMechanic::WriteConfirmations(int playerId, int time, Send send) {
    ReceivedDatagrams& received = Received(playerId);
    if (received.Unconfirmed() > 10 && received.Floods.Count(time / 1000.0))
        RealtimeHandlerUtility::Warning(
            fmt::format("Too many packages to confirm ({0}) for {1}", received.Unconfirmed(), playerId));
    while (std::optional<int> id = received.Take()) {
        // With 10 id bits a confirmation takes 12, so under a limit of 8000 one still fits at
        // offset 7988, but not at 7989.
        if (_datagram.Offset() + Frame::PacketType.Bits + _widths.PackageId.Bits > _maxBits) {
            Close(playerId, send);
            Open(time, false);
        }
        WriteConfirmation(_datagram, _widths, *id);
    }
}

void LogicBufferMechanic::Open(int time, bool hasData) {
    _streamId++;
    // A last entity of -1 marks a datagram without records, and INT_MAX lets the first index win
    // the minimum. Close fills in the player.
    _open = {_streamId, 0, _packageId, INT_MAX, -1};
    _datagram.Clear();
    WriteHeader(_datagram, _widths, _packageId, time);
    _datagram.Write(_widths.PackageId, _streamId);
    if (hasData) _datagram.Write(WritePacketType::Data);
}

void LogicBufferMechanic::Close(int playerId, Send send) {
    _datagram.Write(WritePacketType::End);
    if (_open.LastEntity >= 0) {
        _open.PlayerId = playerId;
        _sent.push_back(_open);
        // All players share these 300 places: with 8 players and one datagram each per step they
        // last about 37 steps. A confirmation for a dropped entry is ignored.
        if (_sent.size() > MAX_CONFIRM_PACKAGES_COUNT) _sent.pop_front();
    }
    send(_datagram.Bytes());
    if (_trace)
        RealtimeHandlerUtility::Trace(
            fmt::format("Logic write message packageId = {0} streamId = {1} ({2}): \n{3}", _packageId,
                        _streamId, _datagram.Bytes().size(), _trace->Text()));
}

std::vector<std::uint8_t> LogicBufferMechanic::WriteRestore(int playerId, LogicOutput& output) {
    _datagram.Clear();
    WritePlayerHeader(_datagram, _widths, 0, output.CurrentTime, playerId);
    // Unlike Write, this neither splits by size nor leaves an entry in _sent, so Confirm has
    // nothing to find for it.
    output.Write(playerId, 0, _record,
                 [&](int, int, const DatagramWriter& record) { _datagram.Append(record); });
    _datagram.Write(Frame::Type, EndOfList);
    return {_datagram.Bytes().begin(), _datagram.Bytes().end()};
}

void LogicBufferMechanic::Confirm(int playerId, int streamId, LogicOutput& output) {
    auto sent = std::lower_bound(_sent.begin(), _sent.end(), streamId,
                                 [](const SentDatagram& sent, int id) { return sent.StreamId < id; });
    // The search yields the next higher id when this one is absent, hence the comparison. The
    // player must match too, since the queue holds everyone's datagrams.
    if (sent == _sent.end() || sent->StreamId != streamId || sent->PlayerId != playerId) return;
    output.Confirm(playerId, sent->PackageId, sent->FirstEntity, sent->LastEntity);
    // The entry stays in the queue, and GetInfo no longer counts it as unconfirmed.
    sent->IsConfirmed = true;
}

HealthInfo LogicBufferMechanic::GetInfo() const {
    HealthInfo info{static_cast<int>(std::ranges::count(_sent, false, &SentDatagram::IsConfirmed))};
    for (const auto& [playerId, received] : _received)
        info.PackagesToConfirm += static_cast<int>(received.Unconfirmed());
    return info;
}

} // namespace Quarvel
