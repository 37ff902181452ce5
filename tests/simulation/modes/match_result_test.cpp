/*
 * Runs matches to their end and checks when they end and what result the listener receives. Most
 * tests push log records into the buffer on the level entity; Finish then names the winner, puts
 * the time below zero and takes one step, in which the records become a ResultData. Records have
 * to be logged before that step to be part of the result. The timer test stands apart and runs two
 * systems in a small world of its own, while the others share a fixture with three players and
 * their heroes.
 */
#include <gtest/gtest.h>

#include "engine/json/json.h"
#include "simulation/setup/presets/logic_level_preset.h"
#include "simulation/shared/ability_data.h"
#include "simulation/shared/gem_data.h"
#include "tests/log_lines.h"
#include "tests/simulation/fixtures/point_match.h"
#include "tests/simulation/fixtures/test_world.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;

namespace {

/// Anna plays two heroes, ben and a bot one each. A fourth player never came.
struct MatchResultTest : testing::Test {
    PointMatch Match;
    Entity Anna = Match.AddPlayer(Team::Team1, "anna");
    Entity Ben = Match.AddPlayer(Team::Team2, "ben");
    Entity Bot = Match.AddPlayer(Team::Team1, "bot");
    Entity Anna1 = Match.AddHero(Anna, 11), Anna2 = Match.AddHero(Anna, 12);
    Entity Ben1 = Match.AddHero(Ben, 21);
    Entity Bot1 = Match.AddHero(Bot, 11);

    MatchResultTest() {
        // Four players are announced, but "late" has no entity. The result leaves such a player
        // out, so ben has index 1 there and bot index 2.
        StartData start{.Players = {{.PlayerId = "anna", .Team = Team::Team1},
                                    {.PlayerId = "late", .Team = Team::Team1},
                                    {.PlayerId = "ben", .Team = Team::Team2},
                                    {.PlayerId = "bot", .Team = Team::Team1}}};
        Match.All.Add(Match.Level, MatchResultData(start));
        // Elimination is given twice on purpose: the later 10 replaces the 5 and is not added to
        // it. The cases for the most valuable player depend on this.
        Match.All.Add(Match.Level, MVPSettings{.LogCoefficients = {{MatchLogType::Elimination, 5},
                                                                   {MatchLogType::Elimination, 10},
                                                                   {MatchLogType::GemCollect, 1}}});
        Match.All.Create(GemGrabModeDynamicData{.Team1Score = 5, .Team2Score = 6});
    }

    void Log(MatchLogInfoData record) {
        Match.All.Get<Buffer<MatchLogInfoData>>(Match.Level).push_back(std::move(record));
    }
    // With the time already below zero a single step is enough to end the match. The latest result
    // is returned, or an empty one if none came, so a test that expects no result can go on.
    ResultData Finish(Team winner) {
        auto& timer = Match.All.Get<BattleTimerData>(Match.Level);
        timer.WinnerTeam = winner;
        timer.TimeRemain = -PointMatch::StepTime;
        Match.Step();
        if (Match.Listener.Results.empty()) return {};
        return Match.Listener.Results.back();
    }
};

} // namespace

