// A world with real physics in which heroes stand and use their weapons. They hang in the air and face +z.
#pragma once

#include <gtest/gtest.h>

#include "engine/ecs/world.h"
#include "engine/physics/physics_systems.h"
#include "simulation/abilities/ability_data.h"
#include "simulation/abilities/actions_block.h"
#include "simulation/combat/aim_target.h"
#include "simulation/combat/body_state.h"
#include "simulation/combat/health.h"
#include "simulation/combat/melee_weapon_data.h"
#include "simulation/combat/target_selection.h"
#include "simulation/combat/weapon_data.h"
#include "simulation/framework/ownership.h"
#include "simulation/physics/velocity_change.h"
#include "simulation/setup/level_data.h"

namespace Quarvel::Gameplay::Core::Logic {

// Runs physics together with the targeting, aiming, weapon and health systems, so that a test can
// place heroes and walls, arm the heroes and watch what their weapons do. A weapon is an entity of
// its own that points to its hero through OwnerCharacterImmutableData. Each step updates the world
// and then counts the cooldowns down by the same time. Shots pile up in the weapon's output buffer
// until TakeShots empties it, and CountShots relies on this to tell the steps apart.
class WeaponWorld : public Engine::World {
public:
    static constexpr float StepTime = 0.02f;
    static constexpr float HeroRadius = 0.4f;
    EntityManager& All = Entities;

    WeaponWorld()
        : World("test", {Engine::Physics::Order,
                         {"Quarvel.Gameplay.Core.Logic",
                          {{"FixedStepGroup",
                            {"PhysicsGroup", "AimTargetSelectionSystem", "TargetSelectionSystem",
                             "WeaponModifierSystem", "WeaponAimSystem", "WeaponAbilitySystem",
                             "MeleeWeaponAbilitySystem", "HpSystem"}}}}}) {
        // Made before the first step, so that the systems find the settings from the start.
        All.Create(EnvironmentData{}, EliminationSettings{});
        Step(); // targets are selected from the second step on
    }

    void Step(int count = 1) {
        for (int i = 0; i < count; i++) {
            Update(StepTime);
            TickCooldowns();
        }
    }
    // Rounds to the nearest step, because a float quotient can fall just below a whole number: 0.3
    // seconds give 15 steps, and 0.009 seconds give none.
    void StepSeconds(float seconds) { Step(static_cast<int>(std::lround(seconds / StepTime))); }

    Entity AddHero(Team team, glm::vec3 position, int hp = 1000) {
        // The segment of 0.8 with a cap of 0.4 at either end makes the hero 1.6 tall, with the
        // position at the middle, not at the feet.
        PhysicsCollider capsule(CapsuleShape{{0, -0.4f, 0}, {0, 0.4f, 0}, HeroRadius});
        // The gravity factor of 0 keeps the hero at its height, since there is no floor under it.
        Entity hero =
            All.Create(LocalTransform{position}, LocalToWorld{}, capsule, PhysicsVelocity{},
                       PhysicsMass::Of(capsule, 80), PhysicsGravityFactor{0}, SceneTag{}, TeamData{team},
                       HpData{.Hp = hp, .MaxHp = hp}, HeroImmutableData{}, HeroDynamicDamageData{Damage(10)},
                       AimTargetData{}, WeaponTargetTag{}, EnabledStateTag{}, BodyStateData{},
                       ActionsBlockData{}, Buffer<VelocityChangeData>{});
        HpDataUtils::Init(All, hero);
        return hero;
    }
    Entity AddWall(glm::vec3 position, glm::vec3 size) {
        // Unlike a hero, a wall gets neither velocity nor mass; it is there to stand in the way.
        return All.Create(LocalTransform{position}, LocalToWorld{}, PhysicsCollider(BoxShape{.Size = size}));
    }

