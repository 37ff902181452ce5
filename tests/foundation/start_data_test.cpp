/*
 * Builds start data for a match from a list of teams and checks its JSON, the lookup of a player,
 * the team change for tutorials and the text for logs. One helper creates the players and another
 * reads their teams back, so a test can state both sides as plain lists. The JSON is compared as a
 * whole, which fixes member names, order and the numbers behind the enums. The last test sends a
 * command with mixed arguments through the same reader and writer.
 */
#include <gtest/gtest.h>

#include "engine/json/json.h"
#include "foundation/contracts/protocol.h"
#include "foundation/contracts/start_data.h"

using namespace Quarvel;
using namespace Engine;

namespace {

// Match ids count from 1 and account names from 0, both taken from the size before the player is
// added: the second player gets match id 2 and the account "p1".
StartData MatchOfTeams(std::initializer_list<Team> teams) {
    StartData data{.MatchId = "m"};
    for (Team team : teams)
        data.Players.push_back({.PlayerMatchId = static_cast<int>(data.Players.size()) + 1,
                                .PlayerId = fmt::format("p{0}", data.Players.size()),
                                .Team = team});
    return data;
}

std::vector<Team> TeamsOf(const StartData& data) {
    std::vector<Team> teams;
    for (auto& player : data.Players)
        teams.push_back(player.Team);
    return teams;
}

} // namespace

TEST(StartData, JsonKeepsMemberNamesAndOrder) {
    StartData data = MatchOfTeams({Team::Team2});
    // Zero is a valid tutorial id here: the text has "TutorialId":0 together with
    // "EnableTutorial":true.
    data.TutorialId = 0;
    data.ModifierData = {MatchModifierType::Fog, 12};
    data.Players[0].Heroes = {
        {.Id = 5, .PerkLevels = {{1, 2}}, .PerkData = {{PerkModifierType::WallHp, 0.5f}}}};
    const std::string text =
        R"({"MatchId":"m","Players":[{"PlayerMatchId":1,"PlayerId":"p0","SquadId":"","Team":2,"IsBot":false,"Name":"",)"
        R"("AvatarId":0,"BackgroundId":0,"LeagueId":0,"Rating":0,"Level":0,"DamageMultiplier":0,"FirstPeekHeroId":0,)"
        R"("Heroes":[{"Id":5,"Level":0,"SkinId":0,"VictoryPoseId":0,"WeaponSkinId":0,"PerkLevels":[{"Id":1,"Level":2}],)"
        R"("Abilities":[],"PerkData":[{"Modifier":232,"Value":0.5}]}]}],"LevelPresetId":0,"LevelId":0,"ModifierType":6,)"
        R"("IsLocal":false,"TutorialId":0,"EnableTutorial":true,"GameModeType":0,"GemData":{"Id":0,"GemsCount":0},)"
        R"("ModifierData":{"Type":6,"MechanicsObjectId":12}})";
    // Written without leaving out defaults, so zeros and empty strings are part of the expected
    // text.
    EXPECT_EQ(Json::Write(data), text);
    EXPECT_EQ(Json::Write(Json::Read<StartData>(text)), text);
    // ModifierType repeats the type inside ModifierData. When a text has only the outer one,
    // reading must carry it over to ModifierData.
    EXPECT_EQ(Json::Read<StartData>(R"({"ModifierType":6,"EnableTutorial":true})").ModifierData.Type,
              MatchModifierType::Fog);
}

TEST(StartData, FindsAPlayerByHisAccount) {
    StartData data = MatchOfTeams({Team::Team1, Team::Team2});
    EXPECT_EQ(data.FindPlayerMatchId("p1"), 2);
    // The lookup respects case. An unknown account gives 0, which can't be mistaken for a player
    // because the ids above start at 1.
    EXPECT_EQ(data.FindPlayerMatchId("P1"), 0);
}

TEST(StartData, ATutorialPutsTheHumanInTeam2) {
    using enum Team;
    StartData data = MatchOfTeams({Team2, Team1, Unknown, Team2});
    // The first player becomes a bot, so the first human is the second one, in Team1. He has to be
    // in Team2, therefore the teams swap for everybody and Unknown stays as it is.
    data.Players[0].IsBot = true;
    data.SetTutorial(7);
    EXPECT_EQ(TeamsOf(data), (std::vector{Team1, Team2, Unknown, Team1}));
    // He is in Team2 by now, so a second call must not swap back. The id 0 still leaves the
    // tutorial enabled.
    data.SetTutorial(0);
    EXPECT_EQ(TeamsOf(data), (std::vector{Team1, Team2, Unknown, Team1}));
    EXPECT_TRUE(data.EnableTutorial());
}

TEST(StartData, TextForLogs) {
    StartData data = MatchOfTeams({Team::Team1});
    // The empty name leaves two spaces before PlayerMatchId.
    EXPECT_EQ(data.ToString(), "StartData : LevelId = 0 LocalMatch = False\nPlayers:\n"
                               " PlayerId = p0 Team = Team1 Name =  PlayerMatchId = 1 IsBot = False");
}

TEST(Protocol, ACommandCarriesArgumentsOfAnyKind) {
    // The arguments mix a number, a string and an object with a null inside a list; the text must
    // come back unchanged, without any of them being converted.
    const std::string text =
        R"({"remote_command_id":3,"command_name":"give","command_args":[1,"a",{"b":[null]}]})";
    EXPECT_EQ(Json::Write(Json::Read<Protocol::RemoteCommand>(text)), text);
}
