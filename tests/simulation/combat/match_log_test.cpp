/*
 * Tests the functions that write match records and turn them into the result players see. They are
 * called directly, without running a step, and append to the buffer on the level, which each check
 * takes out and empties. Covered are the records for eliminations, gems and defended points, the
 * ids in a result, and calls that leave no record.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "simulation/shared/ability_data.h"
#include "simulation/shared/capture_point_data.h"
#include "simulation/shared/gem_data.h"
#include "simulation/shared/wind_data.h"
#include "tests/simulation/fixtures/small_match.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;

namespace {

struct MatchLogTest : testing::Test {
    SmallMatch Match;
    EntityManager& All = Match.All;
    Entity Hero = Match.AddPlayerWithHero(Team::Team1);
    Entity Enemy = Match.AddPlayerWithHero(Team::Team2);

    // Leaves an empty buffer behind, so each call returns only what was logged since the last one.
    std::vector<MatchLogInfoData> Take() {
        return std::exchange(All.Get<Buffer<MatchLogInfoData>>(Match.Level), {});
    }
};

} // namespace

TEST_F(MatchLogTest, EliminationsTellAbilitiesAndGems) {
    std::vector<Entity> abilities;
    for (int i = 0; i < 9; i++)
        abilities.push_back(All.Create());
    MatchLogInfoUtils::LogElimination(All, Match.Level, Enemy, Hero, abilities, 4);
    auto records = Take();
    ASSERT_EQ(records.size(), 1);
    // A record holds seven abilities: the first seven of the nine are kept in order and the rest
    // dropped.
    EXPECT_EQ(records[0].Abilities.size(), 7);
    EXPECT_EQ(records[0].Abilities[6], abilities[6]);

    All.Add(Enemy, Buffer<CharacterGem>{{}});
    MatchLogInfoUtils::LogElimination(All, Match.Level, Enemy, Hero, {}, 4);
    records = Take();
    // A gem on Enemy adds a record of its own, ahead of the usual one.
    ASSERT_EQ(records.size(), 2);
    EXPECT_EQ(records[0].LogType, MatchLogType::EliminationGem);
    EXPECT_EQ(records[1].LogType, MatchLogType::Elimination);
    EXPECT_EQ(records[1].Count, 4);
}

TEST_F(MatchLogTest, KillersDefendTheirPoint) {
    Entity point = All.Create(CapturePointData{.OwnerTeam = Team::Team1},
                              CapturePointContestersData{{{Team::Team1, Hero}, {Team::Team2, Enemy}}});
    // Counts the records beyond that of the death itself. Without any record the subtraction would
    // wrap to a huge number, and the check would fail.
    auto defences = [&](Entity victim, Entity killer) {
        MatchLogInfoUtils::LogCharacterDeath(All, Match.Level, victim, {.DamageDealerEntity = killer}, 1);
        return Take().size() - 1;
    };
    // A defence needs a killer from the team that owns the point and a victim who contests it. The
    // next two calls each break one of these conditions.
    EXPECT_EQ(defences(Enemy, Hero), 1);
    EXPECT_EQ(defences(Hero, Enemy), 0);
    EXPECT_EQ(defences(Match.AddPlayerWithHero(Team::Team2), Hero), 0);
    // While this component is on the point, killing there is no defence.
    All.Add(point, CapturePointActivationDynamicData{});
    EXPECT_EQ(defences(Enemy, Hero), 0);
}

TEST_F(MatchLogTest, PlayersReadIds) {
    Entity second = All.Create(AbilityImmutableData{.AbilityId = 30});
    Entity first = All.Create(AbilityImmutableData{.AbilityId = 10});
    MatchResultLog log = MatchLogInfoUtils::ToResultLog(
        All, {.Owner = Hero, .LogType = MatchLogType::Elimination, .Abilities = {second, first, {}}});
    // Ids come out sorted, and an empty ability counts as 0.
    EXPECT_THAT(log.AbilityIds, ElementsAre(0, 10, 30));
    EXPECT_EQ(log.OwnerId, All.Get<NetworkData>(Match.PlayerOf(Hero)).Id);
    EXPECT_EQ(log.OwnerHeroNetworkId, All.Get<NetworkData>(Hero).Id);
    EXPECT_EQ(log.OwnerHeroId, All.Get<HeroImmutableData>(Hero).HeroId);
    EXPECT_EQ(log.TargetId, 0);
}

TEST_F(MatchLogTest, SomeThingsArentWorthARecord) {
    Entity wind = All.Create(WindModifierStaticData{});
    MatchLogInfoUtils::AddDamageRecord(All, Match.Level, wind, Hero, {}, 5, false, false);
    EXPECT_TRUE(Take()[0].IsFromModifier);
    MatchLogInfoUtils::LogConditionalDamage(All, Match.Level, Hero, {}, 0);
    // The first Hero stands where the log entity belongs.
    MatchLogInfoUtils::AddUseAbility(All, Hero, Hero, {}); // has no log
    EXPECT_TRUE(Take().empty());
}
