// The numbers that rules keep and read: counters, limits that refill with time, and constants.
#pragma once

#include "design_data/records/rules.h"

namespace Quarvel {

enum class CounterSubType { None, Time };
ENUM_NAMES(CounterSubType, None, Time);

/// The fixed roles for which code needs a counter.
enum class CounterLabelType {
    Vip,
    Rating,
    MaxRating,
    MatchCount,
    Tutorial = 5,
    Hero,
    CareerNode,
    TemporaryCounter,
    QuestVisualProgress,
    CurrentDeltaPurpose,
    ProgressOnPurposeSet,
    SeasonTokens,
    Avatar,
    CardBackground,
    HeroSkin,
    HeroVictoryPose,
    CurrencyAmount,
    TotalUsdSpend,
    HeroWeaponSkin,
    LastPlayedHero,
    QuestSquad
};
ENUM_NAMES(CounterLabelType, Vip, Rating, MaxRating, MatchCount, Tutorial, Hero, CareerNode, TemporaryCounter,
           QuestVisualProgress, CurrentDeltaPurpose, ProgressOnPurposeSet, SeasonTokens, Avatar,
           CardBackground, HeroSkin, HeroVictoryPose, CurrencyAmount, TotalUsdSpend, HeroWeaponSkin,
           LastPlayedHero, QuestSquad);

namespace Design {

struct Counter {
    std::int64_t DefaultValue = 0; // for code that reads the player's counter; rules read an absent one as 0
    CounterSubType Type{};
    bool SendAnalytics = false;
    int Id = 0;
    FIELDS(Counter, DefaultValue, Type, SendAnalytics, Id);
};

struct Limit {
    int MaxValue = 0;
    int RefillSeconds = 0;
    int RefillValue = 0;
    int Id = 0;
    FIELDS(Limit, MaxValue, RefillSeconds, RefillValue, Id);
};

struct Constant {
    int Value = 0;
    int Id = 0;
    FIELDS(Constant, Value, Id);
};

/// One entity, in spite of the name.
struct ConstantCollection {
    Box<LinkEntity> Value;
    int Id = 0;
    FIELDS(ConstantCollection, Value, Id);
};

struct ConstantListCollection {
    Box<LinkEntityCollection> Value;
    int Id = 0;
    FIELDS(ConstantListCollection, Value, Id);
};

struct ConstantMapCollection {
    Box<LinkEntityMap> Value;
    int Id = 0;
    FIELDS(ConstantMapCollection, Value, Id);
};

struct CounterLabel {
    CounterLabelType Type{};
    Link<EntityType::Counter> CounterId;
    FIELDS(CounterLabel, Type, CounterId);
};

struct CounterSettings {
    std::vector<CounterLabel> CounterTypeCollection; // of two with one type the first holds
    FIELDS(CounterSettings, CounterTypeCollection);
};

struct CountersStatic {
    Entities<EntityType::Counter, Counter> CounterCollection;
    Entities<EntityType::Limit, Limit> LimitCollection;
    Entities<EntityType::Constant, Constant> ConstantCollection;
    Entities<EntityType::ConstantCollection, Design::ConstantCollection> ConstantEntityCollection;
    Entities<EntityType::ConstantListCollection, ConstantListCollection> ConstantEntityListCollection;
    Entities<EntityType::ConstantMapCollection, ConstantMapCollection> ConstantEntityMap;
    Box<CounterSettings> Settings;
    FIELDS(CountersStatic, CounterCollection, LimitCollection, ConstantCollection, ConstantEntityCollection,
           ConstantEntityListCollection, ConstantEntityMap, Settings);
};

} // namespace Design
} // namespace Quarvel
