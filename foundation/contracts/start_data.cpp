/*
 * Looks up players of a match that is about to begin, turns it into a tutorial and describes it
 * for the log. All of it works on the Players list in place, so a change of teams shows in later
 * lookups and texts.
 */
#include "foundation/contracts/start_data.h"

#include <fmt/format.h>

#include "foundation/contracts/team_helper.h"

namespace Quarvel {

int StartData::FindPlayerMatchId(std::string_view playerId) const {
    auto player = std::ranges::find(Players, playerId, &StartPlayerData::PlayerId);
    return player == Players.end() ? 0 : player->PlayerMatchId;
}

// The first player who is not a bot decides. If he is in Team2 already, or there is none, only the
// id is set; otherwise all players change sides together, which keeps opponents opposed. A second
// call therefore does not swap the teams back.
void StartData::SetTutorial(int id) {
    TutorialId = id;
    auto human = std::ranges::find(Players, false, &StartPlayerData::IsBot);
    if (human == Players.end() || human->Team == Team::Team2) return;
    for (StartPlayerData& player : Players)
        player.Team = TeamHelper::GetEnemyTeam(player.Team);
}

std::string StartData::ToString() const {
    auto flag = [](bool value) { return value ? "True" : "False"; };
    std::string text =
        fmt::format("StartData : LevelId = {0} LocalMatch = {1}\nPlayers:", LevelId, flag(IsLocal));
    for (const StartPlayerData& player : Players)
        text += fmt::format("\n PlayerId = {0} Team = {1} Name = {2} PlayerMatchId = {3} IsBot = {4}",
                            player.PlayerId, Engine::EnumText(player.Team), player.Name, player.PlayerMatchId,
                            flag(player.IsBot));
    return text;
}

} // namespace Quarvel
