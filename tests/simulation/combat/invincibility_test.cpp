/*
 * Tests an ability that lends a hero extra health for a short time, makes him proof against falls,
 * and takes the loan back when it ends. A test requests the ability, lets the systems run for some
 * steps and reads the hero's health, his components and the level's log. InvincibilityData that
 * was added without the ability has to run out in the same way.
 */
#include "simulation/combat/invincibility.h"

#include <gmock/gmock.h>

#include "simulation/basics/ownership.h"
#include "simulation/combat/match_log.h"
#include "simulation/movement/invincibility_ability.h"
#include "simulation/shared/ability_data.h"
#include "tests/simulation/fixtures/small_match.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;

namespace {

struct Invincibility : testing::Test {
    SmallMatch Match{"DurationSystem", "InvincibilityAbilitySystem", "InvincibilityTimerSystem",
                     "AbilityUsageCleanupSystem"};
    EntityManager& All = Match.Entities;
    Entity Hero = Match.AddPlayerWithHero(Team::Team1);
    Entity Ability =
        All.Create(OwnerCharacterImmutableData{Hero}, ActiveAbilityData{}, AbilityCooldownData{},
                   AbilityImmutableData{.Cooldown = 9},
                   InvincibilityAbilityData{.InvincibilityTime = 0.05f, .AddedHpPercent = 0.25f});
    // The reference is kept through all the steps, so HpData must not move while other components
    // come and go on the hero.
    HpData& Hp = All.Get<HpData>(Hero);

    void Use() {
        All.Add(Ability, AbilityUseRequest{});
        Match.Step();
    }
};

} // namespace

TEST_F(Invincibility, LendsHealth) {
    // A quarter of MaxHp is lent and later taken back: 300 gives 75, so 250 becomes 325, and 100
    // left at the end becomes 25. With only 60 left the hero keeps 1 instead of dying. Halves go
    // to the even number: 12.5 adds 12, 13.5 adds 14.
    struct {
        int MaxHp, Hp, RaisedMaxHp, RaisedHp, HpBeforeEnd, HpAfterEnd;
    } cases[] = {{300, 250, 375, 325, 100, 25},
                 {300, 250, 375, 325, 60, 1},
                 {50, 50, 62, 62, 62, 50},
                 {54, 54, 68, 68, 68, 54},
                 {300, 250, 375, 325, 0, 0}};
    for (const auto& [maxHp, hp, raisedMaxHp, raisedHp, hpBeforeEnd, hpAfterEnd] : cases) {
        Hp.MaxHp = maxHp;
        Hp.Hp = hp;
        Use();
        EXPECT_EQ(Hp.MaxHp, raisedMaxHp);
        EXPECT_EQ(Hp.Hp, raisedHp);
        EXPECT_TRUE(InvincibilityDataUtils::IsFallInvincible(All, Hero));
        EXPECT_FALSE(InvincibilityDataUtils::IsDamageInvincible(All, Hero));
        // 0.04 s of the 0.05 s have passed; the next step ends it.
        Match.Step(2);
        EXPECT_EQ(Hp.MaxHp, raisedMaxHp) << "it goes on";
        Hp.Hp = hpBeforeEnd;
        Match.Step();
        EXPECT_EQ(Hp.MaxHp, maxHp) << "also for the dead, who come back with this much";
        EXPECT_EQ(Hp.Hp, hpAfterEnd);
        EXPECT_EQ(All.Get<AbilityUseRequest>(Ability).Phase, EAbilityUsagePhase::End);
        // The next case begins on a hero without InvincibilityData.
        Match.Step();
        EXPECT_FALSE(All.Has<InvincibilityData>(Hero));
    }
}

TEST_F(Invincibility, DoesNotRaiseTheDead) {
    Hp.Hp = 0;
    Use();
    EXPECT_EQ(Hp.Hp, 0);
    EXPECT_FALSE(All.Get<InvincibilityAbilityData>(Ability).IsActive);
}

TEST_F(Invincibility, LogsWhatTheHeroDidMeanwhile) {
    Use();
    Match.Step();
    // The ability put this on the hero; its totals are logged at the end, with 12.5 cut to 12.
    auto& done = All.Get<ConditionalDamageData>(Hero);
    done.TotalDamage = 12.5f;
    done.Eliminations = 2;
    Match.Step(3);
    EXPECT_FALSE(All.Has<ConditionalDamageData>(Hero));
    std::vector<std::pair<MatchLogType, int>> records;
    for (const MatchLogInfoData& record : All.Get<Buffer<MatchLogInfoData>>(Match.Level))
        records.emplace_back(record.LogType, record.Value);
    EXPECT_THAT(records, testing::ElementsAre(std::pair(MatchLogType::ConditionalDamage, 12),
                                              std::pair(MatchLogType::ConditionalElimination, 2)));
}

TEST_F(Invincibility, OfAnySourceRunsOut) {
    All.Add(Hero, InvincibilityData{.NoDamage = true, .Time = 0.05f});
    Match.Step(2);
    EXPECT_TRUE(All.Has<InvincibilityData>(Hero));
    Match.Step();
    EXPECT_FALSE(All.Has<InvincibilityData>(Hero));
}
