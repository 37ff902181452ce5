/*
 * Copies a hero's authored perks, in their order, into the contract's type, and finds heroes by
 * id.
 */
#include "foundation/settings/player_spawner.h"

namespace Quarvel {

std::vector<Perk> PlayerSpawner::HeroData::GetPerks() const {
    std::vector<Perk> perks;
    for (const PerkLevel& perk : PerkLevels)
        perks.push_back({perk.PerkId, perk.Level});
    return perks;
}

const PlayerSpawner::HeroData* PlayerSpawner::GetHeroData(int heroId) const {
    auto hero = std::find_if(Heroes.begin(), Heroes.end(), [&](auto& data) { return data.HeroId == heroId; });
    // Points into Heroes, so it holds only until that vector changes.
    return hero == Heroes.end() ? nullptr : &*hero;
}

} // namespace Quarvel
