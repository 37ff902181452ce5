// What the game between matches hands to those who show it: the rewards of a command, the outcome of a match,
// the choice of the next one, and the player's heroes for analytics.
#pragma once

#include <variant>

#include "design_data/records/rule_enums.h"
#include "foundation/contracts/index_entity.h"

namespace Quarvel {

namespace Design {
struct StaticData;
}

struct CounterRewardResult {
    int CounterId = 0;
    int Amount = 0;
    bool operator==(const CounterRewardResult&) const = default;
};
struct CurrencyRewardResult {
    int CurrencyId = 0;
    int Amount = 0;
    bool operator==(const CurrencyRewardResult&) const = default;
};
struct HeroRewardResult {
    int HeroId = 0;
    bool operator==(const HeroRewardResult&) const = default;
};
struct PerkRewardResult {
    int PerkId = 0;
    bool operator==(const PerkRewardResult&) const = default;
};
struct CosmeticsRewardResult {
    int CosmeticsItemId = 0;
    bool operator==(const CosmeticsRewardResult&) const = default;
};

using RewardResult = std::variant<CounterRewardResult, CurrencyRewardResult, HeroRewardResult,
                                  PerkRewardResult, CosmeticsRewardResult>;
std::string ToString(const RewardResult& reward);

struct RewardContainer {
    RewardResult OriginalReward;
    std::optional<RewardResult> ReplacementReward; // what a duplicate became
    bool IsSpecial = false;

    const RewardResult& Reward() const { return ReplacementReward ? *ReplacementReward : OriginalReward; }
    std::string ToString() const;
    bool operator==(const RewardContainer&) const = default;
};

struct RewardCommandResult {
    std::vector<RewardContainer> Containers;

    bool IsEmpty() const { return Containers.empty(); }
    static RewardCommandResult Empty() { return {}; }
};

struct CounterValueChange {
    IndexEntity Entity; // none for the player's own counters
    int AdditionalId = 0;
    int CounterId = 0;
    std::int64_t From = 0;
    std::int64_t To = 0;
    bool operator==(const CounterValueChange&) const = default;
};

struct MatchResult {
    struct Reward {
        int TypeId = 0;
        int Value = 0;        // after its limit
        int UsedDoublers = 0; // as much was paid once more
        bool operator==(const Reward&) const = default;
    };

    /// What went to this counter or currency. Throws for a reward whose type is unknown or has no target.
    int GetRewardsSum(int entityId, const Design::StaticData& staticData, bool withDoublers) const;

    std::vector<Reward> Rewards;
    std::vector<CounterValueChange> CountersChanges;
    Quarvel::MatchResultType MatchResultType{};
};

struct PlayerMatchStartParams {
    int PresetId = 0;
    int LevelId = 0;
    int ModeAndLevelPriority = 0;
    int ModifierId = 0;
    int ModifierPriority = 0;
    bool Pve = false;
    FIELDS(PlayerMatchStartParams, PresetId, LevelId, ModeAndLevelPriority, ModifierId, ModifierPriority,
           Pve);
};

/// Is written as the list of its heroes, with names and without ids.
struct HeroDataCollection {
    struct Data {
        int Id = 0;
        int Level = 0;
        std::optional<std::vector<Data>> Collection;
        std::string Name;
        FIELDS(Data, Name, Level, Collection);
    };
    using PerkData = Data;
    struct HeroData : Data {
        std::vector<PerkData> Perks;
        FIELDS_OF(HeroData, Data, Perks);
    };

    const std::vector<HeroData>& JsonRoot() const { return Heroes; }
    void InitNames(const std::map<int, std::string>& techNames);

    std::vector<HeroData> Heroes;
};

} // namespace Quarvel

template<>
struct Engine::WrittenAs<Quarvel::HeroDataCollection> {
    using Form = std::vector<Quarvel::HeroDataCollection::HeroData>;
    static const Form& Save(const Quarvel::HeroDataCollection& value) { return value.JsonRoot(); }
    static void Load(const Form& form, Quarvel::HeroDataCollection& value) { value.Heroes = form; }
};
