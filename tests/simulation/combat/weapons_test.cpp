/*
 * Runs weapons in a small simulated world and checks when they fire, what they hit and what a hit
 * does to the target. The fixture's tests give the hero a weapon with a few settings, move the
 * world on in steps of 0.02 s and then read shots, health or components. Many expectations build
 * on what earlier steps left behind, so the order of calls within a test matters. The last test
 * needs no world: it feeds seconds straight into the functions that fade weapon modifiers in and
 * out.
 */
#include <numeric>

#include <gmock/gmock.h>

#include "simulation/combat/affection.h"
#include "simulation/combat/weapon_modifiers.h"
#include "simulation/hazards/explosive_data.h"
#include "simulation/physics/impact_reaction.h"
#include "simulation/shared/ragdoll_data.h"
#include "tests/simulation/fixtures/weapon_world.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;
using testing::SizeIs;

namespace {

// GoogleTest builds a new fixture for each test, so no test sees another's weapons or damage.
// World has to stay the first member, because the initializers of the three after it already use
// it. The enemy stands 5 units down the z axis, which is straight ahead for a hero who hasn't been
// turned.
struct Weapons : testing::Test {
    WeaponWorld World;
    EntityManager& All = World.All;
    Entity Hero = World.AddHero(Team::Team1, {0, 0, 0});
    Entity Enemy = World.AddHero(Team::Team2, {0, 0, 5});

    /// In which steps the weapon fires, counted from its first shot.
    std::vector<int> ShotTimes(const WeaponImmutableData& settings, int steps) {
        // Nothing here takes the weapon away again, so a test that calls this repeatedly gives the
        // same hero one weapon more each time.
        Entity weapon = World.AddWeapon(Hero, settings);
        std::vector<int> times;
        std::vector<int> counts = World.CountShots(weapon, steps);
        // A step with several shots is entered once per shot: counts of {3, 0, 1} become the times
        // {0, 0, 0, 2}.
        for (int i = 0; i < steps; i++)
            times.insert(times.end(), counts[i], i);
        // The first time is copied before the loop, since the loop changes times[0] itself;
        // reading it afresh would subtract 0 from all later entries. A weapon that never fired
        // leaves the list empty, hence the check.
        for (int first = times.empty() ? 0 : times[0]; int& time : times)
            time -= first;
        return times;
    }
};

int Sum(const std::vector<int>& counts) {
    return std::accumulate(counts.begin(), counts.end(), 0);
}

} // namespace

// Fractions of a step carry over from shot to shot: at 12.2 steps apart, the shots fall due at
// 12.2, 24.4 and 36.6 and show in steps 13, 25 and 37, not in multiples of 13. The pause counts
// from the last shot of a round: 0.99 s is 49.5 steps, so after a shot in step 25 the next one
// comes in step 75.
TEST_F(Weapons, FireInRounds) {
    struct {
        WeaponImmutableData Settings;
        std::vector<int> Expected;
    } cases[] = {
        // All at once, then nearly a second's pause.
        {{.FireRoundCount = 3, .FireRoundInterval = 0.99f}, {0, 0, 0, 50, 50, 50}},
        // A shot every 12.2 steps.
        {{.FireRate = 4.1f, .FireRoundCount = 3}, {0, 13, 25, 37, 49, 61, 74, 86}},
        {{.FireRate = 4.1f, .FireRoundCount = 3, .FireRoundInterval = 0.99f}, {0, 13, 25, 75, 87}},
        // Nothing refills this one.
        {{.FireRoundCount = 2}, {0, 0}},
    };
    // 95 steps end just before the first case would fire its third round, in step 100.
    for (const auto& [settings, expected] : cases)
        EXPECT_EQ(ShotTimes(settings, 95), expected);
}