TEST(BattleTimer, MatchEndsWhenItsTimeOrThePauseIsOver) {
    struct Case {
        const char* Name;
        float Time;       ///< in steps
        int DecidedAfter; ///< as many steps; none when negative
        float Pause;      ///< in steps; none when negative
        int Steps;        ///< until it is over
        Team Winner;
    };
    // A time of n steps ends the match in step n + 2: 3 gives 5, and 0 gives 2. A decision
    // replaces the remaining time by the pause but never prolongs it, so 5 steps of time with a
    // pause of 50 still end after 7.
    const Case cases[] = {
        {"time runs out", 3, -1, 5, 5, Team::Unknown},
        {"no time at all", 0, -1, 5, 2, Team::Unknown},
        {"decided", 100, 2, 5, 2 + 1 + 5, Team::Team2},
        {"decided, without a pause", 100, 2, 0, 2 + 2, Team::Team2},
        {"decided, no pause known", 100, 2, -1, 2 + 2, Team::Team2},
        {"time runs out in the pause", 5, 2, 50, 7, Team::Team2},
        {"decided as the time runs out", 3, 4, 5, 5, Team::Team2},
        {"decided too late", 3, 5, 5, 5, Team::Unknown},
        {"without a limit", std::numeric_limits<float>::infinity(), 2, 0, 4, Team::Team2},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.Name);
        TestWorld world{"FinishBattleSystem", "BattleTimerSystem"};
        // The fixed step equals the time passed to Update, so one update is one step.
        world.GetSystem<FixedStepGroup>().Step = PointMatch::StepTime;
        Entity level = world.Entities.Create(
            BattleTimerData{.Progress = true, .TimeRemain = test.Time * PointMatch::StepTime});
        // A negative pause leaves the component out altogether, which has to work like a pause of
        // zero.
        if (test.Pause >= 0)
            world.Entities.Add(level, BattleFinishTimeoutImmutableData{test.Pause * PointMatch::StepTime});
        auto& timer = world.Entities.Get<BattleTimerData>(level);
        int steps = 0;
        // The limit of 200 ends the loop if the match never does; the count then fails the check
        // below.
        for (; timer.Progress && steps < 200; steps++) {
            // In "decided too late" the loop is over after 5 steps, so the decision is never added
            // and the winner stays unknown.
            if (steps == test.DecidedAfter) world.Entities.Add(level, FinishBattleData{Team::Team2});
            world.Update(PointMatch::StepTime);
        }
        EXPECT_EQ(steps, test.Steps);
        EXPECT_EQ(timer.WinnerTeam, test.Winner);
        // Once over, the match must not start again with the next update.
        world.Update(PointMatch::StepTime);
        EXPECT_FALSE(timer.Progress);
    }
}

TEST_F(MatchResultTest, HeroesHaveTheTimeOfTheirLives) {
    auto& all = Match.All;
    // A hero's time runs only while it has health: Anna1 lives for the first three steps, Anna2
    // for the fourth.
    all.Get<HpData>(Anna2).Hp = 0;
    Match.Step(3);
    all.Get<HpData>(Anna1).Hp = 0;
    all.Get<HpData>(Anna2).Hp = 1;
    Match.Step(1);
    // The decision stops the clock of the heroes, so the ten steps that follow add nothing.
    all.Add(Match.Level, FinishBattleData{Team::Team1});
    Match.Step(10);
    EXPECT_EQ(all.Get<HeroBattleStatsData>(Anna1).Time, 3 * PointMatch::StepTime);
    EXPECT_EQ(all.Get<HeroBattleStatsData>(Anna2).Time, PointMatch::StepTime);
    ResultData result = Finish(Team::Team1);
    auto& heroes = result.PlayerResults.at(0).HeroResultData;
    EXPECT_EQ(heroes[0].Time, 3 * PointMatch::StepTime);
    // The share is taken from the time of the player's own heroes: 3 / (3 + 1) = 0.75.
    EXPECT_EQ(heroes[0].TimePart, 0.75f);
    EXPECT_EQ(heroes[1].TimePart, 0.25f);
}

TEST_F(MatchResultTest, WhoeverHasNeverLivedHasNoShareOfHisTime) {
    for (Entity hero : {Anna1, Anna2})
        Match.All.Get<HpData>(hero).Hp = 0;
    ResultData result = Finish(Team::Team1);
    // Both heroes have a time of 0, and 0 / 0 would be no number, which equals nothing. The share
    // has to be a plain 0.
    EXPECT_EQ(result.PlayerResults.at(0).HeroResultData.at(0).TimePart, 0);
}

