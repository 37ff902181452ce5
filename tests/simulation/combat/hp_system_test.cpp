/*
 * Tests how damage, healing and regeneration change health, and what follows when a hero runs out
 * of it: his player waits to respawn, the hero leaves play, and kills, assists and combos are
 * logged. The hero tests queue hits and healing, run the match for some steps and then read
 * components and log lines. Hits queued before the same step are settled together, in the order
 * they were queued. The last tests cover followers that mirror a master's health and the clean-up
 * after a match.
 */
#include <climits>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "simulation/combat/soaring.h"
#include "simulation/shared/match_entities.h"
#include "simulation/shared/ragdoll_data.h"
#include "tests/log_lines.h"
#include "tests/simulation/fixtures/small_match.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;
using testing::IsEmpty;
using Line = std::array<int, 4>;

namespace {

// One hero with 100 health and his player stand ready for each test. Members are initialised in
// the order they are declared, so Match has to come before the references and entities taken from
// it.
struct HpSystemTest : testing::Test {
    SmallMatch Match{"HpSystem", "CharacterDeactivationSystem"};
    EntityManager& All = Match.All;
    Entity Hero = Match.AddPlayerWithHero(Team::Team1);
    Entity Player = Match.PlayerOf(Hero);

    int IdOf(Entity entity) { return All.Get<NetworkData>(entity).Id; }
    bool IsWaiting(Entity player) { return All.IsEnabled<RespawnData>(player); }
    /// Back to life at once.
    void Revive(Entity hero) {
        // Only health, the tag and the player's flag are put back. What else a death left behind,
        // such as RespawnData or KillerData, is not touched here.
        Match.Hp(hero).Hp = Match.Hp(hero).MaxHp;
        All.SetEnabled<ActiveHeroTag>(hero, true);
        All.Get<PlayerData>(Match.PlayerOf(hero)).Active = true;
    }
    // Runs one step, so hits queued earlier are settled along with this one. Only the victim is
    // revived; a killer who falls in the same step stays down.
    void Kill(Entity victim, Entity killer) {
        Match.Hit(victim, killer, 1000);
        Match.Step();
        Revive(victim);
    }
};

} // namespace

TEST_F(HpSystemTest, HealingAndDamageOfAStepCountTogether) {
    struct Case {
        int Before, Damage, Healing, After;
    };
    // Healing is counted before anyone is declared dead: 20 - 30 + 50 leaves 40. The result stays
    // between 0 and MaxHp, so 100 - 30 + 50 gives 100, and somebody already at 0 isn't healed.
    for (auto [before, damage, healing, after] :
         {Case{100, 30, 50, 100}, {20, 30, 50, 40}, {50, 30, 0, 20}, {50, INT_MAX, 10, 0}, {0, 0, 50, 0}}) {
        for (Entity entity : {Match.AddObject(), Match.AddPlayerWithHero(Team::Team2)}) {
            Match.Hp(entity).Hp = before;
            if (damage) Match.Hit(entity, {}, damage);
            if (healing) HpDataUtils::AddHealing(All, entity, {}, {}, healing);
            Match.Step();
            EXPECT_EQ(Match.Hp(entity).Hp, after) << before;
        }
    }
}

TEST_F(HpSystemTest, LethalHitsDontAddUpToHealing) {
    Entity enemy = Match.AddPlayerWithHero(Team::Team2);
    // Two of these hits already exceed what an int can hold. A sum that wrapped would be -2, which
    // would count as healing.
    for (int i = 0; i < 3; i++)
        Match.Hit(Hero, enemy, INT_MAX);
    Match.Step();
    EXPECT_EQ(Match.Hp(Hero).Hp, 0);
    EXPECT_TRUE(IsWaiting(Player));
}