// In steps, AimTime is 50 and AimStayTime is 10. Fifty steps therefore pass without a shot, and
// the next two bring exactly one.
TEST_F(Weapons, TakeTheirTimeToAim) {
    Entity weapon = World.AddWeapon(Hero, {.FireRate = 1000, .AimTime = 1, .AimStayTime = 0.2f});
    EXPECT_EQ(Sum(World.CountShots(weapon, 50)), 0);
    EXPECT_EQ(Sum(World.CountShots(weapon, 2)), 1);

    // Who comes back soon is shot at once.
    World.Place(Enemy).Position.z = -5;
    // 8 steps out of sight are fewer than the 10 for which the aim stays, so the shot comes in the
    // very step of the return. The 15 steps further down are more than that, and the full 50 steps
    // of aiming are due again.
    EXPECT_EQ(Sum(World.CountShots(weapon, 8)), 0);
    World.Place(Enemy).Position.z = 5;
    EXPECT_EQ(World.CountShots(weapon, 1), std::vector{1});
    World.Place(Enemy).Position.z = -5;
    World.Step(15);
    World.Place(Enemy).Position.z = 5;
    EXPECT_EQ(Sum(World.CountShots(weapon, 50)), 0);
    EXPECT_EQ(Sum(World.CountShots(weapon, 2)), 1);
}

// The ally at z = 2 stands right in the line of fire, yet the shot passes and ends on the near
// side of the enemy, one hero radius before z = 5.
TEST_F(Weapons, HitTheFirstWhoIsNoAlly) {
    Entity weapon = World.AddWeapon(Hero, {.FireRate = 1000});
    World.AddHero(Team::Team1, {0, 0, 2});
    World.Step(2);
    EXPECT_EQ(World.Hp(Enemy), 990);
    auto shots = World.TakeShots(weapon);
    ASSERT_THAT(shots, SizeIs(1));
    EXPECT_TRUE(shots[0].IsCharacterHit);
    EXPECT_NEAR(shots[0].To.z, 5 - WeaponWorld::HeroRadius, 1e-3);

    // The sight is free, but not the line of fire.
    All.Get<AimConeData>(weapon).RaycastCollisionFilter.CollidesWith = 1;
    // The filters are bit masks. The enemy's 3 shares bit 1 with what the aiming ray looks for,
    // while the wall's 2 doesn't, so the weapon still sees the enemy through the wall and fires.
    // The shot itself stops at the wall's near face: 3 less half of 0.2 is 2.9.
    All.Get<PhysicsCollider>(Enemy).Filter.BelongsTo = 3;
    All.Get<PhysicsCollider>(World.AddWall({0, 0, 3}, {3, 3, 0.2f})).Filter.BelongsTo = 2;
    World.Step(2);
    EXPECT_EQ(World.Hp(Enemy), 990);
    shots = World.TakeShots(weapon);
    EXPECT_FALSE(shots.back().IsCharacterHit);
    EXPECT_NEAR(shots.back().To.z, 2.9f, 1e-3);
}

TEST_F(Weapons, DealWholeNumbersAndKeepTheRest) {
    // 25 a second are half a point a step.
    Entity laser = World.AddWeapon(Hero, {.DamageMultiplier = 2.5f, .CalculateDamageAsDPS = true});
    All.Remove<SyncBulletShotsTag>(laser);
    All.Add<WeaponNeverMissTag>(laser);
    // A new weapon does no damage in its first step. Were it to do so, the list below would
    // already start with 999.
    World.Step();
    std::vector<int> health;
    for (int i = 0; i < 4; i++) {
        World.Step();
        health.push_back(World.Hp(Enemy));
    }
    // The damage adds up to 0.5, 1, 1.5 and 2, and health drops only when a whole point is full.
    // The second that follows takes 50 halves, which is 25 points, from 998 down to 973.
    EXPECT_THAT(health, ElementsAre(1000, 999, 999, 998));
    World.StepSeconds(1);
    EXPECT_EQ(World.Hp(Enemy), 973);
    // Without SyncBulletShotsTag the weapon does its damage but leaves no shots to collect.
    EXPECT_THAT(World.TakeShots(laser), SizeIs(0));
}

