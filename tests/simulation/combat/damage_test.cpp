/*
 * Checks how hits and healing are queued on a victim, what they add up to, and in whose name
 * thrown bodies hit. A hit goes into a queue linked to the victim's health, or to that of an
 * entity it depends on; team and invincibility are settled there. The total is worked out later
 * from the queue, and this is where tags on the victim and its level count. A change between the
 * two calls therefore affects some rules and not others, and the tests rely on that order.
 */
#include <gtest/gtest.h>

#include "simulation/combat/affection.h"
#include "simulation/combat/invincibility.h"
#include "simulation/physics/impact_reaction.h"
#include "simulation/shared/ability_data.h"
#include "tests/log_lines.h"
#include "tests/simulation/fixtures/small_match.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;

namespace {

struct DamageTest : testing::Test {
    SmallMatch Match;
    EntityManager& All = Match.All;

    std::size_t Hits(Entity entity) { return HpDataUtils::GetDamageBuffer(All, Match.Hp(entity)).size(); }
    // More than a query: counting also charges the attacker's ultimate, rewrites hits that grow
    // with the level and keeps a remainder in the health data. Calling it twice has these effects
    // twice.
    std::int64_t Total(Entity entity) { return HpDataUtils::GetTotalDamage(All, Match.Hp(entity), entity); }
};

} // namespace

TEST(Damage, GrowsByWhatItPassesThrough) {
    Damage damage(40, 52, false);
    damage.AddDamage(0.4f);
    // The factor applies to base and value but not to what was added: 52 * 1.5 + 0.4 = 78.4, and
    // 40 * 1.5 = 60. The original stays as it was.
    Damage raised = damage * 1.5f;
    EXPECT_EQ(raised.Value(), 78);
    EXPECT_EQ(raised.Base(), 60);
    EXPECT_FLOAT_EQ(raised.PreciseValue(), 78.4f);
    EXPECT_EQ(damage.Value(), 52);
    raised.SetBaseMultiplier(2);
    EXPECT_EQ(raised.Base(), 120);
    // Halves are rounded to the even number: 2.5 to 2, but 3.5 to 4.
    EXPECT_EQ((Damage(5) * 0.5f).Value(), 2);
    EXPECT_EQ((Damage(7) * 0.5f).Value(), 4);
}

TEST_F(DamageTest, ReachesWhoItMay) {
    Entity attacker = Match.AddPlayerWithHero(Team::Team1);
    Entity ally = Match.AddPlayerWithHero(Team::Team1);
    Entity enemy = Match.AddPlayerWithHero(Team::Team2);
    Entity crate = Match.AddObject();
    for (Entity victim : {ally, enemy, crate})
        Match.Hit(victim, attacker, 10);
    Match.Hit(ally, {}, 10);
    // The hit from the ally's own team isn't queued; the one counted here came from nobody.
    EXPECT_EQ(Hits(ally), 1);
    EXPECT_EQ(Hits(enemy), 1);
    EXPECT_EQ(Hits(crate), 1);

    All.Add(enemy, InvincibilityData{.NoDamage = true});
    Match.Hit(enemy, attacker, 10);
    // The hit is queued but worth nothing. The 10 from before the invincibility still count, so
    // that is decided when a hit arrives, not when the total is taken.
    EXPECT_EQ(Hits(enemy), 2);
    EXPECT_EQ(Total(enemy), 10);
    // The last argument lets the hit through the invincibility: 10 + 30 = 40.
    HpDataUtils::AddDamage(All, enemy, attacker, {}, Damage(30), ImpactSource::None, true);
    EXPECT_EQ(Total(enemy), 40);
    // This tag is looked at when the total is taken, so it cancels even hits that are already
    // queued.
    All.Add<NoPhysicalHeroTag>(enemy);
    EXPECT_EQ(Total(enemy), 0);
}

