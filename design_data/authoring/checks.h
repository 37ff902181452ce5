// Finds what would go wrong only when a player gets there: links that lead nowhere, and data that never ends.
#pragma once

#include "design_data/authoring/source.h"

namespace Quarvel::Design {

/// `document` is made of the source, which gives the names. Each line begins with its place.
std::vector<std::string> FindMistakes(const StaticData& document, const Source& source);

} // namespace Quarvel::Design