// Residual fire lasts 0.5 s, so about 25 steps with a shot in each, and the limit of 1 allows for
// a step at either end. It needs a kill with damage to spare, and it stops once the hero has
// turned or moved too far from where the enemy fell.
TEST_F(Weapons, GoOnFiringWhereSomebodyFell) {
    Entity weapon = World.AddWeapon(
        Hero,
        {.FireRate = 1000, .AimStayTime = 0.1f, .ResidualFiringTime = 0.5f, .ResidualFireMaxAngle = 20});
    // Each call undoes what an earlier one changed: it gives the enemy health and its place back
    // and turns the hero to the front. The hero's position isn't reset, so the case that moves him
    // has to come last.
    auto shotsAfterKill = [&](int hp, auto meanwhile) {
        World.Hp(Enemy) = hp;
        World.Place(Enemy).Position = {0, 0, 5};
        World.Place(Hero).Rotation = Math::Identity;
        World.Step(2);
        EXPECT_EQ(World.Hp(Enemy), 0);
        // Drops the shots up to the kill; only those after it are of interest.
        World.TakeShots(weapon);
        meanwhile();
        int shots = Sum(World.CountShots(weapon, 50));
        World.Step(50);
        return shots;
    };
    EXPECT_NEAR(shotsAfterKill(9, [] {}), 25, 1);
    EXPECT_EQ(shotsAfterKill(10, [] {}), 0) << "a hit that is just enough doesn't count";
    // 21 degrees is just past ResidualFireMaxAngle, which is 20.
    EXPECT_EQ(shotsAfterKill(9, [&] { World.Place(Hero).Rotation = Math::FromEuler({0, 21, 0}); }), 0);
    // The enemy at distance 5 is still within this height and can be killed. Once the hero steps
    // back to z = -1, the place is 6 away and out of reach.
    World.Cone(weapon).AimParameters.Height = 5.5f;
    EXPECT_EQ(shotsAfterKill(9, [&] { World.Place(Hero).Position.z = -1; }), 0);
}

TEST_F(Weapons, FireAWholeRoundAtWhomItsFirstShotKills) {
    // Lifts the aim point off the hero's forward axis, so that a shot at the target and one fired
    // straight ahead end in different places.
    All.Get<AimTargetData>(Enemy).Offset.y = 0.3f;
    World.Hp(Enemy) = 9;
    Entity weapon = World.AddWeapon(
        Hero, {.FireRoundCount = 3, .FireRoundInterval = 0.9f, .ResidualFiringTime = 0.5f});
    World.Step(2);
    std::vector<ShotParams> shots = World.TakeShots(weapon);
    // The first shot's 10 points already kill an enemy with 9, but the other two of the round
    // still follow, to the same end point. The next round is 45 steps away and can't mix in.
    ASSERT_THAT(shots, SizeIs(3));
    for (const ShotParams& shot : shots)
        EXPECT_EQ(shot.To, shots[0].To);
}

TEST_F(Weapons, ScatterAsAuthored) {
    // The enemy is out of the pattern's reach of 2, so the shots end on the pattern's own cap and
    // their end points can be compared with it.
    World.Place(Enemy).Position = {0, 0, 9};
    Entity weapon = World.AddWeapon(Hero, {.FireRoundCount = 8, .FireRoundInterval = 0.9f});
    ScatterPatternData pattern{.BulletsInRadius = {4, 2},
                               .ConeParameters = {.Height = 2, .HorizontalAngle = 30, .VerticalAngle = 30},
                               .ShootsTotal = 6};
    All.Add(weapon, pattern);
    World.Step(2);
    std::vector<ShotParams> shots = World.TakeShots(weapon);
    ASSERT_THAT(shots, SizeIs(8));
    // The outer ring has a radius of 2 * sin(30°) = 1 and the inner one half of that. The order is
    // the centre, four shots on the outer ring from the top, two on the inner one, and then the
    // centre again, because the pattern repeats after seven while the round has eight shots.
    glm::vec2 expected[] = {{0, 0}, {0, 1}, {1, 0}, {0, -1}, {-1, 0}, {0, 0.5f}, {0, -0.5f}, {0, 0}};
    for (std::size_t i = 0; i < 8; i++) {
        EXPECT_NEAR(glm::distance(glm::vec2(shots[i].To), expected[i]), 0, 1e-3) << i;
        EXPECT_NEAR(glm::length(shots[i].To), 2, 1e-3);
    }

    // Chance comes on top, around where the pattern would go.
    All.Add(weapon, ScatterConeData{{.Height = 3, .HorizontalAngle = 5, .VerticalAngle = 5}});
    // The pause of 0.9 s is 45 steps, so a second holds exactly one more round of eight.
    World.StepSeconds(1);
    shots = World.TakeShots(weapon);
    ASSERT_THAT(shots, SizeIs(8));
    for (std::size_t i = 0; i < 8; i++) {
        EXPECT_NEAR(glm::length(shots[i].To), 3, 1e-3);
        float limit = 3 * std::sin(glm::radians(5.0f)) + 1e-3f;
        // Each pattern point is completed to a vector of length 2 and stretched by 1.5 to the
        // scatter cone's height of 3.
        glm::vec3 middle = glm::vec3(expected[i], std::sqrt(4 - glm::dot(expected[i], expected[i]))) * 1.5f;
        // The straight line between two points on the cap is a little longer than the sine gives:
        // 6 * sin(2.5°) = 0.2617 against 3 * sin(5°) = 0.2615. The factor 1.01 makes room for
        // that.
        EXPECT_LT(glm::distance(shots[i].To, middle), 1.01f * limit) << i;
    }
    // Both shots go to the pattern's centre, so only chance can set them apart.
    EXPECT_GT(glm::distance(shots[0].To, shots[7].To), 1e-5f);

    All.Add<WeaponNeverMissTag>(weapon);
    World.StepSeconds(1);
    for (const ShotParams& shot : World.TakeShots(weapon))
        EXPECT_TRUE(shot.IsCharacterHit);
}

