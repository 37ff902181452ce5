// The framing of match packets: one byte says what a packet is, its payload follows. Integers are
// little-endian.
//
//     Connect, SendResult   kind, payload
//     StartRestore          kind, length of the snapshot (4 bytes), its first piece
//     Restore               kind, next piece
//     Data                  the datagram itself, whose first byte was left free for the kind
//
// A snapshot below 505 bytes travels in its StartRestore packet. A longer one fills packets of 504 bytes
// until one isn't full, and that one ends it, even if it has nothing left to carry.
#pragma once

#include <optional>
#include <vector>

#include "foundation/contracts/transport.h"

namespace Quarvel {

enum class TransportMessage : std::uint8_t { Connect, StartRestore, Restore, SendResult, Data };

class TransportMessageParser {
public:
    static constexpr std::size_t MinMTU = 576;          // what every IPv4 host must accept
    static constexpr std::size_t MaxUDPHeaderSize = 68; // with that of IP
    static constexpr std::size_t MaxReliableUdpHeaderSize = 4;
    static constexpr std::size_t MaxPackageLength = MinMTU - MaxUDPHeaderSize - MaxReliableUdpHeaderSize;
    static constexpr std::size_t MaxRestoreLength = 1 << 20;

    /// A packet of a kind that carries its payload whole: Connect or SendResult.
    static std::vector<std::uint8_t> Pack(TransportMessage kind, PacketView payload);
    /// The packets of a snapshot. They must arrive in this order.
    static std::vector<std::vector<std::uint8_t>> PackRestore(PacketView snapshot);
    /// Turns a datagram into its packet, in place.
    static void PackData(Datagram datagram);

    struct Message {
        TransportMessage Kind;
        PacketView Payload; // valid until the packet is gone or the next one is parsed
    };
    /// None for a malformed packet, which changes nothing, and as long as a snapshot isn't complete.
    std::optional<Message> Parse(PacketView packet);

private:
    std::optional<Message> CompleteRestore(TransportMessage kind, bool isLast);

    std::vector<std::uint8_t> _restored;
    std::optional<std::size_t> _restoreLength; // of the snapshot that is arriving
};

} // namespace Quarvel
