/*
 * Turns messages into frames and frames back into messages, keeping no state between calls.
 * CreateMessage joins two lengths, a JSON header and a JSON body. On the way in, FrameLength looks
 * only at the lengths to tell whether a frame is complete, and Parse then reads it. Parse must be
 * called only once FrameLength has given a length for the same bytes.
 */
#include "network/backend/protocol/tcp_message_parser.h"

#include <bit>
#include <cstring>

#include <fmt/format.h>

#include "engine/json/json.h"
#include "foundation/contracts/protocol.h"
#include "foundation/logging/module_logs.h"

namespace Quarvel::Protocol {

namespace {

// The lengths are copied byte for byte between memory and frame, which gives the little-endian
// order of the protocol only on such a machine.
static_assert(std::endian::native == std::endian::little);

constexpr std::size_t HeaderLengthBytes = 2, BodyLengthBytes = 4,
                      FixedHeaderBytes = HeaderLengthBytes + BodyLengthBytes;

// Not an image of the frame: alignment puts padding between the two fields, so they are copied one
// by one.
struct Lengths {
    std::int16_t Header;
    std::int32_t Body;
};

// Needs at least FixedHeaderBytes bytes and doesn't check. It copies because the body length
// starts at offset 2, where a 32-bit read may be misaligned.
Lengths LengthsOf(TcpMessageParser::Bytes bytes) {
    Lengths lengths;
    std::memcpy(&lengths.Header, bytes.data(), HeaderLengthBytes);
    std::memcpy(&lengths.Body, bytes.data() + HeaderLengthBytes, BodyLengthBytes);
    return lengths;
}

// Leaves out pings, which recur every few seconds and would fill the log.
void TraceMessage(std::string_view type, const std::string& line) {
    if (type != "ping") ClientHandlerUtility::Trace(line, ClientLogType::TcpNetwork);
}

} // namespace

struct RequestHeader {
    int RequestId = 0;
    std::string Type;
    FIELDS(RequestHeader, RequestId, Type);
};

std::vector<std::uint8_t> TcpMessageParser::CreateMessage(int requestId, const Message& message) {
    std::string type(HeaderMapping::NameOf(message));
    std::string header = Engine::Json::Write(RequestHeader{requestId, type}),
                body = HeaderMapping::Write(message);
    Lengths lengths{static_cast<std::int16_t>(header.size()), static_cast<std::int32_t>(body.size())};
    std::vector<std::uint8_t> frame(FixedHeaderBytes);
    std::memcpy(frame.data(), &lengths.Header, HeaderLengthBytes);
    std::memcpy(frame.data() + HeaderLengthBytes, &lengths.Body, BodyLengthBytes);
    frame.insert(frame.end(), header.begin(), header.end());
    frame.insert(frame.end(), body.begin(), body.end());
    TraceMessage(type, fmt::format("CreateRequestMessage: type = {0}, requestId = {1}, bytes = {2}", type,
                                   requestId, body.size()));
    return frame;
}

std::optional<std::size_t> TcpMessageParser::FrameLength(Bytes bytes) {
    if (bytes.size() < FixedHeaderBytes) return std::nullopt;
    auto [header, body] = LengthsOf(bytes);
    // Has to come before the casts below, which would turn a negative length into a huge one.
    if (header < 0 || body < 0) throw std::length_error("a frame has a negative length");
    if (body > MaxBodyBytes) throw std::length_error(fmt::format("a frame announces {0} bytes", body));
    std::size_t length = FixedHeaderBytes + static_cast<std::size_t>(header) + static_cast<std::size_t>(body);
    // With a header of 40 bytes and a body of 100, the length is 6 + 40 + 100 = 146. Given 145
    // bytes the answer is none, given 200 it is 146.
    return length <= bytes.size() ? std::optional(length) : std::nullopt;
}

TcpMessageParser::Frame TcpMessageParser::Parse(Bytes bytes, Sender sender) {
    // Cuts off whatever follows the frame, so the body below can simply run to the end of the
    // text. For an incomplete frame, value() throws.
    std::string_view text(reinterpret_cast<const char*>(bytes.data()), FrameLength(bytes).value());
    Lengths lengths = LengthsOf(bytes);
    auto header = Engine::Json::Read<RequestHeader>(text.substr(FixedHeaderBytes, lengths.Header));
    Message body = HeaderMapping::Read(header.Type, sender, text.substr(FixedHeaderBytes + lengths.Header));
    TraceMessage(
        header.Type,
        fmt::format(
            "TryParseResponseMessage: type = {0}, request id = {1}, bodyBytes = {2}, bytes.Length = {3}",
            header.Type, header.RequestId, lengths.Body, bytes.size()));
    // Zero counts as a request's id, since the connection numbers its requests from 0.
    return {header.RequestId >= 0 ? std::optional(header.RequestId) : std::nullopt, std::move(body)};
}

} // namespace Quarvel::Protocol