    /// A bullet weapon that fires at once and all the time, unless the settings say otherwise.
    Entity AddWeapon(Entity hero, WeaponImmutableData settings = {}) {
        // Zero counts as "not set" for both fields, so a weapon with a multiplier of 0 can't be
        // made through this method.
        if (settings.DamageMultiplier == 0) settings.DamageMultiplier = 1;
        if (settings.FireRoundCount == 0) settings.FireRoundCount = 1;
        Entity weapon = AddAnyWeapon(hero, settings);
        // Starts with a full round, so the count must have its default by now: settings left empty
        // give 1 bullet, a FireRoundCount of 3 gives 3.
        All.Add(weapon, WeaponDynamicData{.RemainBulletsInFireRound = settings.FireRoundCount});
        // TakeShots reads this buffer, so it works for weapons made here and not for those of
        // AddMeleeWeapon.
        All.Add(weapon, Buffer<BulletsBufferOutput>());
        All.Add<SyncBulletShotsTag>(weapon);
        return weapon;
    }
    Entity AddMeleeWeapon(Entity hero, WeaponImmutableData settings = {}) {
        // Replaces whatever the caller gave, where AddWeapon keeps any value but zero.
        settings.DamageMultiplier = 1;
        Entity weapon = AddAnyWeapon(hero, settings);
        All.Add(weapon, MeleeWeaponDynamicData{});
        All.Add(weapon, Buffer<MeleeStateData>());
        All.Add(weapon, Buffer<MeleeHitBufferOutput>());
        return weapon;
    }

    AimConeData& Cone(Entity weapon) { return All.Get<AimConeData>(weapon); }
    AimLogicData& Aim(Entity weapon) { return All.Get<AimLogicData>(weapon); }
    int& Hp(Entity entity) { return All.Get<HpData>(entity).Hp; }
    LocalTransform& Place(Entity entity) { return All.Get<LocalTransform>(entity); }
    // A copy, unlike the references above, so writing to it changes nothing in the world.
    glm::vec3 Velocity(Entity entity) { return All.Get<PhysicsVelocity>(entity).Linear; }

    /// The shots since the last call.
    std::vector<ShotParams> TakeShots(Entity weapon) {
        std::vector<ShotParams> shots;
        // The exchange leaves an empty buffer on the weapon, and the old one lives until the loop
        // ends.
        for (const auto& output : std::exchange(All.Get<Buffer<BulletsBufferOutput>>(weapon), {}))
            shots.push_back(output.Shot);
        return shots;
    }
    /// Runs for some steps and gives the number of shots in each.
    std::vector<int> CountShots(Entity weapon, int steps) {
        std::vector<int> counts;
        for (int i = 0; i < steps; i++) {
            Step();
            // Draining after every step keeps the counts apart. Shots left from before the call
            // land in the first count, so take them beforehand if they don't belong there.
            counts.push_back(static_cast<int>(TakeShots(weapon).size()));
        }
        return counts;
    }

private:
    Entity AddAnyWeapon(Entity hero, const WeaponImmutableData& settings) {
        // By default the weapon looks for enemies of the hero's team in a cone and sorts them by
        // distance; a test can alter the cone through Cone.
        return All.Create(
            settings, OwnerCharacterImmutableData{hero}, AbilityImmutableData{},
            AbilityUsageRestrictionData{}, AbilityCooldownData{}, ActiveAbilityData{}, EnabledStateTag{},
            WeaponModifiersData{}, AimLogicData{}, Buffer<TargetWithDistance>(),
            AimConeData{.AimParameters = {.Height = 20, .HorizontalAngle = 45, .VerticalAngle = 45},
                        .TargetingRules = {EEntityRelations::TeamEnemy},
                        .TargetsSortingMethod = SortingMethod::SortByDistance});
    }

    void TickCooldowns() {
        for (auto [entity, cooldown] : All.Each<AbilityCooldownData>()) {
            // Subtracts before it checks, so a cooldown ends in the step that uses it up: 0.05
            // goes to 0.03, 0.01 and below zero, and is inactive after the third step. The weapon
            // systems see that in the next update.
            if (cooldown.RemainTime > 0) cooldown.RemainTime -= StepTime;
            if (cooldown.RemainTime <= 0) cooldown.IsActive = false;
        }
    }
};

} // namespace Quarvel::Gameplay::Core::Logic
