/*
 * Registers the component that places a breakable thing's health bar.
 */
#include "presentation/match_views/level/breakable_view.h"

namespace Quarvel {

REGISTER_CONTENT(BreakableViewOutputComponent);

} // namespace Quarvel
