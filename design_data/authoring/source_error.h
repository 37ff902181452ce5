// A mistake in the authored design.
#pragma once

#include <stdexcept>
#include <string>
#include <vector>

namespace Quarvel::Design {

/// Its text begins with the place: a file with a line, or with the path through its records.
class SourceError : public std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// Throws one that lists them, one a line, unless there are none.
inline void Refuse(const std::vector<std::string>& mistakes) {
    std::string lines;
    for (const std::string& mistake : mistakes)
        lines += (lines.empty() ? "" : "\n") + mistake;
    if (!lines.empty()) throw SourceError(lines);
}

} // namespace Quarvel::Design