TEST_F(Weapons, PushWhatTheyHit) {
    // At one shot in ten seconds, the two steps below hold a single push.
    World.AddWeapon(Hero, {.FireRate = 0.1f, .PushForce = 160});
    All.Add(Enemy, Buffer<ImpactReactionMaterialData>{{ImpactSource::Projectile, 1, 0.5f, 1}});
    World.Step(2);
    EXPECT_NEAR(glm::distance(World.Velocity(Enemy), glm::vec3(0, 0, 1)), 0, 1e-3);
    // Who stands for others hands on the whole of it.
    auto& changes = All.Get<Buffer<VelocityChangeData>>(Enemy);
    ASSERT_THAT(changes, SizeIs(1));
    EXPECT_EQ(changes[0].ChangeType, VelocityChangeType::AddLinearImpulse);
    EXPECT_EQ(changes[0].ImpactSource, ImpactSource::Projectile);
    EXPECT_NEAR(changes[0].Linear.z, 160, 1e-3);
}

TEST_F(Weapons, ClaimOnlyBarrelsThatNobodyHasMoved) {
    World.AddWeapon(Hero, {.FireRate = 1000, .PushForce = 1});
    Entity thrower = All.Create();
    struct {
        bool IsBarrel;
        Entity Before, After;
    } cases[] = {{false, {}, {}}, {false, thrower, thrower}, {true, thrower, thrower}, {true, {}, Hero}};
    // The barrel component is never taken off again, so the cases without it have to come first.
    // AffectionData is written anew each time, which clears what the case before left in it.
    for (auto [isBarrel, before, after] : cases) {
        if (isBarrel) All.Add<ExplosionBarrelImmutableData>(Enemy);
        All.Add(Enemy, AffectionData{.Affector = before, .AffectionFinishTime = 5});
        World.Step(3);
        EXPECT_EQ(All.Get<AffectionData>(Enemy).Affector, after) << isBarrel;
    }
}

// AimTime is 5 steps here, while AimStayTime is 10 s, far longer than the test. An aim that gets
// lost can therefore only be due to the hero's rest, not to a stay that ran out.
TEST_F(Weapons, RestWhileTheirHeroDoes) {
    Entity weapon = World.AddWeapon(Hero, {.FireRate = 1000, .AimTime = 0.1f, .AimStayTime = 10});
    auto& state = All.Get<WeaponDynamicData>(weapon);
    EXPECT_GT(Sum(World.CountShots(weapon, 10)), 0);
    All.Get<BodyStateData>(Hero).CurrentState = EBodyState::StandingUp;
    EXPECT_EQ(Sum(World.CountShots(weapon, 25)), 0);
    // However short it was, the weapon has to aim anew.
    All.Get<BodyStateData>(Hero).CurrentState = EBodyState::Default;
    World.Step(10);
    All.Get<BodyStateData>(Hero).CurrentState = EBodyState::StandingUp;
    World.Step();
    World.TakeShots(weapon);
    All.Get<BodyStateData>(Hero).CurrentState = EBodyState::Default;
    EXPECT_EQ(Sum(World.CountShots(weapon, 5)), 0);
    EXPECT_GT(Sum(World.CountShots(weapon, 3)), 0);

    All.SetEnabled<EnabledStateTag>(Hero, false);
    // Being switched off differs from standing up: the timer must stand still rather than begin
    // again. It is copied because state refers to the live component.
    float timer = state.AimTimer;
    EXPECT_EQ(Sum(World.CountShots(weapon, 10)), 0);
    EXPECT_EQ(state.AimTimer, timer);
}

