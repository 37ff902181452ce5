// The frames of the backend's connection, which follow one another with nothing between them:
//
//     length of the header   16 bits, little-endian
//     length of the body     32 bits, little-endian
//     header                 {"request_id":12,"type":"execute_commands"}
//     body                   the message as JSON
//
// A response has the id of its request; an event has a negative one.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "network/backend/protocol/header_mapping.h"

namespace Quarvel::Protocol::TcpMessageParser {

using Bytes = std::span<const std::uint8_t>;

inline constexpr int EventId = -1;

struct Frame {
    std::optional<int> RequestId; // none for an event
    Message Body;
};

/// Throws for a record that isn't in the catalogue.
std::vector<std::uint8_t> CreateMessage(int requestId, const Message& message);

/// Far more than any account or batch needs.
inline constexpr std::int32_t MaxBodyBytes = 64 << 20;

/// Of the frame that the bytes begin with; none until it is complete. Throws for a negative length, after
/// which nobody can tell where the next frame begins, and for one that is too large.
std::optional<std::size_t> FrameLength(Bytes bytes);
/// The complete frame that the bytes begin with. Throws when it makes no sense.
Frame Parse(Bytes bytes, Sender sender);

} // namespace Quarvel::Protocol::TcpMessageParser
