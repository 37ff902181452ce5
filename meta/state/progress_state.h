// How far the player has come: his matches, quests and roads, and what the shop offers him.
#pragma once

#include "design_data/records/rule_enums.h"
#include "meta/state/counters_state.h"

namespace Quarvel::Meta {

struct GameModePriorities : StateRecord {
    StateMap<int> LevelPriorities;
    STATE_FIELDS(GameModePriorities, LevelPriorities);
};

/// What has waited longest has the highest priority, and is played next.
struct MatchState : StateRecord {
    StateValue<std::optional<std::string>> LastAppliedMatchId;
    StateMap<Meta::GameModePriorities> GameModePriorities;
    StateMap<int> ModifierPriorities;
    StateValue<bool> IgnoreLoseStreakDefense;
    StateValue<std::uint32_t> WinningHistoryBitmap; // the last match is bit 0
    STATE_FIELDS(MatchState, LastAppliedMatchId, GameModePriorities, ModifierPriorities,
                 IgnoreLoseStreakDefense, WinningHistoryBitmap);
};

struct QuestData : EntityData {
    StateValue<QuestState> State;
    StateValue<bool> IsPremium;
    STATE_FIELDS(QuestData, State, IsPremium, Id, CounterCollection, CounterPoolCollection);
};

// Stored documents and the backend's hashes spell two keys here with a Cyrillic letter.

struct QuestContainer : StateRecord {
    StateMap<QuestData> QuestCollection;
    STATE_FIELDS(QuestContainer, FIELD_AS(QuestCollection, "quest_\u0441ollection"));
};

struct QuestsState : StateRecord {
    StateMap<QuestData> DailyCollection;
    StateMap<QuestContainer> Weeks;          // from 1
    StateMap<QuestData> CurrentCareerQuests; // by hero
    STATE_FIELDS(QuestsState, FIELD_AS(DailyCollection, "daily_\u0441ollection"), Weeks, CurrentCareerQuests);
};

/// For each track the points of the last level that was claimed.
struct RoadState : StateRecord {
    StateValue<std::optional<int>> LastClaimedRewardPoints;
    StateValue<std::optional<int>> LastClaimedPremiumRewardPoints;
    STATE_FIELDS(RoadState, LastClaimedRewardPoints, LastClaimedPremiumRewardPoints);
};

struct RoadsState : StateRecord {
    StateMap<RoadState> RoadCollection;
    STATE_FIELDS(RoadsState, RoadCollection);
};

/// What a product that is drawn or chosen stands for until its category is refreshed. `Id` is the product
/// that the category lists.
struct ProductState : EntityData {
    int SubProductId = 0;
    int AdditionalContext = 0; // the hero whose cards are sold
    STATE_FIELDS(ProductState, SubProductId, AdditionalContext, Id, CounterCollection, CounterPoolCollection);
};

struct ProductCategoryState : EntityData {
    StateMap<ProductState> Products;
    STATE_FIELDS(ProductCategoryState, Products, Id, CounterCollection, CounterPoolCollection);
};

struct ShopState : StateRecord {
    StateMap<ProductCategoryState> Categories;
    STATE_FIELDS(ShopState, Categories);
};

// Compiled once, in state_maps.cpp.
extern template class StateMap<GameModePriorities>;
extern template class StateMap<QuestData>;
extern template class StateMap<QuestContainer>;
extern template class StateMap<RoadState>;
extern template class StateMap<ProductState>;
extern template class StateMap<ProductCategoryState>;

} // namespace Quarvel::Meta
