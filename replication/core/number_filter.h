// Tells which numbers are new, when they come in any order, some twice, some damaged, and are counted 0 to
// n - 1 and then from 0 again. Remembers the newest 4096, so it takes no more memory however long a match is.
#pragma once

#include <algorithm>
#include <bitset>
#include <cstdint>
#include <optional>

namespace Quarvel {

class NumberFilter {
public:
    explicit NumberFilter(std::int64_t range) : _range(range) {}

    /// The number as it would be without starting again, or nothing when it came before or lies too far from
    /// the newest.
    std::optional<std::int64_t> Accept(int number) {
        if (_newest == 0) _newest = number + _range;
        std::int64_t ahead = (number - _newest) % _range;
        if (ahead < -_range / 2) ahead += _range;
        if (ahead <= -Remembered || ahead > MaxGap) {
            // A damaged number stands alone. When many in a row are far away, the newest was damaged.
            if (++_farInARow < MaxFarInARow) return std::nullopt;
            if (ahead < 0) ahead += _range;
        }
        _farInARow = 0;
        for (std::int64_t next = std::max(_newest, _newest + ahead - Remembered); next < _newest + ahead;)
            _seen[++next % Remembered] = false;
        std::int64_t whole = _newest + ahead;
        _newest = std::max(_newest, whole);
        if (_seen[whole % Remembered]) return std::nullopt;
        _seen[whole % Remembered] = true;
        return whole;
    }
    void Reset() { *this = NumberFilter(_range); }

private:
    static constexpr int Remembered = 4096;
    /// Half of that: after a damaged number that lies nearer, the true ones are still among the remembered.
    static constexpr int MaxGap = Remembered / 2;
    static constexpr int MaxFarInARow = 10;

    std::int64_t _range;
    std::int64_t _newest = 0; // 0 before the first
    int _farInARow = 0;
    std::bitset<Remembered> _seen;
};

} // namespace Quarvel
