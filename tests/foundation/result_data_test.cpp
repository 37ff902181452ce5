/*
 * Builds match results by hand and pins down three outputs: the JSON text with its computed
 * rating, the text for logs, and the answers to questions such as who won. The later tests take
 * single battle log lines and settle which fields decide equality, which decide merging, what a
 * copy keeps and which player may see a line. The last test covers the team relations. The tests
 * share no state, and whole texts are compared, so a new, renamed or reordered field in the
 * results shows up here at once.
 */
#include <gtest/gtest.h>

#include "engine/json/json.h"
#include "foundation/contracts/result_data.h"
#include "foundation/contracts/team_helper.h"

using namespace Quarvel;
using namespace Engine;

TEST(ResultData, JsonHasComputedRatingsAndReadsBack) {
    // Player b gets no team. He still counts in the average, (10 + 15) / 2 = 12.5, but can't have
    // won.
    ResultData data{.Type = BattleResultType::Complete, .WinnerTeam = Team::Team2, .MatchTime = 90};
    data.PlayerResults = {{.PlayerId = "a", .Team = Team::Team2, .Rating = 10},
                          {.PlayerId = "b", .Rating = 15}};
    // The usages are given as 12, 5 and are written as 5, 12, so the text doesn't depend on the
    // order of insertion. LeaveOut drops zero fields but keeps empty lists and maps.
    data.PlayerResults[0].HeroResultData = {
        {.HeroId = 3, .TimePart = 0.5f, .AbilitiesUsages = {{12, 1}, {5, 2}}}};
    std::string text = Json::Write(data, Json::Defaults::LeaveOut);
    EXPECT_EQ(
        text,
        R"({"Type":1,"WinnerTeam":2,"BattleLogs":[],"PlayerResults":[{"PlayerId":"a","Team":2,"Rating":10,)"
        R"("UsedHeroes":[],"HeroResultData":[{"HeroId":3,"TimePart":0.5,"AbilitiesUsages":{"5":2,"12":1},)"
        R"("AbilitiesDamage":{},"Perks":[]}]},{"PlayerId":"b","Rating":15,"UsedHeroes":[],)"
        R"("HeroResultData":[]}],"MatchTime":90,"AvgTeamRating":12.5})");
    // Compares texts, not objects. The text holds AvgTeamRating, which is computed, so reading has
    // to cope with a key that has no stored field.
    EXPECT_EQ(Json::Write(Json::Read<ResultData>(text), Json::Defaults::LeaveOut), text);
    EXPECT_TRUE(data.Won("a"));
    EXPECT_FALSE(data.Won("b"));
}

TEST(ResultData, WithoutPlayersTheRatingIsZeroAndNobodyWon) {
    ResultData data;
    // With no players there is nothing to divide by; the average must be 0, not NaN.
    EXPECT_EQ(data.AvgTeamRating(), 0);
    EXPECT_FALSE(data.Won("a"));
}

TEST(ResultData, TextForLogs) {
    ResultData data{.LevelId = 4};
    // The first line is all defaults and prints nothing but its comma, hence "[,LogType" in the
    // expected text.
    data.BattleLogs = {{},
                       {.LogType = MatchLogType::Heal,
                        .AbilityIds = {1, 2},
                        .Value = 7,
                        .ImpactSource = ImpactSource::Melee}};
    data.PlayerResults = {{.PlayerId = "p"}};
    EXPECT_EQ(
        data.ToString(),
        "{Type: Error,WinnerTeam: Unknown,LevelId: 4,Team1Score: 0,Team2Score: 0,BattleLogs: [,LogType: "
        "Heal; "
        "Value: 7; AbilityIds: 1, 2; ImpactSource: Melee; ,]PlayerResults: [{PlayerId: p,Team: Unknown,Name: "
        ",AvatarId: 0,BackgroundId: 0,Level: 0,LastUsedHeroId: 0,Eliminations: 0,Assists: 0,Deaths: 0,},]}");
}

TEST(MatchResultLog, WhatMakesLinesEqual) {
    const MatchResultLog line{.AbilityIds = {1, 2}, .OwnerId = 1, .Value = 7};
    auto with = [&](auto change) {
        MatchResultLog other = line;
        change(other);
        return other;
    };
    // The network id, the target's hero and the final hit may differ without making two lines
    // unequal.
    EXPECT_EQ(line, with([](auto& l) { l.OwnerHeroNetworkId = l.TargetHeroId = 5, l.IsFinalHit = true; }));
    // Each entry differs from the line in one respect that counts: the order of the abilities, the
    // value, the count or the owner's hero.
    MatchResultLog others[] = {with([](auto& l) {
                                   l.AbilityIds = {2, 1};
                               }),
                               with([](auto& l) { l.Value = 8; }), with([](auto& l) { l.Count = 1; }),
                               with([](auto& l) { l.OwnerHeroId = 1; })};
    for (auto& other : others)
        EXPECT_NE(line, other);
    // The merge id ignores the value, so hits of 7 and 8 can be joined. Equal ids need equal
    // hashes to meet in a hash table. The order of the abilities still separates them.
    EXPECT_EQ(line.GetMergeId(), others[1].GetMergeId());
    EXPECT_EQ(line.GetMergeId().GetHashCode(), others[1].GetMergeId().GetHashCode());
    EXPECT_FALSE(line.GetMergeId() == others[0].GetMergeId());
}

TEST(MatchResultLog, CopiesForgetTheCharacters) {
    MatchResultLog line{
        .OwnerHeroNetworkId = 4, .TargetHeroId = 6, .Value = 7, .IsFinalHit = true, .Count = 2};
    // With true the amount is added, 7 + 5 = 12; with false it replaces the value, giving 5. The
    // network id and the final hit are dropped, while the target's hero and the count stay.
    MatchResultLog copy = line.Copy(5, true);
    EXPECT_EQ(Json::Write(copy, Json::Defaults::LeaveOut),
              R"({"AbilityIds":[],"TargetHeroId":6,"Value":12,"Count":2})");
    EXPECT_EQ(line.Copy(5, false).Value, 5);
}

TEST(MatchResultLog, PlainDamageIsForTheTwoItConcerns) {
    // The type is left at its default, which limits the line to owner and target. A final hit or a
    // heal is shown to player 3 as well.
    MatchResultLog line{.OwnerId = 1, .TargetId = 2};
    EXPECT_TRUE(line.Check(1) && line.Check(2));
    EXPECT_FALSE(line.Check(3));
    line.IsFinalHit = true;
    EXPECT_TRUE(line.Check(3));
    EXPECT_TRUE(MatchResultLog{.LogType = MatchLogType::Heal}.Check(3));
}

TEST(TeamHelper, UnknownHasNoFriendsAndNoEnemies) {
    using enum Team;
    using namespace TeamHelper;
    EXPECT_TRUE(IsAlly(Team1, Team1) && IsEnemy(Team1, Team2));
    EXPECT_FALSE(IsAlly(Unknown, Unknown) || IsEnemy(Team1, Unknown) || IsEnemy(Unknown, Team1));
    // Count is no real team, so it has no enemy and falls back to Unknown.
    EXPECT_EQ(GetEnemyTeam(Count), Unknown);
}
