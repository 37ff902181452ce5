/*
 * Applies the perks that entities carry at setup and brings a hero's derived stats into line with
 * them. The declarations at the top tie each perk to the value it alters in the immutable data.
 * The system then applies an entity's perks, recomputes speed, health and regeneration from the
 * altered parameters, and drops the perk list so that it can't be applied twice.
 */
#include "simulation/combat/hero_stats.h"
#include "simulation/framework/perks.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/heroes/character_movement.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

void ScaleRegeneration(HeroParams::HealthParams& health, float value) {
    health.RegenerationSpeed = Math::RoundToInt(static_cast<float>(health.RegenerationSpeed) * value);
}

} // namespace

PERK_SCALES(HeroHp, HeroImmutableData, HeroParameters.Health.BaseHealth);
PERK_SCALES(HeroForwardSpeed, HeroImmutableData, HeroParameters.Movement.BaseSpeed);
PERK_SCALES(HeroBackwardsSpeed, HeroImmutableData, HeroParameters.Movement.BaseBackwardSpeed);
PERK_SCALES(HeroForwardAimSpeed, HeroImmutableData, HeroParameters.Movement.BaseAimSpeed);
PERK_SCALES(HeroBackwardsAimSpeed, HeroImmutableData, HeroParameters.Movement.BaseAimBackwardSpeed);
PERK_SCALES(HeroRegenerationStartDelay, HeroImmutableData, HeroParameters.Health.RegenerationStartDelay);
PERK_SCALES(HeroAirMovement, CharacterMovementImmutableData, AirMovementForce);
PERK_CHANGES(HeroRegenerationRate, HeroImmutableData, ScaleRegeneration(it->HeroParameters.Health, value));

/// Changes heroes and abilities by the perks that they came with.
class PerkInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        for (auto [entity, data] : Entities().Each<const PerkInitData, IncludeDisabled>()) {
            PerkUtils::ApplyPerksToEntity(Entities(), entity, {data.Perks.begin(), data.Perks.size()});
            // Must come after the perks: the stats are separate components and would otherwise
            // keep the values from before them.
            RecomputeStats(entity);
            Entities().Remove<PerkInitData>(entity);
        }
    }

    /// What follows from the hero's own values. Nothing has changed it yet.
    void RecomputeStats(Entity entity) {
        auto* hero = Entities().Find<HeroImmutableData>(entity);
        // Abilities carry perks too but have no hero data, so they have nothing to recompute.
        if (!hero) return;
        if (auto* speed = Entities().Find<BuffableHeroSpeedData>(entity))
            *speed = HeroStats::GetSpeed(hero->HeroParameters, hero->Level);
        if (auto* hp = Entities().Find<HpData>(entity))
            *hp = HeroStats::GetHealth(hero->HeroParameters, hero->Level);
        if (auto* regeneration = Entities().Find<HealthRegenerationData>(entity))
            *regeneration = HeroStats::GetRegeneration(hero->HeroParameters);
    }
};
REGISTER_SYSTEM(PerkInitializationSystem);

} // namespace Quarvel::Gameplay::Core::Logic
