// The client sees a match as network ids. This says what they are: the configs fill it in while the views are
// made, and everybody reads it. An id that isn't known gives a harmless answer, never an exception.
#pragma once

#include <map>

#include "engine/core/ordered_map.h"
#include "foundation/characters/weapon.h"
#include "foundation/contracts/match_types.h"
#include "foundation/contracts/start_data.h"

namespace Quarvel {

/// Of a kind of ability.
struct AbilityPresentationData {
    WeaponType Type = WeaponType::None;
    int SlotId = 0;
    bool IsUltimateAbility = false;
    bool IsToggleableAbility = false;
    bool NeedsTarget = false;
    std::optional<LaserWeaponVisualSettings> Laser;
};

class NetworkIdHelper {
public:
    // 0 where the level has none.
    int EnvironmentNetworkId = 0;
    int CapturePointNetworkId = 0;
    int GemGrabSpawnerNetworkId = 0;
    Quarvel::GameModeType GameModeType = Quarvel::GameModeType::None;
    MatchModifierType MatchModifier = MatchModifierType::None;
    std::map<int, int> TauntSlots;

    void BindPlayerData(int networkId, const StartPlayerData& player, int logNetworkId);
    void BindTeam(int networkId, Team team) { _entities[networkId].Team = team; }
    void BindPlayerOwnership(int playerNetworkId, int entityNetworkId);
    void BindHero(int playerNetworkId, const StartHeroData& hero, int heroNetworkId);
    void BindAbility(int abilityId, int abilityNetworkId, int heroNetworkId);
    void BindConsumable(int consumableId, int networkId) { _entities[networkId].ConsumableId = consumableId; }
    void BindParent(int networkId, int parentNetworkId) { _entities[networkId].Parent = parentNetworkId; }
    void BindHeroBodyStateSettings(int heroNetworkId, float standupTime) {
        _entities[heroNetworkId].StandupTime = standupTime;
    }
    void AddAbilityData(int abilityId, AbilityPresentationData data) {
        _abilityCollection[abilityId] = std::move(data);
    }

    /// In the order of the start record.
    std::vector<int> PlayerIds() const;
    std::vector<int> PlayerLogIds() const;
    bool IsPlayer(int networkId) const { return _playerData.contains(networkId); }
    std::string GetPlayerName(int networkId) const;
    std::string GetSquadId(int playerNetworkId) const;
    Team GetTeam(int networkId) const;

    // The ids that the game's design knows them by; -1 for an entity that is none.
    int GetHeroId(int heroNetworkId) const { return Of(heroNetworkId).HeroId; }
    int GetAbilityId(int abilityNetworkId) const { return Of(abilityNetworkId).AbilityId; }
    int GetConsumableId(int consumableNetworkId) const { return Of(consumableNetworkId).ConsumableId; }
    int GetHeroOrConsumableId(int networkId) const {
        return std::max(GetHeroId(networkId), GetConsumableId(networkId));
    }

    /// What has his looks in the content: his skin, or he himself where the start record names none.
    int GetLooksId(int heroNetworkId) const { return Of(heroNetworkId).LooksId; }
    /// His skin and that of his weapon, as far as the start record names them.
    const std::vector<int>& GetOutfit(int heroNetworkId) const { return Of(heroNetworkId).Outfit; }

    const std::vector<int>& GetPlayerHeroes(int playerNetworkId) const;
    /// Whom the player enters the match with, unless he takes another; 0 if that isn't known.
    int GetFirstHero(int playerNetworkId) const;
    const std::vector<int>& GetHeroAbilitiesIds(int heroNetworkId) const {
        return Of(heroNetworkId).Abilities;
    }
    std::optional<int> TryGetHeroUltimateId(int heroNetworkId) const;
    float GetHeroStandupTime(int heroNetworkId) const { return Of(heroNetworkId).StandupTime; }
    /// An ability's hero; the ability or consumable that a consumable comes from; else 0.
    int GetParent(int networkId) const { return Of(networkId).Parent; }
    /// A player doesn't own himself.
    std::optional<int> TryGetOwnerPlayerNetworkId(int networkId, bool printError) const;

    /// Null, after an error line, for an ability that nobody in the match has.
    const AbilityPresentationData* TryGetAbilityData(int abilityId) const;
    LaserWeaponVisualSettings GetLaserSettings(int abilityId) const;

private:
    struct PlayerData {
        std::string Name;
        int LogNetworkId = 0;
        std::string SquadId;
        int FirstHeroId = 0;
    };
    struct Entity {
        std::optional<Quarvel::Team> Team;
        std::optional<int> Owner;
        int Parent = 0;
        int HeroId = -1, LooksId = -1, AbilityId = -1, ConsumableId = -1;
        std::vector<int> Heroes, Abilities, Outfit;
        float StandupTime = 0;
    };

    const Entity& Of(int networkId) const;

    Engine::OrderedMap<int, PlayerData> _playerData;
    std::unordered_map<int, Entity> _entities;
    std::map<int, AbilityPresentationData> _abilityCollection;
};

} // namespace Quarvel