TEST_F(MatchResultTest, EverythingIsCountedForWhomItConcerns) {
    Entity rocket = Match.All.Create(AbilityImmutableData{.AbilityId = 7});
    // Each record carries this ability, also where it has no meaning. Only damage and uses may be
    // counted under its id 7.
    FixedList<Entity, 7> abilities = {rocket};
    auto log = [&](MatchLogType type, Entity owner, Entity target, int value, auto... flags) {
        MatchLogInfoData record{
            .Owner = owner, .Target = target, .LogType = type, .Abilities = abilities, .Value = value};
        ((record.*flags = true), ...);
        Log(record);
    };
    constexpr auto fromModifier = &MatchLogInfoData::IsFromModifier, final = &MatchLogInfoData::IsFinalHit;
    log(MatchLogType::Damage, Anna1, Ben1, 30);
    log(MatchLogType::Damage, Anna1, Ben1, 20, final);
    log(MatchLogType::Damage, Anna2, Ben1, 1);
    log(MatchLogType::Damage, {}, Ben1, 5, fromModifier);
    log(MatchLogType::Damage, {}, Ben1, 6, fromModifier, final);
    log(MatchLogType::Heal, Anna1, Anna1, 3);
    log(MatchLogType::Heal, Bot1, Anna1, 4);
    log(MatchLogType::UseAbility, Anna1, {}, 1);
    log(MatchLogType::Elimination, Anna1, Ben1, 1);
    log(MatchLogType::FinishHit, Bot1, Ben1, 1);
    log(MatchLogType::Assist, Bot1, Ben1, 1);
    log(MatchLogType::CapturePoint, Anna1, {}, 1);
    log(MatchLogType::DefendPointTime, Anna1, {}, 2);
    log(MatchLogType::CapturePointTime, Anna1, {}, 3);
    log(MatchLogType::Regeneration, Anna1, Anna1, 10);
    log(MatchLogType::MedKitHeal, Anna1, Anna1, 100);
    log(MatchLogType::UltimateChargeCollect, Anna1, {}, 1);
    log(MatchLogType::UseModifier, Anna2, {}, 1);
    log(MatchLogType::GemCollect, Anna1, {}, 1);
    log(MatchLogType::Knockout, Anna1, Ben1, 1);
    ResultData result = Finish(Team::Team1);

    auto& anna = result.PlayerResults.at(0);
    auto& ben = result.PlayerResults.at(1);
    auto& bot = result.PlayerResults.at(2);
    EXPECT_EQ(std::tie(anna.PlayerId, ben.PlayerId, bot.PlayerId), std::tuple("anna", "ben", "bot"));
    EXPECT_EQ(std::tie(anna.Eliminations, anna.Assists, anna.Deaths), std::tuple(1, 0, 0));
    // The player's 3 uses are 2 of Anna1 and 1 of Anna2. Anna1 has no UseModifier record, so other
    // types of record count as use too.
    EXPECT_EQ(std::tie(anna.TimeInAllyZone, anna.TimeInEnemyZone, anna.ModifierUsage), std::tuple(2, 3, 3));
    // The modifier did 5 + 6 = 11 damage, and its final hit makes one death from a modifier. The
    // Elimination, FinishHit and Knockout records all name Ben1, yet he has died once.
    EXPECT_EQ(std::tie(ben.Deaths, ben.DeathsFromModifier, ben.DamageFromModifier), std::tuple(1, 1, 11));
    EXPECT_EQ(bot.Assists, 1);

    auto& hero = anna.HeroResultData.at(0);
    // The two hits of Anna1 add up to 30 + 20 = 50; that of Anna2 is kept with her own hero.
    EXPECT_EQ(hero.AbilitiesDamage, (std::map<int, int>{{7, 50}}));
    EXPECT_EQ(hero.AbilitiesUsages, (std::map<int, int>{{7, 1}}));
    // A final hit among the damage records doesn't count here. FinalHits comes from FinishHit,
    // which bot has.
    EXPECT_EQ(std::tie(hero.Eliminations, hero.FinalHits, hero.Deaths), std::tuple(1, 0, 0));
    EXPECT_EQ(std::tie(hero.ZoneCapture, hero.GemsTaken, hero.ModifierUsage), std::tuple(1, 1, 2));
    EXPECT_EQ(std::tie(hero.HealSelf, hero.HealAlly), std::tuple(3, 0));
    // What a hero gets back includes healing by others, while HealSelf holds the 3 from herself
    // alone.
    EXPECT_EQ(std::tie(hero.RestoredHpTotal, hero.RestoredHpAuto), std::tuple(3 + 4 + 10 + 100, 10));
    EXPECT_EQ(anna.HeroResultData.at(1).AbilitiesDamage, (std::map<int, int>{{7, 1}}));
    EXPECT_EQ(anna.HeroResultData.at(1).ModifierUsage, 1);
    auto& botHero = bot.HeroResultData.at(0);
    EXPECT_EQ(std::tie(botHero.FinalHits, botHero.HealAlly), std::tuple(1, 4));
    EXPECT_EQ(ben.HeroResultData.at(0).Deaths, 1);

    // Equal records are one; what the level does to ben is one too.
    EXPECT_EQ(result.BattleLogs.size(), 20 - 2);
    EXPECT_EQ(result.BattleLogs[0].Value, 50);
    EXPECT_EQ(result.BattleLogs[2].Value, 11);
    EXPECT_EQ(std::tie(result.Team1Score, result.Team2Score), std::tuple(5, 6));
}

