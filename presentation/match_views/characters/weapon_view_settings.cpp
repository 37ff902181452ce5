/*
 * Registers the weapon settings as content, so that templates can carry them.
 */
#include "presentation/match_views/characters/weapon_view_settings.h"

namespace Quarvel {

REGISTER_CONTENT(WeaponViewSettings);

} // namespace Quarvel
