// The name of a value that a shader reads, with the number by which it is found: names are looked up some ten
// thousand times a picture. What is written in the code gets its number from the compiler.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Engine {

/// Holds only as long as the text that it was made of.
struct ValueName {
    template<std::size_t Size>
    consteval ValueName(const char (&text)[Size]) : ValueName(std::string_view(text, Size - 1)) {}
    ValueName(const std::string& text) : ValueName(std::string_view(text)) {}
    constexpr ValueName(std::string_view text) : Text(text) {
        for (const char letter : text)
            Number = (Number ^ static_cast<unsigned char>(letter)) * 0x100000001B3;
    }
    constexpr ValueName(std::string_view text, std::uint64_t number) : Text(text), Number(number) {}

    std::string_view Text;
    std::uint64_t Number = 0xCBF29CE484222325; ///< wide enough that no two names share one
};

} // namespace Engine
