// How a player becomes entities: himself, his heroes, their abilities, and what these throw, blow up and
// leave behind.
#pragma once

#include <fmt/format.h>

#include "foundation/configs/shared_config.h"

namespace Quarvel {

// The id behind Meta() is the constant BattlePlayerConfigId, so all players come from one template
// and differ only by their InitData.
class PlayerConfig : public BaseSharedConfig<PlayerSharedEntityComponent> {
public:
    // MatchCreator fills this by position, and the two drawn ids land in NetworkId and
    // PlayerLogNetworkId in that order. Moving a field means changing CreatePlayer too.
    struct InitData {
        int NetworkId = 0;
        StartPlayerData Player;
        int PlayerLogNetworkId = 0; ///< of the entity with his match log
        // From slot, counted from 0, to taunt id, in the order of HardCodeIds::TauntIds.
        std::map<int, int> TauntSlots;
        std::string Postfix() const { return std::to_string(NetworkId); }
    };
};

class HeroConfig : public BaseSharedConfig<HeroSharedEntityComponent> {
public:
    struct InitData {
        int NetworkId = 0;
        int PlayerNetworkId = 0;
        // Qualified because the member takes the name of its own type inside the struct.
        Quarvel::Team Team = Quarvel::Team::Unknown;
        float DamageMultiplier = 0;
        StartHeroData StartData;
        float SkeletonVerticalOffset = 0;
        // Hero 9 of player 4 gives "4_9".
        std::string Postfix() const { return fmt::format("{0}_{1}", PlayerNetworkId, NetworkId); }
        // Refers into StartData, so the result must not outlive this InitData.
        const std::vector<StartPerkData>& PerkData() const { return StartData.PerkData; }
    };

    float SkeletonVerticalOffset() const { return _skeletonVerticalOffset; }

private:
    float _skeletonVerticalOffset = 0;
    FIELDS(HeroConfig, _skeletonVerticalOffset);
};

class AbilityConfig : public BaseSharedConfig<AbilitySharedEntityComponent> {
public:
    // CreateAbility names the fields when it fills them, and C++ wants such initialisers in the
    // order of declaration.
    struct InitData {
        int NetworkId = 0;
        Quarvel::StartHeroData StartHeroData;
        std::optional<StartAbilityData> StartData; ///< none when the hero's record doesn't list the ability
        int PlayerNetworkId = 0;
        int HeroNetworkId = 0;
        int AbilityId = 0;
        int Order = 0; ///< among the hero's abilities
        bool IsUltimate = false;
        bool IsToggleable = false;
        int SlotId = 0;
        std::string Postfix() const {
            return fmt::format("{0}_{1}_{2}", PlayerNetworkId, HeroNetworkId, NetworkId);
        }
        // Returns a copy, unlike the hero's PerkData(), because the empty list has no member to
        // refer to.
        std::vector<StartPerkData> PerkData() const {
            return StartData ? StartData->PerkData : std::vector<StartPerkData>();
        }
    };

