/*
 * Registers the component that runs an item's actions by name.
 */
#include "devtools/controls/item_actions.h"

namespace Quarvel {

REGISTER_CONTENT(ItemActions);

} // namespace Quarvel