TEST_F(HpSystemTest, DeathTakesTheHeroOutOfPlay) {
    Entity ragdoll = All.Create();
    Entity part = Match.AddObject(5);
    // The part follows the hero's health through an active link, and the hero reaches it through
    // the ragdoll's list of children.
    All.Add(part, MasterHpData{true, Hero});
    All.Add(ragdoll, RagdollChildEntityData{{.Entity = part}});
    All.Add(Hero, RagdollEntityData{ragdoll});
    All.Add(Hero, SoaringDynamicData{3});
    Entity enemy = Match.AddPlayerWithHero(Team::Team2);
    Match.Hit(Hero, enemy, 60);
    Match.Step();
    EXPECT_EQ(Match.Hp(Hero).Hp, 40);
    EXPECT_FALSE(All.Has<RespawnData>(Player));

    Match.Hit(Hero, enemy, 60);
    Match.Step();
    EXPECT_TRUE(IsWaiting(Player));
    EXPECT_FLOAT_EQ(All.Get<RespawnData>(Player).Time, 0.1f);
    EXPECT_FALSE(All.Get<PlayerData>(Player).Active);
    EXPECT_FALSE(All.IsEnabled<ActiveHeroTag>(Hero));
    EXPECT_EQ(All.Get<KillerData>(Hero).Killer, enemy);
    EXPECT_EQ(All.Get<BodyStateData>(Hero).TargetState, EBodyState::Ragdoll);
    EXPECT_EQ(All.Get<SoaringDynamicData>(Hero).ForceUngroundedCounter, 0);
    // Death hands the part the hero's final values, 0 of 100 instead of its own 5, and then
    // switches the link off.
    EXPECT_EQ(Match.Hp(part).Hp, 0);
    EXPECT_EQ(Match.Hp(part).MaxHp, 100);
    EXPECT_FALSE(All.Get<MasterHpData>(part).IsActive);
    EXPECT_TRUE(All.Has<IncapacitatedTag>(part));
    // A line reads owner, target, value, count.
    EXPECT_THAT(Match.Log(MatchLogType::FinishHit), ElementsAre(Line{IdOf(enemy), IdOf(Hero), 1, 1}));

    // Hits taken are kept in the player's own log: the first left 40 health, the second was final.
    auto& hits = All.Get<Buffer<MatchLogInfoData>>(All.Get<PlayerImmutableData>(Player).LogEntity);
    ASSERT_EQ(hits.size(), 2);
    EXPECT_FALSE(hits[0].IsFinalHit);
    EXPECT_TRUE(hits[1].IsFinalHit);
}

TEST_F(HpSystemTest, SomePlayersCantLoseTheirHero) {
    All.Add(Player, PlayerRespawnTimeOverride{7});
    All.Add<NoDeathTag>(Player);
    // With the tag on the player, a hit for all 100 health stops at 1.
    Match.Hit(Hero, {}, 100);
    Match.Step();
    EXPECT_EQ(Match.Hp(Hero).Hp, 1);
    EXPECT_FALSE(All.Has<RespawnData>(Player));
    All.Remove<NoDeathTag>(Player);
    Match.Hit(Hero, {}, 100);
    Match.Step();
    // The override replaces the usual respawn time, which is 0.1 in the test above.
    EXPECT_EQ(All.Get<RespawnData>(Player).Time, 7);
}

TEST_F(HpSystemTest, WhoDealtEnoughIsCredited) {
    std::vector<Entity> dealers;
    for (int damage : {90, 15, 10}) {
        dealers.push_back(Match.AddPlayerWithHero(Team::Team2));
        Match.Hit(Hero, dealers.back(), damage);
    }
    All.Add(dealers[0], ConditionalDamageData{});
    // At 115 health the first two hits leave 10, so the third dealer lands the final one. The 90
    // is a large enough share to be credited, the 15 isn't, and the finisher counts however little
    // he dealt.
    Match.Hp(Hero).Hp = 115;
    Match.Step();
    int victim = IdOf(Hero);
    EXPECT_THAT(Match.Log(MatchLogType::Elimination),
                ElementsAre(Line{IdOf(dealers[0]), victim, 1, 1}, Line{IdOf(dealers[2]), victim, 1, 1}));
    EXPECT_THAT(Match.Log(MatchLogType::FinishHit), ElementsAre(Line{IdOf(dealers[2]), victim, 1, 1}));
    // Helping without finishing gives an assist on top of the elimination.
    EXPECT_THAT(Match.Log(MatchLogType::Assist), ElementsAre(Line{IdOf(dealers[0]), victim, 1, 0}));
    EXPECT_EQ(All.Get<ConditionalDamageData>(dealers[0]).Eliminations, 1);
    EXPECT_EQ(All.Get<ConditionalDamageData>(dealers[0]).TotalDamage, 90);
}