    float GetCooldown() const { return _cooldown; }
    // -1 for an ability that doesn't stack
    int GetStackCount() const { return _stackAbility ? _stackCount : -1; }
    int GetStartStackCount() const { return _stackAbility ? _startStackCount : -1; }
    // With the defaults this gives -1 and not 3, since _stackAbility is false.
    float GetStackCooldown() const { return _stackAbility ? _stackCooldown : -1; }
    bool ToggleableAbility() const { return _toggleableAbility; }
    bool UltimateAbility() const { return _ultimateAbility; }
    float ChargePerSecond() const { return _chargePerSecond; }
    float ChargePerDamage() const { return _chargePerDamage; }
    bool ChargeAvailableWhileCooldown() const { return _chargeAvailableWhileCooldown; }
    // The field defaults to 1 even where no consumable is linked. The check on Meta() turns that
    // into 0, and CreateAbility relies on it to skip its loop.
    int MaxConsumablesAmount() const { return Meta().Consumable > 0 ? _maxConsumablesAmount : 0; }

private:
    float _cooldown = 4;
    // While this is false, the getters hide the three stack fields behind -1.
    bool _stackAbility = false;
    int _stackCount = 1;
    int _startStackCount = 1;
    float _stackCooldown = 3;
    bool _toggleableAbility = false;
    bool _ultimateAbility = false;
    float _chargePerSecond = 0;
    float _chargePerDamage = 0;
    bool _chargeAvailableWhileCooldown = false;
    int _maxConsumablesAmount = 1;
    FIELDS(AbilityConfig, _cooldown, FIELD_WAS(_stackAbility, "_stackAbil"), _stackCount, _startStackCount,
           _stackCooldown, _toggleableAbility, _ultimateAbility, _chargePerSecond, _chargePerDamage,
           _chargeAvailableWhileCooldown, _maxConsumablesAmount);
};

/// On an ability whose consumables split into others.
class ISubConsumablesDataProvider {
public:
    virtual ~ISubConsumablesDataProvider() = default;
    // Applies to each kind of sub-consumable: with two kinds, a result of 3 makes six parts. Below
    // 1 the SpawnAmount of each kind counts.
    virtual int ChildrenAmount() const = 0;
};

class ConsumableConfig : public BaseSharedConfig<ConsumableSharedEntityComponent> {
public:
    // CreateConsumable unpacks this into an id and an amount, so the order of the two matters, and
    // another data member would break that loop.
    struct SubConsumableInfo {
        int Consumable = 0; ///< the id of its template
        int SpawnAmount = 0;
        FIELDS(SubConsumableInfo, Consumable, SpawnAmount);
    };
    /// What a consumable has from the ability or consumable that it comes from.
    struct IncomingInitData {
        // The ability's id for a consumable that it makes itself, and the id of the consumable
        // above for a part.
        int ParentNetworkId = 0;
        int SubConsumablesAmountOverride = 0; ///< of each kind of sub-consumable; 0 leaves it to their config
        int PlayerNetworkId = 0;
        int HeroNetworkId = 0;
        Quarvel::Team Team = Quarvel::Team::Unknown;
        std::vector<StartPerkData> PerkData;
    };
    struct InitData {
        int NetworkId = 0;
        int ConsumableId = 0;
        int ParentNetworkId = 0;
        int PlayerNetworkId = 0;
        int HeroNetworkId = 0;
        Quarvel::Team Team = Quarvel::Team::Unknown;
        std::vector<StartPerkData> PerkData;
        std::string Postfix() const { return fmt::format("{0}_{1}", PlayerNetworkId, HeroNetworkId); }
    };

    // The order of the entries is the order in which their parts draw network ids.
    std::vector<SubConsumableInfo> _subConsumables;
    FIELDS(ConsumableConfig, _subConsumables);
};

class ExplosionConfig : public BaseSharedConfig<ExplosionSharedEntityComponent> {
public:
    struct InitData {
        int NetworkId = 0;
        int PlayerNetworkId = 0;
        int HeroNetworkId = 0;
        int ExplosionId = 0;
        int ExplosionSourceNetworkId = 0; ///< of the hero, ability or consumable that explodes
        std::string Postfix() const { return std::to_string(NetworkId); }
    };
};

class RagdollConfig : public BaseSharedConfig<RagdollSharedEntityComponent> {
public:
    // The hero's id stands before the player's here, the reverse of the other InitData types that
    // hold both; CreateRagdoll fills the fields by position.
    struct InitData {
        int NetworkId = 0;
        int HeroNetworkId = 0;
        int PlayerNetworkId = 0;
        // CreateRagdoll puts the id of the ragdoll's template here.
        int PresentationId = 0;
        StartHeroData StartData;
        // A hero has one ragdoll, so the ids of player and hero are enough to tell it apart.
        std::string Postfix() const { return fmt::format("{0}_{1}", PlayerNetworkId, HeroNetworkId); }
    };
};

} // namespace Quarvel
