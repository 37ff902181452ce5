// What the systems of telekinesis share. An ability that isn't activated only looks for an object; while it
// is, it holds one.
#pragma once

#include "simulation/abilities/ability_system_base.h"
#include "simulation/abilities/telekinesis_data.h"

namespace Quarvel::Gameplay::Core::Logic {

class TelekinesisAbilitySystemBase : public AbilitySystemBase {
protected:
    /// Where the object's mass has its centre in the world.
    glm::vec3 GetGrabCenter(Entity object) const;

    /// The ability lets go of its object, if that still exists, and cools down.
    void StopAbilityUsage(Entity ability, TelekinesisDynamicData& state, AbilityCooldownData& cooldown,
                          float cooldownTime);
};

} // namespace Quarvel::Gameplay::Core::Logic
