// Datagrams are packed bit by bit, without padding: the first bit is the lowest of the first byte, and every
// value stands with its lowest bit first. Integers have a range and take the bits that it needs.
#pragma once

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

#include "engine/math/numbers.h"

namespace Quarvel {

static_assert(std::endian::native == std::endian::little);

constexpr int GetBitsCount(int low, int high) {
    return std::bit_width(static_cast<std::uint32_t>(high) - static_cast<std::uint32_t>(low));
}

/// A value that lay outside its range.
struct Misfit {
    double Value;
    int Low, High;
};

/// Grows as needed; who has a limit looks at the offset.
class WriteStream {
public:
    void WriteInt(std::uint32_t value, int bits) {
        std::size_t first = _offset / 8;
        if (_bytes.size() < first + 8) _bytes.resize(2 * first + 64);
        int shift = _offset % 8;
        std::uint64_t word = _bytes[first] & ((1u << shift) - 1); // clears what an earlier use left above
        word |= (value & ((std::uint64_t(1) << bits) - 1)) << shift;
        std::memcpy(&_bytes[first], &word, 8);
        _offset += bits;
    }
    /// What lies outside the range becomes its nearer end.
    void WriteInt(int value, int low, int high) {
        if (value < low || value > high) _misfit = {double(value), low, high};
        value = std::clamp(value, low, high);
        WriteInt(static_cast<std::uint32_t>(value) - static_cast<std::uint32_t>(low),
                 GetBitsCount(low, high));
    }
    void WriteFloat(float value, int fractionBits, int low, int high) {
        float steps = static_cast<float>((1u << (fractionBits + GetBitsCount(low, high))) - 1);
        float tolerance = (high - low) / steps;
        if (!(value >= low - tolerance && value <= high + tolerance)) _misfit = {value, low, high};
        // NaN becomes the low end.
        float offset = Engine::Math::Min(Engine::Math::Max(value, low), high) - low;
        WriteInt(static_cast<std::uint32_t>(std::nearbyint(offset * steps / (high - low))),
                 fractionBits + GetBitsCount(low, high));
    }
    void WriteBool(bool value) { WriteInt(value, 1); }
    /// As many whole characters as fit into `maxBytes`, two bytes each.
    void WriteString(std::u16string_view text, int maxBytes) {
        text = text.substr(0, maxBytes / 2);
        WriteInt(static_cast<int>(text.size()) * 2, 0, maxBytes);
        for (char16_t unit : text)
            WriteInt(unit, 16);
    }
    void Append(const WriteStream& other) {
        int offset = 0;
        for (std::uint32_t word; offset < other._offset; offset += 32) {
            std::memcpy(&word, &other._bytes[offset / 8], 4);
            WriteInt(word, std::min(32, other._offset - offset));
        }
    }
    void Clear() { _offset = 0; }

    int Offset() const { return _offset; } // in bits
    /// The last one since this was asked.
    std::optional<Misfit> TakeMisfit() { return std::exchange(_misfit, std::nullopt); }
    /// Valid until the next write.
    std::span<const std::uint8_t> Bytes() const { return std::span(_bytes).first((_offset + 7) / 8); }
    std::span<std::uint8_t> Bytes() { return std::span(_bytes).first((_offset + 7) / 8); }

private:
    std::vector<std::uint8_t> _bytes;
    int _offset = 0;
    std::optional<Misfit> _misfit;
};

/// Reads bytes that anybody may have sent: a value that the writer can't have written, or one beyond the end,
/// throws.
class ReadStream {
public:
    explicit ReadStream(std::span<const std::uint8_t> bytes) : _bytes(bytes) {}

    std::uint32_t ReadInt(int bits) {
        std::size_t first = _offset / 8;
        if (_offset + bits > _bytes.size() * 8) throw std::out_of_range("the datagram ends inside a value");
        std::uint64_t word = 0;
        std::memcpy(&word, _bytes.data() + first, std::min<std::size_t>(8, _bytes.size() - first));
        word >>= _offset % 8;
        _offset += bits;
        return static_cast<std::uint32_t>(word & ((std::uint64_t(1) << bits) - 1));
    }
    int ReadInt(int low, int high) {
        std::uint32_t steps = ReadInt(GetBitsCount(low, high));
        if (steps > static_cast<std::uint32_t>(high) - static_cast<std::uint32_t>(low))
            throw std::out_of_range("a value in the datagram lies outside its range");
        return static_cast<int>(static_cast<std::uint32_t>(low) + steps);
    }
    float ReadFloat(int fractionBits, int low, int high) {
        int bits = fractionBits + GetBitsCount(low, high);
        float steps = static_cast<float>((1u << bits) - 1);
        return Engine::Math::Clamp(ReadInt(bits) / steps * (high - low) + low, low, high);
    }
    bool ReadBool() { return ReadInt(1) != 0; }
    std::u16string ReadString(int maxBytes) {
        int bytes = ReadInt(0, maxBytes);
        if (bytes % 2) throw std::out_of_range("a text in the datagram ends inside a character");
        std::u16string text(bytes / 2, 0);
        for (char16_t& unit : text)
            unit = static_cast<char16_t>(ReadInt(16));
        return text;
    }

    int Offset() const { return static_cast<int>(_offset); } // in bits

private:
    std::span<const std::uint8_t> _bytes;
    std::size_t _offset = 0;
};

} // namespace Quarvel
