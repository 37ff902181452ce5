/*
 * Loads the packaged levels and templates, and turns a JSON start record into checked StartData.
 * ReadStartData reads the text, parses it and passes the players to FindFault, which stops at the
 * first fault. An unreadable file, a parse error or a fault is thrown as a runtime_error that
 * names the path.
 */
#include "app/match_content.h"

#include <set>

#include "engine/core/text_files.h"
#include "engine/json/json.h"
#include "simulation/modes/match_result_data.h"

namespace Quarvel {

namespace Assets = Engine::Assets;

namespace {

/// Empty when they can play a match.
std::string FindFault(const std::vector<StartPlayerData>& players) {
    // The limit is the result's own, so a record is refused before the match when its result
    // couldn't hold the players.
    constexpr std::size_t most = Gameplay::Core::Logic::MatchResultData::MaxPlayers;
    if (players.empty()) return "no players";
    if (players.size() > most)
        return fmt::format("{0} players, but a result holds only {1}", players.size(), most);
    std::set<int> matchIds;
    std::set<std::string> accounts;
    for (const StartPlayerData& player : players) {
        int id = player.PlayerMatchId;
        // The second of insert is false when the id is already there: ids 3, 5, 3 end at the third
        // player.
        if (!matchIds.insert(id).second) return fmt::format("the PlayerMatchId {0} twice", id);
        if (!accounts.insert(player.PlayerId).second)
            return fmt::format("the PlayerId \"{0}\" twice", player.PlayerId);
        if (player.Team != Team::Team1 && player.Team != Team::Team2)
            return fmt::format("no team for player {0}", id);
        // Levels 0 and 1 pass, 0 and 0 don't. An empty hero list is refused too, as none_of is
        // true for it.
        if (std::ranges::none_of(player.Heroes, [](const StartHeroData& hero) { return hero.Level >= 1; }))
            return fmt::format("no hero of level 1 or more for player {0}", id);
    }
    return {};
}

} // namespace

MatchContent MatchContent::Load() {
    return {Assets::Require<CoreConfigLogicStorage>("Data/Levels"),
            Assets::Require<CoreConfigPresentationStorage>("Data/Templates")};
}

StartData ReadStartData(const std::string& file) {
    // Kept apart from the argument, so that the messages below name the packaged record when no
    // file was given.
    std::filesystem::path path = file;
    if (file.empty()) path = Assets::Root() / "Matches" / "Arena.json";
    auto text = Engine::ReadText(path);
    if (!text) throw std::runtime_error("can't read " + path.string());
    StartData data;
    try {
        data = Engine::Json::Read<StartData>(*text);
    } catch (const Engine::Json::Error& error) {
        throw std::runtime_error(path.string() + ": " + error.what());
    }
    if (std::string fault = FindFault(data.Players); !fault.empty())
        throw std::runtime_error(path.string() + " has " + fault);
    return data;
}

} // namespace Quarvel