TEST_F(HpSystemTest, APlayerIsCreditedOnceWhateverHeroesHeHitWith) {
    // Both heroes belong to one player, so their damage is added up for him.
    auto addTwoHeroes = [&] {
        Entity first = Match.AddPlayerWithHero(Team::Team2);
        return std::pair(first, Match.AddHero(Match.PlayerOf(first)));
    };
    auto [helpedBefore, helps] = addTwoHeroes();
    auto [finishes, hadFinishedBefore] = addTwoHeroes();
    for (Entity dealer :
         {helpedBefore, helps, hadFinishedBefore}) { // the two helping hits are enough together
        // 15, 15 and 60 leave the victim 10 health for the last step.
        Match.Hit(Hero, dealer, dealer == hadFinishedBefore ? 60 : 15);
        Match.Step();
    }
    Match.Hit(Hero, finishes, 10);
    Match.Hit(Hero, hadFinishedBefore, 10); // his mine, too late
    Match.Step();
    int victim = IdOf(Hero);
    // One line for each player, under the hero who finished, or else the one who hit last.
    EXPECT_THAT(Match.Log(MatchLogType::Elimination),
                ElementsAre(Line{IdOf(helps), victim, 1, 1}, Line{IdOf(finishes), victim, 1, 1}));
    EXPECT_THAT(Match.Log(MatchLogType::Assist), ElementsAre(Line{IdOf(helps), victim, 1, 0}));
    EXPECT_THAT(Match.Log(MatchLogType::FinishHit), ElementsAre(Line{IdOf(finishes), victim, 1, 1}));
}

TEST_F(HpSystemTest, NobodyFinishedButSomebodyHelped) {
    Entity enemy = Match.AddPlayerWithHero(Team::Team2);
    Match.Hit(Hero, enemy, 30);
    // This hit has no dealer and takes the last 70, so there is no killer, and the finishing line
    // has owner 0 and count 0.
    Match.Hit(Hero, {}, 70);
    Match.Step();
    EXPECT_FALSE(All.Get<KillerData>(Hero).Killer);
    EXPECT_THAT(Match.Log(MatchLogType::Elimination), ElementsAre(Line{IdOf(enemy), IdOf(Hero), 1, 1}));
    EXPECT_THAT(Match.Log(MatchLogType::FinishHit), ElementsAre(Line{0, IdOf(Hero), 1, 0}));
}

TEST_F(HpSystemTest, EliminationsInARowAreACombo) {
    std::vector<Entity> victims;
    for (int i = 0; i < 2; i++)
        victims.push_back(Match.AddPlayerWithHero(Team::Team2));
    auto combos = [&] { return Match.Log(MatchLogType::EliminationCombo); };
    int id = IdOf(Hero);
    Kill(victims[0], Hero);
    Kill(victims[1], Hero);
    // Two in a row aren't a combo yet; the third one makes it.
    EXPECT_THAT(combos(), IsEmpty());
    Match.Step(140); // 2.8 s
    Kill(victims[0], Hero);
    EXPECT_THAT(combos(), ElementsAre(Line{id, 0, 1, 3}));
    // At 0.02 s a step this is 3.02 s, too long a pause for a combo. The eliminations are still
    // numbered on from 3, as the pause doesn't end the streak.
    Match.Step(151);
    for (int i = 0; i < 2; i++)
        Kill(victims[i], Hero);
    EXPECT_EQ(combos().size(), 1);

    // Two who bring each other down are both credited, and both begin anew.
    Match.Hit(Hero, victims[0], 1000);
    Kill(victims[0], Hero);
    Revive(Hero);
    Kill(victims[1], Hero);
    std::vector<int> streaks;
    for (auto& [owner, target, value, count] : Match.Log(MatchLogType::Elimination)) {
        if (owner == id) streaks.push_back(count);
    }
    // The sixth kill closes a second combo with the two before it. The hero's own death in that
    // step then sets the streak back, so the next kill is 1.
    EXPECT_THAT(streaks, ElementsAre(1, 2, 3, 4, 5, 6, 1));
    EXPECT_THAT(combos(), ElementsAre(Line{id, 0, 1, 3}, Line{id, 0, 1, 3}));
}

