// A mistake in the authored design.
#pragma once

#include <stdexcept>

namespace Quarvel::Design {

/// Its text begins with the place: a file with a line, or with the path through its records.
class SourceError : public std::runtime_error {
    using std::runtime_error::runtime_error;
};

} // namespace Quarvel::Design
