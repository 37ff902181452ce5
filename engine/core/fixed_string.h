// A short text with its bytes inside, for components. What doesn't fit is cut, never inside a character.
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>

#include <fmt/core.h>

namespace Engine {

/// Takes Size bytes of memory: two for the length, one for the closing zero, the rest for text.
template<std::size_t Size>
class FixedString {
public:
    static constexpr std::size_t Capacity = Size - 3;

    FixedString() = default;
    FixedString(const char* text) : FixedString(std::string_view(text)) {}
    FixedString(const std::string& text) : FixedString(std::string_view(text)) {}
    FixedString(std::string_view text) {
        std::size_t length = text.size();
        if (length > Capacity) {
            length = Capacity;
            while (length > 0 && (text[length] & 0xC0) == 0x80)
                length--;
        }
        std::memcpy(_text, text.data(), length);
        _length = static_cast<std::uint16_t>(length);
    }

    operator std::string_view() const { return {_text, _length}; }
    std::string ToString() const { return {_text, _length}; }
    bool IsEmpty() const { return _length == 0; }
    bool operator==(const FixedString& other) const {
        return std::string_view(*this) == std::string_view(other);
    }

private:
    std::uint16_t _length = 0;
    char _text[Size - 2] = {};
};

using FixedString64 = FixedString<64>;
using FixedString128 = FixedString<128>;

} // namespace Engine

template<std::size_t Size>
struct fmt::formatter<Engine::FixedString<Size>> {
    constexpr auto parse(format_parse_context& context) { return context.begin(); }
    auto format(const Engine::FixedString<Size>& text, format_context& context) const {
        std::string_view view = text;
        return std::copy(view.begin(), view.end(), context.out());
    }
};
