// The rule that makes this match special.
#pragma once

#include "foundation/contracts/match_types.h"

namespace Quarvel::Gameplay::Core::Logic {

/// A singleton in matches that have one.
struct CommonMatchModifiersData {
    MatchModifierType ActiveModifier = MatchModifierType::None;
};

} // namespace Quarvel::Gameplay::Core::Logic
