/*
 * Registers SubScenePivot as content; the entry templates stay in the header.
 */
#include "foundation/configs/core_entry.h"

namespace Quarvel {

REGISTER_CONTENT(SubScenePivot);

} // namespace Quarvel