TEST_F(HpSystemTest, HeroesRegenerateAfterAPause) {
    struct Case {
        int MaxHp, Steps, Gain;
    };
    // The hero regains 5% of MaxHp a second. For 300 that is 0.3 a step, and fractions are carried
    // over: 3 steps give 0.9 and no gain, 4 give 1.2 and a gain of 1.
    for (auto [maxHp, steps, gain] : {Case{1000, 10, 10}, {300, 3, 0}, {300, 4, 1}, {300, 11, 3}}) {
        Entity hero = Match.AddPlayerWithHero(Team::Team2, maxHp);
        All.Get<HealthRegenerationData>(hero) = {0.05f, 0, BuffableValue(0.05f)};
        Match.Hit(hero, {}, 100);
        // These 0.06 s use up the pause of 0.05 s without any gain. The healing that follows
        // doesn't start another pause.
        Match.Step(3);
        EXPECT_EQ(Match.Hp(hero).Hp, maxHp - 100) << maxHp;
        HpDataUtils::AddHealing(All, hero, {}, {}, 50);
        Match.Step(steps);
        EXPECT_EQ(Match.Hp(hero).Hp, maxHp - 50 + gain) << maxHp;
        All.SetEnabled<HealthRegenerationData>(hero, false);
    }
}

TEST_F(HpSystemTest, WhatActsForAHeroIsLoggedAsHim) {
    Entity ball = Match.AddObject();
    All.Add<HeroControllableEntityTag>(ball);
    All.Add(ball, MasterEntityData{Hero});
    Match.Hit(ball, {}, 100);
    // This object acts for nobody, so its hit must not appear in the player's log.
    Match.Hit(Match.AddObject(), {}, 100);
    Match.Step();
    auto& hits = All.Get<Buffer<MatchLogInfoData>>(All.Get<PlayerImmutableData>(Player).LogEntity);
    ASSERT_EQ(hits.size(), 1);
    EXPECT_EQ(hits[0].Target, Hero);
    EXPECT_TRUE(hits[0].IsFinalHit);
}

TEST(HpSystem, ComplainsOnceAboutMissingSettings) {
    LogLines lines;
    TestWorld world{"HpSystem"};
    // Two steps, to show that the message isn't repeated.
    world.Step(2);
    EXPECT_THAT(lines.Take(), ElementsAre("Elimination Settings not found, set to default: 3sec, 20%"));
}

TEST(MasterHp, FollowersShowTheHealthOfTheirMaster) {
    SmallMatch match{"MasterHpSystem"};
    Entity master = match.AddObject(80);
    Entity follower = match.AddObject(), resting = match.AddObject(), lost = match.AddObject();
    match.All.Add(follower, MasterHpData{true, master});
    match.All.Add(resting, MasterHpData{false, master});
    // An active link to something that isn't a living master must leave the follower's own 100
    // alone.
    match.All.Add(lost, MasterHpData{true, match.Scene});
    match.Step();
    EXPECT_EQ(match.Hp(follower).MaxHp, 80);
    EXPECT_EQ(match.Hp(follower).Hp, 80);
    EXPECT_EQ(match.Hp(resting).Hp, 100);
    EXPECT_EQ(match.Hp(lost).Hp, 100);
}

TEST(MasterBattle, NothingIsLeftOfAMatch) {
    SmallMatch match{"MasterBattleSystem"};
    Entity child = match.All.Create(Parent{match.Level}, NetworkData{5});
    // A disabled child has to be cleaned up as well.
    match.All.SetDisabled(child, true);
    NetworkDataUtils::CacheNetworkEntities(match.All, {child});
    match.Step();
    EXPECT_TRUE(match.All.Has<Parent>(child));
    // The clean-up runs in the step after the system is switched off. The id must then be
    // forgotten too, and looking it up writes one log line.
    match.FindSystem("MasterBattleSystem")->Enabled = false;
    match.Step();
    EXPECT_FALSE(match.All.Has<Parent>(child));
    LogLines lines;
    EXPECT_FALSE(NetworkDataUtils::TryGetNetworkEntity(match.All, 5));
    EXPECT_EQ(lines.Take().size(), 1);
}
