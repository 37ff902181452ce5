// What can't be done to an entity for a while.
#pragma once

#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

struct InvincibilityData {
    bool NoDamage = false;
    bool NoFall = false;  ///< it can't be knocked over
    float Time = 0;       ///< seconds left
    float TimeOnFeet = 0; ///< in which it can't be knocked over, if that lasts longer
};

namespace InvincibilityDataUtils {

inline bool IsDamageInvincible(const EntityManager& entities, Entity entity) {
    auto* data = entities.Find<InvincibilityData>(entity);
    return data && data->NoDamage;
}
inline bool IsFallInvincible(const EntityManager& entities, Entity entity) {
    auto* data = entities.Find<InvincibilityData>(entity);
    return data && data->NoFall;
}

} // namespace InvincibilityDataUtils

} // namespace Quarvel::Gameplay::Core::Logic
