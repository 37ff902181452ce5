#pragma once

#include <charconv>
#include <optional>
#include <string_view>

namespace Engine {

/// Nothing unless the whole text is a decimal number that fits.
template<class Number>
std::optional<Number> ParseNumber(std::string_view text) {
    Number number{};
    const char* end = text.data() + text.size();
    auto [rest, error] = std::from_chars(text.data(), end, number);
    if (error != std::errc() || rest != end) return std::nullopt;
    return number;
}

} // namespace Engine
