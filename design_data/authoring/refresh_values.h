// Works out what the client has to watch so that a condition or formula that it shows never goes stale.
#pragma once

#include "design_data/records/static_data.h"

namespace Quarvel::Design {

/// Adds to each root what its rule reads, through the shared rules that it calls: counters and pools, claims
/// on roads, and the state of the interface. What was authored stays. The rules must not lead in a circle.
///
/// The client can't watch amounts of currencies, heroes, quests' states or the clock. A rule that is shown
/// and depends on those has to read a counter that changes with them.
void DeriveRefreshValues(StaticData& data);

} // namespace Quarvel::Design