// At full strength the rate is 10 * 5 = 50 a second, which is one shot in each step, and a hit
// does 10 * 3 = 30 points. The large health keeps the enemy alive through all of it.
TEST_F(Weapons, GetBetterWhileTheyFire) {
    All.Get<HpData>(Enemy).MaxHp = World.Hp(Enemy) = 100000;
    Entity weapon = World.AddWeapon(Hero, {.FireRate = 10});
    auto& ability = All.Get<AbilityImmutableData>(weapon);
    ability.AbilityExecutionParams.LogExecuteWhenModifiersAtMax = true;
    auto& modifiers = All.Get<WeaponModifiersData>(weapon);
    modifiers.Modifiers.FireRate = 5;
    modifiers.Modifiers.DamageFraction = 3;
    EXPECT_LT(Sum(World.CountShots(weapon, 10)), 4);
    // The hero gets the buffer only once the modifiers are full, and then there is one entry, not
    // one for each shot.
    EXPECT_FALSE(All.Has<Buffer<AbilityExecutionData>>(Hero));
    World.StepSeconds(1);
    World.TakeShots(weapon);
    int before = World.Hp(Enemy);
    EXPECT_EQ(World.CountShots(weapon, 10), std::vector(10, 1));
    EXPECT_EQ(World.Hp(Enemy), before - 10 * 30);
    auto& executions = All.Get<Buffer<AbilityExecutionData>>(Hero);
    ASSERT_THAT(executions, SizeIs(1));
    EXPECT_EQ(executions[0].AbilityEntity, weapon);

    World.Place(Enemy).Position.z = -5;
    World.StepSeconds(0.5f);
    EXPECT_NEAR(WeaponModifierUtils::GetApplyPercent(modifiers), 0.5f, 0.05f);
}

TEST(WeaponModifiers, FadeFromWhereTheyAre) {
    using namespace WeaponModifierUtils;
    WeaponModifiersData modifiers{.ModifierEnableTime = 1, .ModifierDisableTime = 2};
    // The first update reports the new state while no time passes; the second lets the seconds run
    // in that state.
    auto after = [&](bool isFiring, float seconds) {
        UpdateModifiers(modifiers, isFiring, 0);
        UpdateModifiers(modifiers, isFiring, seconds);
        return GetApplyPercent(modifiers);
    };
    EXPECT_EQ(after(false, 1), 0);
    EXPECT_FLOAT_EQ(after(true, 0.5f), 0.5f);
    EXPECT_FLOAT_EQ(after(false, 0), 0.5f);
    // Fading in gains 1 a second and fading out loses 0.5, so half a second takes 0.5 down to
    // 0.25. From there, 0.75 s of firing fill it up again.
    EXPECT_FLOAT_EQ(after(false, 0.5f), 0.25f);
    EXPECT_FLOAT_EQ(after(true, 0), 0.25f);
    EXPECT_FLOAT_EQ(after(true, 0.75f), 1);
    EXPECT_FLOAT_EQ(after(true, 5), 1);
    EXPECT_FLOAT_EQ(after(false, 1), 0.5f);
    EXPECT_FLOAT_EQ(after(false, 1), 0);

    modifiers.Modifiers.FireRate = 2;
    modifiers.Modifiers.AimSectorHorizontalAngle = 3;
    after(true, 0.5f);
    // A modifier counts by its share: at 0.5, a factor of 2 becomes 1.5 and makes 15 of 10, and a
    // factor of 3 becomes 2 and makes 20 of 10.
    EXPECT_FLOAT_EQ(GetFireRate(10, modifiers), 15);
    EXPECT_FLOAT_EQ(GetAimData({.HorizontalAngle = 10}, modifiers, {}).HorizontalAngle, 20);

    // A fade without time is over at once.
    modifiers = {.ModifierEnableTime = 0, .ModifierDisableTime = 0};
    // No seconds out of a fade of no seconds would be 0 / 0; the share has to come out as a plain
    // 1 or 0 instead.
    EXPECT_EQ(after(true, 0), 1);
    EXPECT_EQ(after(false, 0), 0);
    EXPECT_EQ(after(true, 0.1f), 1);
}
