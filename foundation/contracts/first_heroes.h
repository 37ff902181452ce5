// Whom each player begins a match with.
#pragma once

#include "foundation/contracts/start_data.h"

namespace Quarvel {

/// For those who have none yet: teammates begin with different heroes, as far as they have them.
void ChooseFirstHeroes(StartData& data);

} // namespace Quarvel
