/*
 * Gives each valid player a first hero, going through the players in order and keeping a set of
 * taken heroes for each team. Opponents may therefore begin with the same hero.
 */
#include "foundation/contracts/first_heroes.h"

#include <map>
#include <set>

#include "engine/core/log.h"
#include "engine/random/random.h"

namespace Quarvel {

namespace {

int PickHero(const StartPlayerData& player, const std::set<int>& taken) {
    std::vector<int> playable, free;
    for (const StartHeroData& hero : player.Heroes) {
        if (hero.Level < 1) continue;
        playable.push_back(hero.Id);
        if (!taken.contains(hero.Id)) free.push_back(hero.Id);
    }
    // Once teammates hold all his playable heroes, a duplicate is accepted: his present choice if
    // he has one, else his first playable hero, or 0 if he has none.
    if (!free.empty()) return free[Engine::Random::Range(0, static_cast<int>(free.size()))];
    if (player.FirstPeekHeroId != 0) return player.FirstPeekHeroId;
    return playable.empty() ? 0 : playable.front();
}

} // namespace

void ChooseFirstHeroes(StartData& data) {
    using Engine::Log::Error;
    std::map<Team, std::set<int>> taken;
    for (StartPlayerData& player : data.Players) {
        if (player.Heroes.empty()) {
            Error("Player id = {0} name = {1} missing heroes", player.PlayerId, player.Name);
        } else if (player.Team != Team::Team1 && player.Team != Team::Team2) {
            Error("Player id = {0} name = {1} team = {2}", player.PlayerId, player.Name,
                  Engine::EnumText(player.Team));
        } else {
            std::set<int>& others = taken[player.Team];
            // An earlier teammate goes first: if both come with hero 7, the second is given
            // another where he can.
            if (player.FirstPeekHeroId == 0 || others.contains(player.FirstPeekHeroId))
                player.FirstPeekHeroId = PickHero(player, others);
            others.insert(player.FirstPeekHeroId);
        }
    }
}

} // namespace Quarvel
