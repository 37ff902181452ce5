/*
 * Writes and reads the record of who answers for what a body hits. A timed affector gives way to
 * the next one at once; a persistent one stays until ClearAffector or SetPersistentAffector
 * overwrites it. Nothing here empties a record when its time is up, and ModifyDamage looks at
 * neither time nor affector, so HasValidAffector is the way to learn whether the record still
 * counts.
 */
#include "simulation/combat/affection.h"

#include <limits>

#include "simulation/shared/hero_data.h"

namespace Quarvel::Gameplay::Core::Logic {

bool AffectionUtils::TrySetAffector(EntityManager& entities, Entity target, Entity affector, Entity ability,
                                    double currentTime, float additionalDamageMultiplier,
                                    bool canKnockdownAllies) {
    auto* data = entities.Find<AffectionData>(target);
    return data &&
           SetAffector(*data, affector, ability, currentTime, additionalDamageMultiplier, canKnockdownAllies);
}

bool AffectionUtils::SetAffector(AffectionData& data, Entity affector, Entity ability, double currentTime,
                                 float additionalDamageMultiplier, bool canKnockdownAllies) {
    if (data.IsPersistent) return false;
    // The end is a point in match time, not a countdown: set at 12 seconds it is 17, and setting
    // it again at 14 moves it to 19. The whole record is replaced, so nothing of the earlier
    // affector remains.
    data = {affector,          ability, currentTime + AFFECTION_DURATION, false, additionalDamageMultiplier,
            canKnockdownAllies};
    return true;
}

void AffectionUtils::SetPersistentAffector(AffectionData& data, Entity affector, Entity ability,
                                           float additionalDamageMultiplier, bool canKnockdownAllies) {
    // IsPersistent isn't checked first, so this replaces another persistent affector too.
    data = {affector,          ability, std::numeric_limits<double>::max(), true, additionalDamageMultiplier,
            canKnockdownAllies};
}

void AffectionUtils::ClearAffector(AffectionData& data) {
    // The lowest time lies before any moment of the match, even 0. IsPersistent falls back to
    // false, which opens the body to SetAffector again. Unlike in a new record,
    // CanKnockdownAlllies is true.
    data = {.AffectionFinishTime = std::numeric_limits<double>::lowest(), .CanKnockdownAlllies = true};
}

bool AffectionUtils::HasValidAffector(const AffectionData& data, double currentTime) {
    // The finish time itself still counts: an affector set at 12 seconds is valid at exactly 17.
    return data.Affector && (data.IsPersistent || currentTime <= data.AffectionFinishTime);
}

int AffectionUtils::ModifyDamage(const AffectionData& data, int damage) {
    if (!(data.AdditionalDamageMultiplier > 0)) return damage;
    auto value = static_cast<float>(damage);
    // The multiplier comes on top of the damage: 0.25 with a damage of 80 makes 20 + 80 = 100.
    return Math::ToInt(data.AdditionalDamageMultiplier * value + value);
}

void AffectionUtils::TryRefreshAffectionData(EntityManager& entities, Entity abilityOwner, Entity ability,
                                             Entity grabbedEntity, double currentTime) {
    // Checked first, so the owner's data is read only for a body that can be affected; the owner
    // must then have HeroImmutableData.
    if (!entities.Has<AffectionData>(grabbedEntity)) return;
    auto& hero = entities.Get<HeroImmutableData>(abilityOwner);
    // With 0.1 per level, a hero of level 3 adds a share of 0.3. A persistent affector refuses
    // this call and stays.
    TrySetAffector(entities, grabbedEntity, abilityOwner, ability, currentTime,
                   hero.BaseDamagePerLevel * static_cast<float>(hero.Level), false);
}

} // namespace Quarvel::Gameplay::Core::Logic
