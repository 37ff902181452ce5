// For lines that somebody outside can bring about as often as he likes: one a second is written, and says how
// often it happened.
#pragma once

#include <optional>
#include <utility>

namespace Quarvel {

class Repeats {
public:
    /// How often it has happened since the last line, if the next one is due. Any clock will do, in seconds.
    std::optional<int> Count(double now) {
        _count++;
        if (now >= _last && now < _last + 1) return std::nullopt;
        _last = now;
        return std::exchange(_count, 0);
    }

private:
    double _last = -1;
    int _count = 0;
};

} // namespace Quarvel
