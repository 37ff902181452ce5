// Arithmetic that gives client and server the same answer for any input, however wild.
#pragma once

#include <cmath>
#include <concepts>
#include <cstdint>
#include <limits>

namespace Quarvel::Meta {

/// Toward zero. What doesn't fit gives the nearest bound, NaN gives 0.
template<std::signed_integral T = int>
T Truncate(double value) {
    using Limits = std::numeric_limits<T>;
    if (std::isnan(value)) return 0;
    if (value >= static_cast<double>(Limits::max())) return Limits::max();
    if (value <= static_cast<double>(Limits::min())) return Limits::min();
    return static_cast<T>(value);
}

/// The integer form of a formula: halves go down, and negative values toward zero.
inline int RoundFormula(double value) {
    int whole = Truncate(value);
    return value - whole > 0.5 && whole < std::numeric_limits<int>::max() ? whole + 1 : whole;
}

inline int RoundHalfToEven(double value) {
    return Truncate(std::nearbyint(value));
}

template<std::signed_integral T>
T WrappingAdd(T a, std::type_identity_t<T> b) {
    using Unsigned = std::make_unsigned_t<T>;
    return static_cast<T>(static_cast<Unsigned>(a) + static_cast<Unsigned>(b));
}

template<std::signed_integral T>
T WrappingSubtract(T a, std::type_identity_t<T> b) {
    using Unsigned = std::make_unsigned_t<T>;
    return static_cast<T>(static_cast<Unsigned>(a) - static_cast<Unsigned>(b));
}

} // namespace Quarvel::Meta
