// From the authored design to the document that the game loads.
#pragma once

#include "design_data/authoring/normalise.h"
#include "design_data/authoring/source.h"

namespace Quarvel::Design {

/// Normalised and checked, with the graphs as shared rules, and with all that the client has to watch for
/// each rule. Throws a SourceError that lists the mistakes, one a line.
///
/// Serialize makes the packaged text of it. RootStatic::Init takes it too, and so plays the source itself.
StaticData Convert(const Source& source);
/// Refuses also what a game couldn't be played with.
StaticData ConvertWhole(const Source& source);

} // namespace Quarvel::Design
