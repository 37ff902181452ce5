/*
 * Frames match packets and reads them back. Packing keeps no state, but Parse does, since a
 * snapshot may come in pieces: StartRestore sets the expected length and the first bytes, Restore
 * appends, and CompleteRestore yields the whole. A new valid StartRestore therefore replaces an
 * unfinished snapshot.
 */
#include "network/transport/transport_message_parser.h"

#include <stdexcept>

namespace Quarvel {

namespace {

using Bytes = std::vector<std::uint8_t>;

constexpr std::size_t LengthSize = 4;
// 499 bytes, and 503 for the next pieces: 504 less the kind, and here less the length too.
constexpr std::size_t FirstPiece = TransportMessageParser::MaxPackageLength - 1 - LengthSize;
constexpr std::size_t NextPiece = TransportMessageParser::MaxPackageLength - 1;

void Append(Bytes& packet, PacketView bytes) {
    packet.insert(packet.end(), bytes.begin(), bytes.end());
}

} // namespace

Bytes TransportMessageParser::Pack(TransportMessage kind, PacketView payload) {
    Bytes packet{static_cast<std::uint8_t>(kind)};
    Append(packet, payload);
    return packet;
}

std::vector<Bytes> TransportMessageParser::PackRestore(PacketView snapshot) {
    if (snapshot.size() > MaxRestoreLength) throw std::length_error("the snapshot is too long to be sent");
    Bytes start{static_cast<std::uint8_t>(TransportMessage::StartRestore)};
    for (std::size_t i = 0; i < LengthSize; i++)
        start.push_back(static_cast<std::uint8_t>(snapshot.size() >> (8 * i)));
    bool fitsInOne = snapshot.size() <= MaxPackageLength;
    std::size_t offset = fitsInOne ? snapshot.size() : FirstPiece;
    Append(start, snapshot.first(offset));

    std::vector<Bytes> packets{std::move(start)};
    for (bool isLast = fitsInOne; !isLast; offset += NextPiece) {
        // Strictly less, because the receiver knows the end by a piece that isn't full. 1002 bytes
        // go as 499, 503 and an empty piece; 505 go as 499 and 6.
        isLast = snapshot.size() - offset < NextPiece;
        PacketView rest = snapshot.subspan(offset);
        packets.push_back(Pack(TransportMessage::Restore, isLast ? rest : rest.first(NextPiece)));
    }
    return packets;
}

void TransportMessageParser::PackData(Datagram datagram) {
    if (datagram.empty()) throw std::invalid_argument("a datagram has at least the byte of its kind");
    datagram[0] = static_cast<std::uint8_t>(TransportMessage::Data);
}

std::optional<TransportMessageParser::Message> TransportMessageParser::Parse(PacketView packet) {
    if (packet.empty()) return {};
    auto kind = static_cast<TransportMessage>(packet[0]);
    PacketView payload = packet.subspan(1);
    switch (kind) {
    case TransportMessage::Connect:
    case TransportMessage::SendResult:
        return Message{kind, payload};
    case TransportMessage::Data:
        // The kind byte stays in, as it is part of the datagram's own layout.
        return Message{kind, packet};
    case TransportMessage::StartRestore: {
        if (payload.size() < LengthSize) return {};
        std::size_t length = 0;
        for (std::size_t i = 0; i < LengthSize; i++)
            length |= static_cast<std::size_t>(payload[i]) << (8 * i);
        PacketView piece = payload.subspan(LengthSize);
        // Checked before the members are touched, so a bad start leaves a snapshot in progress as
        // it was.
        if (length > MaxRestoreLength || piece.size() > length) return {};
        _restored.assign(piece.begin(), piece.end());
        _restoreLength = length;
        return CompleteRestore(kind, true);
    }
    case TransportMessage::Restore:
        // The subtraction can't wrap: this check and the one in StartRestore keep the gathered
        // bytes within the length.
        if (!_restoreLength || payload.size() > *_restoreLength - _restored.size()) return {};
        Append(_restored, payload);
        return CompleteRestore(kind, payload.size() < NextPiece);
    }
    return {};
}

std::optional<TransportMessageParser::Message> TransportMessageParser::CompleteRestore(TransportMessage kind,
                                                                                       bool isLast) {
    if (!isLast || _restored.size() != _restoreLength) return {};
    _restoreLength.reset();
    // The payload is a view into _restored, which therefore isn't cleared here.
    return Message{kind, _restored};
}

} // namespace Quarvel
