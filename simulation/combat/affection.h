// Who last pushed, threw or grabbed a body: what it hits in the next seconds, it hits in this hero's name.
#pragma once

#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

struct AffectionData {
    Entity Affector; ///< the hero
    Entity AffectorAbility;
    double AffectionFinishTime = 0;       ///< seconds of the match
    bool IsPersistent = false;            ///< without an end; nobody else can take the body over
    float AdditionalDamageMultiplier = 0; ///< a share of the damage that is added to it
    bool CanKnockdownAlllies = false;
};

namespace AffectionUtils {

inline constexpr double AFFECTION_DURATION = 5;

/// False when the body can't be affected, or belongs to somebody for good.
bool TrySetAffector(EntityManager& entities, Entity target, Entity affector, Entity ability,
                    double currentTime, float additionalDamageMultiplier, bool canKnockdownAllies);
/// The same in place.
bool SetAffector(AffectionData& data, Entity affector, Entity ability, double currentTime,
                 float additionalDamageMultiplier, bool canKnockdownAllies);
/// Whoever had it before.
void SetPersistentAffector(AffectionData& data, Entity affector, Entity ability,
                           float additionalDamageMultiplier, bool canKnockdownAllies);
void ClearAffector(AffectionData& data);

bool HasValidAffector(const AffectionData& data, double currentTime);
int ModifyDamage(const AffectionData& data, int damage);

/// For a body that a hero holds: its damage grows with the hero's level.
void TryRefreshAffectionData(EntityManager& entities, Entity abilityOwner, Entity ability,
                             Entity grabbedEntity, double currentTime);

} // namespace AffectionUtils

} // namespace Quarvel::Gameplay::Core::Logic
