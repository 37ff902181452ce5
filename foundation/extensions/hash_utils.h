// One hash for keys of several numbers, the same on every machine.
#pragma once

#include <cstdint>
#include <span>

namespace Quarvel::HashUtils {

constexpr std::int32_t CombineHash(std::int32_t h1, std::int32_t h2) {
    // Sums wrap, so they are unsigned; only the shift to the right keeps the sign.
    auto left = static_cast<std::uint32_t>(h1);
    std::uint32_t right =
        static_cast<std::uint32_t>(h2) + 0x9E3779B9u + (left << 6) + static_cast<std::uint32_t>(h1 >> 2);
    return static_cast<std::int32_t>(left ^ right);
}

template<class... Rest>
constexpr std::int32_t CombineHash(std::int32_t h1, std::int32_t h2, std::int32_t h3, Rest... rest) {
    return CombineHash(CombineHash(h1, h2), h3, rest...);
}

/// 0 for no values, the value itself for a single one.
constexpr std::int32_t CombineHash(std::span<const std::int32_t> values) {
    if (values.empty()) return 0;
    std::int32_t hash = values[0];
    for (std::int32_t value : values.subspan(1))
        hash = CombineHash(hash, value);
    return hash;
}

} // namespace Quarvel::HashUtils
