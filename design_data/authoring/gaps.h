// What the game takes for granted of a whole design. One that lacks it can be converted, since a hero is made
// in many steps, but would break the lobby or a match.
#pragma once

#include "design_data/authoring/names.h"
#include "design_data/records/static_data.h"

namespace Quarvel::Design {

/// In a converted document. Each line begins with its place.
std::vector<std::string> FindGaps(const StaticData& document, const NameTable& names);

} // namespace Quarvel::Design
