/*
 * Registers the shared configs of players, heroes, abilities, consumables, explosions and ragdolls
 * as content.
 */
#include "foundation/configs/player_configs.h"

namespace Quarvel {

REGISTER_CONTENT(PlayerConfig);
REGISTER_CONTENT(HeroConfig);
REGISTER_CONTENT(AbilityConfig);
REGISTER_CONTENT(ConsumableConfig);
REGISTER_CONTENT(ExplosionConfig);
REGISTER_CONTENT(RagdollConfig);

} // namespace Quarvel
