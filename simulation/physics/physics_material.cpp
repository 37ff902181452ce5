/*
 * Registers the two collision preset assets as content types.
 */
#include "simulation/physics/physics_material.h"

namespace Quarvel::Gameplay::Core::Logic {

REGISTER_CONTENT(CollisionDamagePreset);
REGISTER_CONTENT(CustomPhysicsMaterialPreset);

} // namespace Quarvel::Gameplay::Core::Logic
