// The frame around the replicated values: the fields of headers and records, each with its width.
// WIRE_FORMAT.md shows how they follow one another.
#pragma once

#include <climits>
#include <set>
#include <string>
#include <typeindex>

#include "foundation/settings/match_settings.h"
#include "replication/core/bit_stream.h"

namespace Quarvel {

/// Of a value above `High` only the lowest bits travel.
struct FrameField {
    std::string_view Name;
    int Bits = 1;
    int Low = 0;
    int High = INT_MAX;

    static constexpr FrameField Range(std::string_view name, int low, int high) {
        return {name, GetBitsCount(low, high), low, high};
    }
};

namespace Frame {

inline constexpr FrameField Reserved{"Reserved", 8}; // belongs to the transport
inline constexpr FrameField PacketType{"PacketType", 2};
inline constexpr FrameField Type = FrameField::Range("Type", 0, SharedMatchSettings::CountTypes);
inline constexpr FrameField ClearCacheTimeBit{"ClearCacheTimeBit", 1};
inline constexpr FrameField Check{"Check", 1};
inline constexpr FrameField TriggerIndex = FrameField::Range("TriggerIndex", -1, 4096);
inline constexpr FrameField OffsetTime = FrameField::Range("OffsetTime", -1000, 0); // ms

} // namespace Frame

/// Triggers are numbered 0 to 4096, and then from 0 again.
inline constexpr int TriggerNumbers = 4097;

/// What opens a record in a list of records; the types of components and inputs follow.
enum RecordType { EndOfList = 0, EntityHeader = 1 };

enum class WritePacketType { None, Data, Confirmation, End };
enum class BufferType { Data, Restore };

/// The fields whose widths are settings.
struct FrameWidths {
    explicit FrameWidths(const SharedMatchSettings& settings)
        : PackageId{"PackageId", settings.PackageBits}, Time{"Time", settings.TimeBits},
          PlayerId{"PlayerId", settings.PlayerButs}, EntityId{"EntityId", settings.EntityBits} {}

    FrameField PackageId, Time, PlayerId, EntityId;
};

/// Says which values of a match don't fit into their range on the wire, each place once.
class MisfitLog {
public:
    /// Looks what the stream has met since the last time.
    void Check(WriteStream& stream, const std::type_info& record, int field) {
        if (auto misfit = stream.TakeMisfit()) Report(*misfit, record, field);
    }

private:
    void Report(const Misfit& misfit, const std::type_info& record, int field);

    std::set<std::pair<std::type_index, int>> _known;
};

/// A line for every frame field of a datagram, with the offset behind it, for who looks for a fault in the
/// protocol.
class DatagramTrace {
public:
    void Add(const FrameField& field, int value, int offset);
    void Clear() { _text.clear(); }
    const std::string& Text() const { return _text; }

private:
    std::string _text;
};

class DatagramWriter : public WriteStream {
public:
    explicit DatagramWriter(DatagramTrace* trace = nullptr) : _trace(trace) {}

    void Write(const FrameField& field, int value) {
        WriteInt(static_cast<std::uint32_t>(std::clamp(value, field.Low, field.High) - field.Low),
                 field.Bits);
        if (_trace) _trace->Add(field, value, Offset());
    }
    void Write(WritePacketType type) { Write(Frame::PacketType, static_cast<int>(type)); }

private:
    DatagramTrace* _trace;
};

/// A datagram from the server to a player holds the datagram's own id next.
inline void WriteHeader(DatagramWriter& writer, const FrameWidths& widths, int packageId, int time) {
    writer.Write(Frame::Reserved, 0);
    writer.Write(widths.PackageId, packageId);
    writer.Write(widths.Time, time);
}
/// A snapshot and a client's datagram.
inline void WritePlayerHeader(DatagramWriter& writer, const FrameWidths& widths, int packageId, int time,
                              int playerId) {
    WriteHeader(writer, widths, packageId, time);
    writer.Write(widths.PlayerId, playerId);
    writer.Write(WritePacketType::Data);
}

class DatagramReader : public ReadStream {
public:
    /// Begins behind the package id and the time, which open every datagram.
    DatagramReader(std::span<const std::uint8_t> bytes, BufferType type, const FrameWidths& widths,
                   DatagramTrace* trace = nullptr)
        : ReadStream(bytes), Type(type), _trace(trace) {
        if (_trace) _trace->Clear();
        Read(Frame::Reserved);
        PackageId = Read(widths.PackageId);
        Time = Read(widths.Time);
    }

    int Read(const FrameField& field) {
        int value =
            field.High == INT_MAX ? static_cast<int>(ReadInt(field.Bits)) : ReadInt(field.Low, field.High);
        if (_trace) _trace->Add(field, value, Offset());
        return value;
    }
    WritePacketType ReadPacketType() { return static_cast<WritePacketType>(Read(Frame::PacketType)); }

    const BufferType Type;
    int PackageId = 0;
    int Time = 0; // match time in ms, when its values were true

private:
    DatagramTrace* _trace;
};

} // namespace Quarvel
