// What a match pays, and the leagues that the rating leads through.
#pragma once

#include "design_data/records/link.h"

namespace Quarvel {

enum class MatchRewardTargetType {
    None = 0,
    CounterMatchRewardTarget = 6928668,
    CurrencyMatchRewardTarget = 13262752
};
ENUM_NAMES(MatchRewardTargetType, None, CounterMatchRewardTarget, CurrencyMatchRewardTarget);

enum class MatchRewardLogicType {
    None = 0,
    ConstMatchRewardLogic = 15755108,
    LeagueMatchRewardLogic = 23294840
};
ENUM_NAMES(MatchRewardLogicType, None, ConstMatchRewardLogic, LeagueMatchRewardLogic);

namespace Design {

struct League {
    int RequiredRating = 0;
    int WinRatingChange = 0; // for display; what is paid stands in the reward types
    int LoseRatingChange = 0;
    int Id = 0;
    FIELDS(League, RequiredRating, WinRatingChange, LoseRatingChange, Id);
};

struct LeaguesStatic {
    Entities<EntityType::League, League> LeagueCollection;
    FIELDS(LeaguesStatic, LeagueCollection);
};

struct MatchRewardsSettings {
    Links<EntityType::MatchRewardType> WinRewards;
    Links<EntityType::MatchRewardType> MVPRewards; // paid after the others
    Links<EntityType::MatchRewardType> LoseRewards;
    FIELDS(MatchRewardsSettings, WinRewards, MVPRewards, LoseRewards);
};

struct MatchRewardTarget {
    MatchRewardTargetType Type{};
    Link<EntityType::Counter> CounterId;
    Link<EntityType::Currency> CurrencyId;
    FIELDS(MatchRewardTarget, Type, CounterId, CurrencyId);
    KINDS(Type, CounterMatchRewardTarget(CounterId), CurrencyMatchRewardTarget(CurrencyId));
};

struct LeagueReward {
    Link<EntityType::League> LeagueId;
    int Value = 0;
    FIELDS(LeagueReward, LeagueId, Value);
};

struct MatchRewardLogic {
    MatchRewardLogicType Type{};
    int Value = 0;
    std::vector<LeagueReward> Values;
    FIELDS(MatchRewardLogic, Type, Value, Values);
    KINDS(Type, ConstMatchRewardLogic(Value), LeagueMatchRewardLogic(Values));
};

struct MatchRewardType {
    Box<MatchRewardTarget> Target;
    Link<EntityType::Limit> LimitId;
    Link<EntityType::MatchRewardType> AfterLimitRewardId; // paid instead once the limit is used up
    Link<EntityType::Currency> DoublersCurrencyId; // each one held pays one more, up to the same amount again
    Box<MatchRewardLogic> Logic;
    int Id = 0;
    FIELDS(MatchRewardType, Target, LimitId, AfterLimitRewardId, DoublersCurrencyId, Logic, Id);
};

struct MatchResultStatic {
    Box<MatchRewardsSettings> DefaultRewardSettings;
    Entities<EntityType::MatchRewardType, MatchRewardType> RewardTypes;
    FIELDS(MatchResultStatic, DefaultRewardSettings, RewardTypes);
};

} // namespace Design
} // namespace Quarvel