TEST_F(MatchResultTest, DamageBeyondAllMeasureStaysDamage) {
    // What leaves the world takes this much.
    constexpr int all = std::numeric_limits<int>::max();
    // Two records of the greatest int are merged into one. A plain sum would overflow, so it has
    // to stop at the greatest value.
    for (int i = 0; i < 2; i++)
        Log({.Owner = Anna1, .Target = Ben1, .IsFromModifier = true, .Abilities = {Entity()}, .Value = all});
    ResultData result = Finish(Team::Team1);
    EXPECT_EQ(result.BattleLogs.at(0).Value, all);
    EXPECT_EQ(result.PlayerResults.at(1).DamageFromModifier, all);
    // An ability that is an empty entity is counted under the id 0.
    EXPECT_EQ(result.PlayerResults.at(0).HeroResultData.at(0).AbilitiesDamage.at(0), all);
}

TEST_F(MatchResultTest, MostValuableIsTheBestOfTheWinners) {
    struct Case {
        const char* Name;
        std::vector<std::tuple<Entity, MatchLogType, int>> Records;
        Team Winner;
        std::string MVP;
    };
    auto kill = MatchLogType::Elimination, gem = MatchLogType::GemCollect, assist = MatchLogType::Assist;
    // A kill is worth 10 and a gem 1: gems worth 9 lose to one kill, while 9 + 2 = 11 over two
    // heroes win. Equal scores go to the later player in the result, whatever the order of the
    // records. If no winner has scored, the first player is named, even one of the losing team.
    const Case cases[] = {
        {"nothing has happened", {}, Team::Team2, "anna"},
        {"nobody has won", {{Bot1, kill, 1}}, Team::Unknown, "anna"},
        {"the better one", {{Anna1, gem, 9}, {Bot1, kill, 1}}, Team::Team1, "bot"},
        {"with all his heroes", {{Anna1, gem, 9}, {Anna2, gem, 2}, {Bot1, kill, 1}}, Team::Team1, "anna"},
        {"of equals the later", {{Bot1, kill, 1}, {Anna1, kill, 1}}, Team::Team1, "bot"},
        {"a loser is better", {{Bot1, kill, 9}, {Ben1, gem, 1}}, Team::Team2, "ben"},
        {"assists don't count here", {{Bot1, assist, 9}}, Team::Team1, "anna"},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.Name);
        // All cases share one match. Listening anew allows another result and leaves out the
        // records of the cases before.
        Match.Listen();
        Match.All.Get<BattleTimerData>(Match.Level).Progress = true;
        for (auto [owner, type, value] : test.Records)
            Log({.Owner = owner, .LogType = type, .Value = value});
        EXPECT_EQ(Finish(test.Winner).MVPId, test.MVP);
    }
    EXPECT_EQ(Match.Listener.Results.size(), std::size(cases));
}

TEST_F(MatchResultTest, WhatIsValuableIsAuthored) {
    const ContentType* type = ContentTypes::Find("MVPPreset");
    std::unique_ptr<Referable> preset = type->Make();
    Json::Read(R"({"LogCoefficients": [{"LogType": "Assist", "Coefficient": 0.5}]})", *type->Fields,
               type->FieldsIn(*preset));
    CommandBuffer commands(Match.All);
    As<ILogicLevelPreset>(preset.get())->Initialize({Match.Level, &commands});
    // Initialize writes into the command buffer, so the level has the new settings only after
    // this.
    commands.Play();
    // The preset replaces the fixture's settings. If the old 10 for an elimination still counted,
    // anna would beat the 0.5 of bot.
    Log({.Owner = Anna1, .LogType = MatchLogType::Elimination, .Value = 1});
    Log({.Owner = Bot1, .LogType = MatchLogType::Assist, .Value = 1});
    EXPECT_EQ(Finish(Team::Team1).MVPId, "bot");
}

