// An ability launches consumables by putting a MissileLaunchRequest on itself; MissileLaunchSystem throws
// them in the next step.
#pragma once

#include "simulation/abilities/launch_data.h"
#include "simulation/shared/consumable_data.h"

namespace Quarvel::Gameplay::Core::Logic::MissileLaunchUtils {

/// Takes the next consumables from the pool, one for each slot from the first one on. Those beyond the last
/// slot are launched like the very first. Of a small pool nothing is launched twice.
MissileLaunchRequest CreateLaunchRequest(int startIndex, int launchAmount,
                                         const MissileLaunchImmutableData& launchData,
                                         bool tryActivateDetectionTriggers, ConsumableEntitiesData& pool);

/// The ability's next launch goes to the first of its selected targets that is alive and visible, or to
/// nobody. An ability without a cone doesn't aim.
void AimAtBestTarget(const EntityManager& entities, Entity ability);

/// The velocity that carries a body from one point to the other, as near to the desired speed as the angles
/// allow: y up, z towards the target. None when it can't be reached.
std::optional<glm::vec3> FindThrow(const MissileSmartLaunchData& settings, const glm::vec3& from,
                                   const glm::vec3& to, float desiredSpeed);

} // namespace Quarvel::Gameplay::Core::Logic::MissileLaunchUtils