TEST_F(DamageTest, GoesOnToWhomTheVictimDependsOn) {
    Entity hero = Match.AddPlayerWithHero(Team::Team1);
    Entity part = Match.AddObject();
    auto hurtAndHeal = [&](HpDependencyType type, Entity dependent) {
        Match.Hp(part).DependentEntity = {type, dependent};
        Match.Hit(part, {}, 10);
        HpDataUtils::AddHealing(All, part, {}, {}, 5);
    };
    auto healing = [&](Entity entity) { return HpDataUtils::GetTotalHealing(All, Match.Hp(entity)); };
    hurtAndHeal(HpDependencyType::RetargetCompletely, hero);
    EXPECT_EQ(Hits(hero), 1);
    EXPECT_EQ(Hits(part), 0);
    EXPECT_EQ(healing(hero), 5);
    EXPECT_EQ(healing(part), 0);
    // Without retargeting both are affected: the hero gets a second hit and the part its first.
    hurtAndHeal(HpDependencyType::None, hero);
    EXPECT_EQ(Hits(hero), 2);
    EXPECT_EQ(Hits(part), 1);
    // A part that depends on itself must be hit once and not go round in circles. If the other
    // entity has no health, the hit stays with the part, which makes three.
    hurtAndHeal(HpDependencyType::RetargetCompletely, part);
    hurtAndHeal(HpDependencyType::RetargetCompletely, Match.Scene); // has no health
    EXPECT_EQ(Hits(part), 3);
    All.Add<HealingIgnoreTag>(part);
    HpDataUtils::AddHealing(All, part, {}, {}, 5);
    // Three healings of 5 reached the part; the fourth came after the tag and is ignored.
    EXPECT_EQ(healing(part), 15);
}

TEST_F(DamageTest, CountsByWhatTheVictimIs) {
    Entity attacker = Match.AddPlayerWithHero(Team::Team1);
    All.Add(attacker, UltimateDamageAccumulationData{});
    Entity victim = Match.AddPlayerWithHero(Team::Team2);
    // Two entries fit an explosion, and the later one counts: 60 * 0.5 + 3 = 33. The added 3
    // aren't multiplied.
    All.Add(victim, Buffer<ImpactReactionMaterialData>{
                        {.ImpactSource = ImpactSource::Explosion, .DamageMultiplier = 9},
                        {.ImpactSource = ImpactSource::Melee, .DamageMultiplier = 5},
                        {.ImpactSource = ImpactSource::Explosion, .DamageMultiplier = 0.5f}});
    Damage damage(40, 60, false);
    damage.AddDamage(3);
    HpDataUtils::AddDamage(All, victim, attacker, {}, damage, ImpactSource::Explosion);
    EXPECT_EQ(Total(victim), 33);
    auto& charge = All.Get<UltimateDamageAccumulationData>(attacker).AccumulatedDamage;
    // The charge grows by the base damage after the multiplier, 40 * 0.5 = 20, and does so while
    // Total() counts. The second count below therefore brings it to 40.
    EXPECT_EQ(charge, 20);
    All.Add<BaseDamageOnlyTag>(victim);
    EXPECT_EQ(Total(victim), 20);
    EXPECT_EQ(charge, 40);

    Entity crate = Match.AddObject();
    Match.Hit(crate, attacker, 10);
    EXPECT_EQ(Total(crate), 10);
    // Damage to a mere object doesn't charge the ultimate.
    EXPECT_EQ(charge, 40);
}

TEST_F(DamageTest, DangersOfTheLevelGrowWithTheVictim) {
    Entity hero = Match.AddPlayerWithHero(Team::Team1);
    auto& data = All.Get<HeroImmutableData>(hero);
    data.Level = 3;
    data.HeroParameters.Health.BaseHealthPerLevel = 0.125f;
    Entity ball = Match.AddObject();
    All.Add<HeroControllableEntityTag>(ball);
    // The ball has no level of its own; through its owner it takes the hero's, so both victims
    // give the same numbers.
    All.Add(ball, OwnerCharacterDynamicData{hero});
    for (Entity victim : {hero, ball}) {
        HpDataUtils::AddDamage(All, victim, {}, {}, Damage(10, true), ImpactSource::None);
        // Three levels at 0.125 make 10 * 1.375.
        EXPECT_EQ(Total(victim), 13); // 13.75
        auto& hit = HpDataUtils::GetDamageBuffer(All, Match.Hp(victim))[0].Data.Damage;
        EXPECT_EQ(hit.Value(), 13);
        // The first count wrote 13 into the queued hit, so it is set to 10 again. The second gives
        // 13.75 + 0.75 = 14.5: 14 count and 0.5 is kept.
        hit = Damage(10, true);
        EXPECT_EQ(Total(victim), 14); // 0.75 is left over
        EXPECT_FLOAT_EQ(Match.Hp(victim).DamageRemainder, 0.5f);
    }
}

