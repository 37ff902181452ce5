/*
 * Picks whom a healing grenade should reach, points the ability's grenades at him and builds the
 * launch. TakeVolley asks ChooseTarget, stores the answer for the aim and gives it to the whole
 * pool, then either leaves the launch to the base class or, for a throw at the hero himself,
 * replaces the velocities with the one from the authoring. That class also tells bots when the
 * ability is worth using.
 */
#include "simulation/consumables/healing_grenade.h"

#include "simulation/abilities/bot_judgement.h"
#include "simulation/abilities/launch_target_selection.h"
#include "simulation/abilities/volley_ability_system.h"
#include "simulation/basics/gameplay_tags.h"
#include "simulation/basics/teams.h"
#include "simulation/combat/health.h"
#include "simulation/consumables/homing_missile.h"
#include "simulation/framework/baked_authoring.h"
#include "simulation/hazards/explosions.h"

namespace Quarvel::Gameplay::Core::Logic {

class HealingGrenadeImmutableDataAuthoring : public AbilityAuthoring {
    float SelfTargetExplodeTime = 0.05f;
    glm::vec3 Direction{0};
    float Force = 0;

    void AddComponents(Baker& baker) override {
        float length = glm::length(Direction);
        // Direction counts only as a direction: (0, 3, 4) with a Force of 10 has length 5 and
        // becomes (0, 6, 8). The threshold avoids dividing by zero and gives a zero velocity
        // instead.
        glm::vec3 velocity = length > 1e-5f ? Direction * (Force / length) : glm::vec3(0);
        baker.Add(HealingGrenadeImmutableData{SelfTargetExplodeTime, velocity});
        AddJudgement(baker, {.IsWorthUsing = IsWorthUsing, .Rank = 11});
    }

    // With allies as the aim, a hero below 0.9 of his health needs no aim at all, as he can heal
    // himself. Otherwise an ally must be aimed at who has 0.9 or less.
    static bool IsWorthUsing(const AbilityOccasion& now) {
        if (!AimsAtAllies(now)) return IsAimed(now);
        return now.HealthPercent < 0.9f || (IsAimed(now) && now.Ally.HealthPercent <= 0.9f);
    }

    FIELDS(HealingGrenadeImmutableDataAuthoring, SelfTargetExplodeTime, Direction, Force);
};
REGISTER_CONTENT(HealingGrenadeImmutableDataAuthoring);

class HealingGrenadeTargetSelectionSystem
    : public LaunchTargetSelectionSystem<HealingGrenadeAbilityTag, HealingIgnoreTag> {};
REGISTER_SYSTEM(HealingGrenadeTargetSelectionSystem);

class HealingGrenadeSystem : public VolleyAbilitySystem<HealingGrenadeAbilityTag, HealingGrenadeImmutableData,
                                                        Buffer<TargetWithDistance>> {
    /// Two who differ by less are equally well.
    static constexpr float HealthTolerance = 0.000577f;

    MissileLaunchRequest TakeVolley(Entity ability, const MissileLaunchImmutableData& launch,
                                    ConsumableEntitiesData& pool) override {
        Entity hero = Entities().Get<OwnerCharacterImmutableData>(ability).Entity;
        Entity target = ChooseTarget(ability, hero);
        Entities().Get<MissileAimTargetData>(ability).Target = target;
        auto& own = Entities().Get<HealingGrenadeImmutableData>(ability);
        // Those that still fly turn to the new target.
        for (Entity grenade : pool.Entities) {
            // The fuse belongs to a throw at the hero himself; for another target it is switched
            // off, so that one left from an earlier throw does not end the flight.
            SetTarget(grenade, target);
            if (target == hero)
                ExplosionTimerUtils::StartTimer(Entities(), grenade, {true, own.SelfTargetExplodeTime});
            else
                Entities().SetEnabled<ExplosionTimerDynamicData>(grenade, false);
        }
        // A null target comes this way too: the launch goes ahead and the grenades have nobody to
        // home on.
        if (target != hero) return VolleyAbilitySystem::TakeVolley(ability, launch, pool);
        // Each slot keeps its offset and gets the authored velocity; its other fields fall back to
        // their defaults.
        MissileLaunchRequest volley = MissileLaunchUtils::CreateLaunchRequest(0, 1, launch, true, pool);
        for (auto& [grenade, slot] : volley.LaunchData)
            slot = {.Offset = slot.Offset, .LinearVelocity = own.LinearVelocity};
        return volley;
    }

    // HomingMissileSystem steers only what has both of these components, so they are added
    // together.
    void SetTarget(Entity grenade, Entity target) {
        HomingMissileTargetData homing;
        HomingMissileUtils::SetTarget(Entities(), homing, target);
        CommandBuffer& commands = CreateCommandBuffer();
        commands.Add(grenade, homing);
        commands.Add<HomingMissileActiveTimerData>(grenade);
    }

    /// Whoever has the smallest share of his health left; of equals the nearest. The null entity when there
    /// is nobody to heal.
    Entity ChooseTarget(Entity ability, Entity hero) const {
        auto* cone = Entities().Find<AimConeData>(ability);
        if (!cone) return {};
        Entity chosen;
        float lowest = 0, distance = 0;
        for (const TargetWithDistance& found : Entities().Get<Buffer<TargetWithDistance>>(ability)) {
            if (found.Target == hero || !CanBeHealed(found.Target, hero, cone->TargetingRules)) continue;
            float health = HealthShare(found.Target);
            // After 0.5 at 10 metres, 0.5003 at 4 metres wins, because 0.0003 is within the
            // tolerance and it is nearer. While nobody is chosen, lowest and distance mean
            // nothing, hence the test of chosen below.
            bool isNearer = std::abs(health - lowest) < HealthTolerance && found.Distance < distance;
            if (chosen && health >= lowest && !isNearer) continue;
            chosen = found.Target;
            lowest = health;
            distance = found.Distance;
        }
        // A tie goes to the ally. If nobody else was found the hero is picked even at full health,
        // provided that the rules allow the owner.
        bool isHeroWorse = !chosen || HealthShare(hero) < lowest;
        return isHeroWorse && TeamTargetingUtils::ShouldTargetOwner(cone->TargetingRules) ? hero : chosen;
    }

    bool CanBeHealed(Entity target, Entity hero, const TargetingRulesData& rules) const {
        auto& hp = Entities().Get<HpData>(target);
        // Missing health is not asked for, so somebody unhurt can be chosen as well.
        return hp.MaxHp >= 1 && HpDataUtils::IsAlive(hp) &&
               TeamTargetingUtils::ShouldTarget(rules, TeamUtils::GetTeam(Entities(), hero),
                                                TeamUtils::GetTeam(Entities(), target));
    }

    float HealthShare(Entity entity) const { return HpDataUtils::GetShare(Entities().Get<HpData>(entity)); }
};
REGISTER_SYSTEM(HealingGrenadeSystem);

} // namespace Quarvel::Gameplay::Core::Logic
