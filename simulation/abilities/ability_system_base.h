// What systems of abilities have in common, weapons included.
#pragma once

#include "foundation/contracts/match_result_log.h"
#include "simulation/abilities/placement_data.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/shared/ability_data.h"

namespace Quarvel::Gameplay::Core::Logic {

class AbilitySystemBase : public QuarvelSystemBase {
protected:
    static void StartCooldown(AbilityCooldownData& cooldown, float time);
    /// What the last pause lasted too long is taken off this one, so that the average rate is kept. Without a
    /// rate there is no pause.
    static void StartCooldownForFireRate(AbilityCooldownData& cooldown, float fireRate);

    /// From the next step on, the ability is no longer activated, and the players hear that its use is over.
    void EndUse(Entity ability);

    bool IsAbilityActive(Entity ability) const { return Entities().Has<AbilityActivatedTag>(ability); }

    /// The hero gets the buffs that the ability has, or loses them.
    void ApplyBuffs(Entity ability, Entity hero) const;
    void DisposeBuffs(Entity ability, Entity hero) const;

    /// Brings a consumable to the ground ahead of the hero, the farther the better, but not onto what is high
    /// above him, and all of it inside of the level's borders. Where he is himself when there is no such
    /// ground.
    void PutDown(Entity consumable, const ConsumablePlacementAbilityData& settings, const glm::vec3& size,
                 Entity hero);
    /// The consumable goes back to its pool.
    void TakeAway(Entity consumable);

    /// Hurts somebody with a weapon and gives the damage. It comes in whole numbers; the rest is kept in
    /// `remainder` for the next hit.
    int AddDamage(Entity attacker, Entity target, Entity weapon, float& remainder, ImpactSource impactSource);
};

} // namespace Quarvel::Gameplay::Core::Logic