TEST_F(DamageTest, HistoryAndLastHit) {
    Entity victim = Match.AddObject();
    auto& hp = Match.Hp(victim);
    EXPECT_FALSE(HpDataUtils::GetLastDamageData(All, hp, 10).DamageDealerEntity);
    std::vector<Entity> dealers;
    for (int damage : {30, 50, 40})
        Match.Hit(victim, dealers.emplace_back(All.Create()), damage);
    // Finds the hit that used up the health given: 30 isn't enough for 60, but 30 + 50 is. If the
    // hits don't suffice, as with 200, it is the last one.
    EXPECT_EQ(HpDataUtils::GetLastDamageData(All, hp, 60).DamageDealerEntity, dealers[1]);
    EXPECT_EQ(HpDataUtils::GetLastDamageData(All, hp, 200).DamageDealerEntity, dealers[2]);
    EXPECT_EQ(HpDataUtils::GetLastRecordedDamageData(All, hp).DamageDealerEntity, dealers[2]);

    auto& history = HpDataUtils::GetDamageHistoryBuffer(All, hp);
    HpDataUtils::UpdateDamageHistory(All, hp, 3, 10);
    // Empties the queue so that the next update doesn't enter the same hits again with a later
    // time.
    HpDataUtils::ClearBuffers(All, hp);
    // Hits are kept for 3, so those of time 10 are still there at exactly 13 and gone just after.
    HpDataUtils::UpdateDamageHistory(All, hp, 3, 13);
    EXPECT_EQ(history.size(), 3);
    HpDataUtils::UpdateDamageHistory(All, hp, 3, 13.01);
    EXPECT_EQ(history.size(), 0);
}

TEST_F(DamageTest, QueuesAreMadeOnce) {
    Entity victim = Match.AddObject();
    Entity queues = Match.Hp(victim).HealthChangeBuffer.LinkedEntity;
    LogLines lines;
    // AddObject has already made the queues. Doing it again leaves one line in the log and keeps
    // the old ones, with whatever they hold.
    HpDataUtils::Init(All, victim);
    ASSERT_EQ(lines.Take().size(), 1);
    EXPECT_EQ(Match.Hp(victim).HealthChangeBuffer.LinkedEntity, queues);
}

TEST_F(DamageTest, BodiesHitInTheNameOfWhoThrewThem) {
    Entity hero = Match.AddPlayerWithHero(Team::Team1);
    Entity other = Match.AddPlayerWithHero(Team::Team2);
    Entity body = All.Create(AffectionData{});
    auto& data = All.Get<AffectionData>(body);
    EXPECT_TRUE(AffectionUtils::TrySetAffector(All, body, hero, {}, 10, 0.25f, true));
    // Set at time 10, the affector counts up to and including 15.
    EXPECT_TRUE(AffectionUtils::HasValidAffector(data, 15));
    EXPECT_FALSE(AffectionUtils::HasValidAffector(data, 15.01));
    // A quarter more makes 12.5, which becomes 12.
    EXPECT_EQ(AffectionUtils::ModifyDamage(data, 10), 12);
    All.Get<HeroImmutableData>(other).Level = 4;
    All.Get<HeroImmutableData>(other).BaseDamagePerLevel = 0.5f;
    // At time 20 the hero's claim has run out and the other takes over. The bonus now comes from
    // the level: 10 * (1 + 4 * 0.5) = 30.
    AffectionUtils::TryRefreshAffectionData(All, other, {}, body, 20);
    EXPECT_EQ(data.Affector, other);
    EXPECT_EQ(AffectionUtils::ModifyDamage(data, 10), 30);

    // A persistent affector can't be replaced by TrySetAffector and doesn't run out; ClearAffector
    // removes it.
    AffectionUtils::SetPersistentAffector(data, hero, {}, -1, false);
    EXPECT_FALSE(AffectionUtils::TrySetAffector(All, body, other, {}, 20, 0, true));
    EXPECT_TRUE(AffectionUtils::HasValidAffector(data, 1e300));
    EXPECT_EQ(AffectionUtils::ModifyDamage(data, 10), 10);
    AffectionUtils::ClearAffector(data);
    EXPECT_FALSE(AffectionUtils::HasValidAffector(data, -1e300));
    EXPECT_FALSE(AffectionUtils::TrySetAffector(All, hero, other, {}, 20, 0, true));
}
