// What a modifier of the match brings to the packaged arena.
#include <gmock/gmock.h>

#include "engine/physics/body.h"
#include "simulation/combat/invincibility.h"
#include "simulation/hazards/laser_data.h"
#include "simulation/modes/capsule_data.h"
#include "simulation/shared/ability_data.h"
#include "simulation/shared/wind_data.h"
#include "tests/simulation/fixtures/arena_match.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::IsEmpty;

namespace {

// A match that has already run for four seconds when a test gets it, so times in the tests count
// from there. The log is emptied at that point, and the destructor expects it to be still empty: a
// test also fails when something is logged during it.
struct ModifiedArena : ArenaMatch {
    explicit ModifiedArena(MatchModifierType modifier)
        : ArenaMatch({Packaged::Shrike, Packaged::Lynx}, false, modifier) {
        StepSeconds(4);
        Log.Take();
    }
    ~ModifiedArena() override { EXPECT_THAT(Log.Take(), IsEmpty()); }

    /// Outside of his base, where he can be hurt.
    void Place(Entity hero, const glm::vec3& position) {
        // Protection is taken off at once instead of waiting for it to run out, so he can be hurt
        // from the next step on.
        QuarTransformAspect(All, hero).SetWorldPosition(position);
        All.Remove<InvincibilityData>(hero);
    }
};

} // namespace

TEST(ArenaModifiers, NothingOfThemIsThereWithoutOne) {
    ModifiedArena arena(MatchModifierType::None);
    // Disabled entities are included, or something that merely sleeps until its time would be
    // missed.
    EXPECT_TRUE((arena.All.Each<With<CapsuleContainerData>, IncludeDisabled>().IsEmpty()));
    EXPECT_TRUE((arena.All.Each<With<LaserData>, IncludeDisabled>().IsEmpty()));
    EXPECT_TRUE((arena.All.Each<With<WindModifierStaticData>, IncludeDisabled>().IsEmpty()));
}

TEST(ArenaModifiers, WindBlowsLooseThingsAway) {
    ModifiedArena arena(MatchModifierType::Winds);
    Entity wind = arena.All.SingletonEntity<WindModifierDynamicData>();
    ASSERT_TRUE(arena.All.Has<NetworkData>(wind)) << "players are told of it";
    // Counts the synchronized bodies that move faster than 2, so slight settling isn't taken for
    // wind.
    auto countMoving = [&] {
        int moving = 0;
        for (auto [body, velocity] : arena.All.Each<const PhysicsVelocity, With<SyncPositionTag>>())
            moving += glm::length(velocity.Linear) > 2;
        return moving;
    };
    // With the fixture's four seconds, the match is 14 seconds old at the first count and 19 at
    // the second; the wind has to rise in between.
    arena.StepSeconds(10);
    EXPECT_EQ(countMoving(), 0);
    arena.StepSeconds(5);
    EXPECT_GT(countMoving(), 2);
}

TEST(ArenaModifiers, WindLetsTheKnockedOutLie) {
    ModifiedArena arena(MatchModifierType::Winds);
    arena.StepSeconds(9);
    Entity hero = arena.Heroes()[0];
    arena.Place(hero, {-18, 1, -7});
    HpDataUtils::AddDamage(arena.All, hero, arena.Heroes()[1], {}, Damage(5000), ImpactSource::Projectile);
    arena.StepSeconds(1.5f);
    // His place is taken 1.5 seconds after the blow, when the fall itself is over; only a later
    // shift counts against the wind.
    const glm::vec3 fallen = arena.Position(hero);
    arena.StepSeconds(3);
    // Without a wave at this moment, lying still would prove nothing.
    EXPECT_TRUE(arena.All.Get<WindModifierDynamicData>(arena.All.SingletonEntity<WindModifierDynamicData>())
                    .IsInWave);
    EXPECT_LT(glm::distance(arena.Position(hero), fallen), 0.5f);
}

TEST(ArenaModifiers, TheLaserHuntsHeroes) {
    ModifiedArena arena(MatchModifierType::Laser);
    // The laser is disabled at first, so the search for it has to include disabled entities.
    Entity hero = arena.Heroes()[0], laser = arena.All.SingletonEntity<LaserData, IncludeDisabled>();
    arena.Place(hero, {-18, 1, -7});
    arena.StepSeconds(10);
    EXPECT_TRUE(arena.All.IsDisabled(laser));
    arena.StepSeconds(10);
    EXPECT_FALSE(arena.All.IsDisabled(laser));
    const auto& hp = arena.All.Get<HpData>(hero);
    EXPECT_LT(hp.Hp, hp.MaxHp - 150);
}

TEST(ArenaModifiers, MedKitsHealTheWounded) {
    ModifiedArena arena(MatchModifierType::MedKits);
    // The list is taken before the loop, which steps the match while it goes through the kits.
    std::vector<Entity> kits = arena.All.Each<With<MedKitData>>().ToList();
    EXPECT_EQ(kits.size(), 4u);
    auto& hp = arena.All.Get<HpData>(arena.Heroes()[0]);
    for (Entity kit : kits) {
        arena.Place(arena.Heroes()[0], arena.Position(kit) + glm::vec3(0, 1, 0));
        hp.Hp = hp.MaxHp / 2;
        arena.Step(5);
        // He starts at half and has to reach nine tenths, less 1 for rounding. With a maximum of
        // 1000 he would go from 500 to at least 899 but stay below 1000.
        EXPECT_GE(hp.Hp, hp.MaxHp * 9 / 10 - 1);
        EXPECT_LT(hp.Hp, hp.MaxHp) << "one of them isn't enough";
    }
}

TEST(ArenaModifiers, AChargeFillsAnUltimate) {
    ModifiedArena arena(MatchModifierType::UltimateCharges);
    Entity charge = arena.All.SingletonEntity<UltimateChargeData>();
    ASSERT_TRUE(charge);
    auto& ultimate =
        arena.All.Get<UltimateAbilityDynamicData>(arena.AbilityOf(arena.Heroes()[0], Packaged::Hailstorm));
    // A charge below half beforehand shows that the full one comes from what he picks up.
    EXPECT_LT(ultimate.ChargeProgress, 0.5f);
    arena.Place(arena.Heroes()[0], arena.Position(charge) + glm::vec3(0, 1, 0));
    arena.Step(5);
    EXPECT_EQ(ultimate.ChargeProgress, 1);
}
