/*
 * Keeps what is known about each network id of a match and answers questions about it. The Bind
 * methods fill two maps: one holds the start record of each player, the other an entity for
 * whatever else is known of an id. A player can stand in both, with his name and squad in the
 * first and his team and heroes in the second. Writing creates a missing entity, reading goes
 * through Of and creates nothing, so a question about an unknown id leaves no trace.
 */
#include "presentation/match/network_id_helper.h"

#include "engine/core/log.h"

namespace Quarvel {

namespace Log = Engine::Log;

// One shared empty entity stands in for each unknown id. It is static because callers get
// references into it, such as its empty lists, which must outlive the call.
const NetworkIdHelper::Entity& NetworkIdHelper::Of(int networkId) const {
    static const Entity unknown;
    auto found = _entities.find(networkId);
    return found == _entities.end() ? unknown : found->second;
}

void NetworkIdHelper::BindPlayerData(int networkId, const StartPlayerData& player, int logNetworkId) {
    _playerData[networkId] = {player.Name, logNetworkId, player.SquadId, player.FirstPeekHeroId};
}

// The first owner stays: bind entity 40 to player 3 and then to player 5, and it still belongs to
// 3.
void NetworkIdHelper::BindPlayerOwnership(int playerNetworkId, int entityNetworkId) {
    std::optional<int>& owner = _entities[entityNetworkId].Owner;
    if (!owner) owner = playerNetworkId;
}

// An id of 0 means that the record names no skin. Hero 7 with skin 0 and weapon skin 21 gets looks
// 7 and the outfit {21}; with skin 12 he gets looks 12 and {12, 21}. Each call adds to the lists,
// so a hero bound twice would be listed twice.
void NetworkIdHelper::BindHero(int playerNetworkId, const StartHeroData& hero, int heroNetworkId) {
    _entities[playerNetworkId].Heroes.push_back(heroNetworkId);
    _entities[heroNetworkId].HeroId = hero.Id;
    _entities[heroNetworkId].LooksId = hero.SkinId != 0 ? hero.SkinId : hero.Id;
    for (int itemId : {hero.SkinId, hero.WeaponSkinId})
        if (itemId != 0) _entities[heroNetworkId].Outfit.push_back(itemId);
}

// Links both ways, since GetParent goes from the ability to its hero and TryGetHeroUltimateId from
// the hero to his abilities.
void NetworkIdHelper::BindAbility(int abilityId, int abilityNetworkId, int heroNetworkId) {
    _entities[abilityNetworkId].AbilityId = abilityId;
    _entities[abilityNetworkId].Parent = heroNetworkId;
    _entities[heroNetworkId].Abilities.push_back(abilityNetworkId);
}

std::vector<int> NetworkIdHelper::PlayerIds() const {
    std::vector<int> ids;
    for (const auto& [id, player] : _playerData)
        ids.push_back(id);
    return ids;
}

std::vector<int> NetworkIdHelper::PlayerLogIds() const {
    std::vector<int> ids;
    for (const auto& [id, player] : _playerData)
        ids.push_back(player.LogNetworkId);
    return ids;
}

std::string NetworkIdHelper::GetPlayerName(int networkId) const {
    if (IsPlayer(networkId)) return _playerData.at(networkId).Name;
    constexpr const char* name = "Player";
    Log::Warning("Player with networkId = {0} set no name! Using default \"{1}\"", networkId, name);
    return name;
}

std::string NetworkIdHelper::GetSquadId(int playerNetworkId) const {
    return IsPlayer(playerNetworkId) ? _playerData.at(playerNetworkId).SquadId : "";
}

// An unknown team comes back as Team1, so only the error line tells it from a real one.
Team NetworkIdHelper::GetTeam(int networkId) const {
    if (!Of(networkId).Team) Log::Error("Team for networkId = {0} not found!", networkId);
    return Of(networkId).Team.value_or(Team::Team1);
}

const std::vector<int>& NetworkIdHelper::GetPlayerHeroes(int playerNetworkId) const {
    const std::vector<int>& heroes = Of(playerNetworkId).Heroes;
    if (heroes.empty()) Log::Error("Hero list in playerid = {0} not found!", playerNetworkId);
    return heroes;
}

// The record names the hero by his design id, while the result is a network id. With FirstHeroId 7
// and heroes 41 and 42, whose design ids are 5 and 7, it is 42.
int NetworkIdHelper::GetFirstHero(int playerNetworkId) const {
    const auto player = _playerData.find(playerNetworkId);
    if (player == _playerData.end()) return 0;
    const std::vector<int>& heroes = Of(playerNetworkId).Heroes;
    const auto first =
        std::ranges::find(heroes, player->second.FirstHeroId, [&](int hero) { return GetHeroId(hero); });
    return first == heroes.end() ? 0 : *first;
}

// Returns the ability's network id, not its design id. An ability without data costs an error line
// and is passed over.
std::optional<int> NetworkIdHelper::TryGetHeroUltimateId(int heroNetworkId) const {
    for (int ability : GetHeroAbilitiesIds(heroNetworkId)) {
        const AbilityPresentationData* data = TryGetAbilityData(GetAbilityId(ability));
        if (data && data->IsUltimateAbility) return ability;
    }
    return std::nullopt;
}

std::optional<int> NetworkIdHelper::TryGetOwnerPlayerNetworkId(int networkId, bool printError) const {
    if (printError && !Of(networkId).Owner)
        Log::Error("Failed to get owner player network ID for {0}", networkId);
    return Of(networkId).Owner;
}

const AbilityPresentationData* NetworkIdHelper::TryGetAbilityData(int abilityId) const {
    if (auto found = _abilityCollection.find(abilityId); found != _abilityCollection.end())
        return &found->second;
    Log::Error("Config for ability {0} not found!", abilityId);
    return nullptr;
}

// Default settings come back both for an unknown ability and for one without a laser; the unknown
// one logs two errors, the first from TryGetAbilityData.
LaserWeaponVisualSettings NetworkIdHelper::GetLaserSettings(int abilityId) const {
    if (const AbilityPresentationData* data = TryGetAbilityData(abilityId); data && data->Laser)
        return *data->Laser;
    Log::Error("Config for ability {0} no type settings = {1}", abilityId, "LaserWeaponVisualSettings");
    return {};
}

} // namespace Quarvel
