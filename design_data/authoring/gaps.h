// What the game takes for granted of a whole design. One that lacks it can be converted, since a hero is made
// in many steps, but would break the lobby or a match.
#pragma once

#include "design_data/authoring/source.h"

namespace Quarvel::Design {

/// In the document that the source converts to. Each line begins with its place.
std::vector<std::string> FindGaps(const StaticData& document, const Source& source);

} // namespace Quarvel::Design
