/*
 * Answers questions about a finished match from its list of player results and writes the match as
 * one line of text. The lookup by account id is shared: Won builds on GetData, and the text of the
 * match is put together from the texts of its logs and players.
 */
#include "foundation/contracts/result_data.h"

#include <fmt/format.h>

namespace Quarvel {

using Engine::EnumText;

// The early return keeps an empty list from dividing zero by zero. Ratings 1000 and 1001 give
// 1000.5, since the sum is a double.
float ResultData::AvgTeamRating() const {
    if (PlayerResults.empty()) return 0;
    double sum = 0;
    for (const PlayerResultData& player : PlayerResults)
        sum += player.Rating;
    return static_cast<float>(sum / static_cast<double>(PlayerResults.size()));
}

// The pointer leads into PlayerResults, so it is valid only until that vector changes or the
// record goes away.
const ResultData::PlayerResultData* ResultData::GetData(std::string_view playerId) const {
    auto player = std::ranges::find(PlayerResults, playerId, &PlayerResultData::PlayerId);
    return player == PlayerResults.end() ? nullptr : &*player;
}

// An account that did not play has not won.
bool ResultData::Won(std::string_view playerId) const {
    const PlayerResultData* player = GetData(playerId);
    return player && player->Team == WinnerTeam;
}

std::string ResultData::ToString() const {
    std::string text =
        fmt::format("{{Type: {0},WinnerTeam: {1},LevelId: {2},Team1Score: {3},Team2Score: {4},",
                    EnumText(Type), EnumText(WinnerTeam), LevelId, Team1Score, Team2Score);
    // An empty list is left out together with its label. Each item is followed by a comma, the
    // last one too, as in "PlayerResults: [{...},]".
    auto addAll = [&](std::string_view label, const auto& items) {
        if (items.empty()) return;
        text += fmt::format("{0}: [", label);
        for (const auto& item : items)
            text += item.ToString() + ",";
        text += "]";
    };
    addAll("BattleLogs", BattleLogs);
    addAll("PlayerResults", PlayerResults);
    return text + "}";
}

std::string ResultData::PlayerResultData::ToString() const {
    return fmt::format("{{PlayerId: {0},Team: {1},Name: {2},AvatarId: {3},BackgroundId: {4},Level: {5},"
                       "LastUsedHeroId: {6},Eliminations: {7},Assists: {8},Deaths: {9},}}",
                       PlayerId, EnumText(Team), Name, AvatarId, BackgroundId, Level, LastUsedHeroId,
                       Eliminations, Assists, Deaths);
}

} // namespace Quarvel