TEST_F(MatchResultTest, PlayersAreToldWhatTheyAreShown) {
    int shownOn = Match.All.Get<NetworkData>(Match.Level).Id;
    for (int type = 0; type < static_cast<int>(MatchLogType::Count); type++)
        Log({.Owner = Anna1, .LogType = static_cast<MatchLogType>(type), .Value = 1});
    Match.Step(2);
    std::vector<MatchLogType> types;
    for (auto& [networkId, log] : Match.Listener.Told) {
        // These records are told on the level's network id and not on that of a player or a hero.
        EXPECT_EQ(networkId, shownOn);
        types.push_back(log.LogType);
    }
    EXPECT_THAT(types, ElementsAre(MatchLogType::Damage, MatchLogType::Heal, MatchLogType::Elimination,
                                   MatchLogType::FinishHit, MatchLogType::EliminationCombo,
                                   MatchLogType::MedKitHeal));
    // The result keeps far more than the six records that were told.
    EXPECT_EQ(Finish(Team::Team1).BattleLogs.size(), 22);
}

TEST_F(MatchResultTest, WhoComesBackIsToldHowOftenEverybodyHasFallen) {
    // Ben1 falls to both heroes of anna, once to nobody, and Anna1 falls once to ben.
    for (auto [killer, victim] : {std::pair(Anna1, Ben1), {Anna2, Ben1}, {Ben1, Anna1}, {Entity(), Ben1}})
        Log({.Owner = killer, .Target = victim, .LogType = MatchLogType::FinishHit, .Value = 1});
    Match.Step();
    // The falls have been told as they happened; that is cleared, so what follows comes from the
    // return alone.
    Match.Listener.Told.clear();
    Match.GetSystem<IConnectHandlerSystem>().SetStatus(0, true);
    Match.Step(2);
    const int anna = Match.All.Get<NetworkData>(Anna).Id, ben = Match.All.Get<NetworkData>(Ben).Id;
    // The order of the messages is free, so they are compared as a set. Their number is checked
    // separately, because a set would hide a repeated one.
    std::set<std::array<int, 4>> falls;
    for (auto& [networkId, log] : Match.Listener.Told)
        falls.insert({networkId, log.TargetId, log.OwnerId, log.Count});
    // Falls are summed up by player, not by hero: both heroes of anna give a count of 2. Without a
    // killer the owner's id is 0.
    EXPECT_EQ(falls,
              (std::set<std::array<int, 4>>{{anna, anna, ben, 1}, {ben, ben, anna, 2}, {ben, ben, 0, 1}}));
    EXPECT_EQ(Match.Listener.Told.size(), 3);
}

TEST_F(MatchResultTest, ComesOnceAndWithoutTheMatchBefore) {
    Log({.Owner = Anna1, .LogType = MatchLogType::Assist, .Value = 1});
    EXPECT_EQ(Finish(Team::Team1).BattleLogs.size(), 1);
    // Logged after the result was sent, so it belongs to no result: neither does it cause another
    // one now, nor does it appear in the next.
    Log({.Owner = Ben1, .LogType = MatchLogType::Assist, .Value = 1});
    Match.Step(3);
    EXPECT_EQ(Match.Listener.Results.size(), 1);
    Match.Listen();
    EXPECT_EQ(Finish(Team::Team1).BattleLogs.size(), 0);
    EXPECT_EQ(Match.Listener.Results.size(), 2);
}

TEST_F(MatchResultTest, WhatIsMissingIsSaid) {
    Match.All.Remove<MVPSettings>(Match.Level);
    Entity mode = Match.All.SingletonEntity<GemGrabModeDynamicData>();
    // This is a copy, since the component is removed in the next line and put back later.
    auto score = Match.All.Get<GemGrabModeDynamicData>(mode);
    Match.All.Remove<GemGrabModeDynamicData>(mode);
    LogLines log;
    Finish(Team::Team1);
    // Without a game mode there is no score and no result. Missing MVP settings are only reported:
    // they are never put back, and the result still comes in the end.
    EXPECT_TRUE(Match.Listener.Results.empty());
    EXPECT_THAT(log.Take(), ElementsAre("MVP Settings not found", testing::HasSubstr("no game mode")));
    Match.All.Add(mode, score);
    Match.Step(); // it tries again
    EXPECT_EQ(Match.Listener.Results.size(), 1);
}
