// The ground on which abilities put things down.
#pragma once

#include "engine/physics/physics_world.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// What the cast meets first that stays where it is. Crates roll away and ramparts sink back: whatever stood
/// on them would hang in the air.
std::optional<CastHit> FindFirmGround(EntityManager& entities, const PhysicsCast& cast);

} // namespace Quarvel::Gameplay::Core::Logic
