// Changes the design's files as little as it can, so that they say something new.
#pragma once

#include "design_data/authoring/text/source_reader.h"

namespace Quarvel::Design {

/// The files that have to change for `before` to say what `now` does.
SourceFiles ChangedFiles(const SourceReader& before, const Source& now);

} // namespace Quarvel::Design
