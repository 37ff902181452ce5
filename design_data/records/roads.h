// Roads, whose levels are reached by the points in one counter, and the purposes that point at a next level.
#pragma once

#include "design_data/records/prices.h"
#include "design_data/records/rules.h"

namespace Quarvel {

enum class RoadViewType { Profile, Trophies, SeasonPass, Career, DailyDrop };
ENUM_NAMES(RoadViewType, Profile, Trophies, SeasonPass, Career, DailyDrop);
/// Whether a purpose's progress counts from when it was set, or from the road's start.
enum class RoadScoreShowType { Relative, Absolute };
ENUM_NAMES(RoadScoreShowType, Relative, Absolute);
/// What GetStatus and GetTipType yield.
enum class DeltaPurposeStatus { Progress, ReadyToClaim, Completed, NotReady };
ENUM_NAMES(DeltaPurposeStatus, Progress, ReadyToClaim, Completed, NotReady);
enum class DeltaTipType { FirstTip, Tip, NoTip };
ENUM_NAMES(DeltaTipType, FirstTip, Tip, NoTip);

namespace Design {

/// A reward may be present and of no kind.
struct RoadLevel {
    std::string Name; // for authors
    int RequiredPoints = 0;
    Box<RewardDescription> Reward;
    Box<RewardDescription> PremiumReward;
    FIELDS(RoadLevel, Name, RequiredPoints, Reward, PremiumReward);
};

struct Road {
    Box<ConditionRoot> Available;
    RoadViewType ViewType{};
    Link<EntityType::Counter> CounterId;
    Box<Price> UnlockLevelPrice;   // NoPrice: its levels can't be bought
    std::vector<RoadLevel> Levels; // by rising points
    Box<RoadLevel> FinalRepeatableLevel;
    Box<ConditionRoot> PremiumUnlocked;
    Box<ImpactRoot> OnCompleteImpact;
    RoadScoreShowType ScoreShowType{};
    int Id = 0;
    FIELDS(Road, Available, ViewType, CounterId, UnlockLevelPrice, Levels, FinalRepeatableLevel,
           PremiumUnlocked, OnCompleteImpact, ScoreShowType, Id);
};

struct RoadToRoomMap {
    RoadViewType Road{};
    Link<EntityType::ShipRoom> Room;
    FIELDS(RoadToRoomMap, Road, Room);
};

struct RoadSettings {
    std::vector<RoadToRoomMap> Map;
    FIELDS(RoadSettings, Map);
};

struct RoadsStatic {
    Entities<EntityType::Road, Road> RoadCollection;
    Box<RoadSettings> Settings;
    FIELDS(RoadsStatic, RoadCollection, Settings);
};

struct DeltaPurpose {
    Link<EntityType::Road> Road;
    int RoadLevel = 0; // counts from 1
    bool IsPremium = false;
    int ScoreThreshold = 0;
    int Id = 0;
    FIELDS(DeltaPurpose, Road, RoadLevel, IsPremium, ScoreThreshold, Id);
};

struct RefreshCurrentPurposeData {
    Link<EntityType::Road> Road;
    Box<FormulaRoot> GetStatus; // in the context of a purpose on that road
    FIELDS(RefreshCurrentPurposeData, Road, GetStatus);
};

struct DeltaPurposesSettings {
    Link<EntityType::ConstantListCollection> PurposesCollection; // the order in which they are given
    std::vector<RefreshCurrentPurposeData> RefreshCurrentPurposeDataList;
    Box<ConditionRoot> IsMechanicAvailable;
    Box<FormulaRoot> GetCurrentPurpose;
    Box<FormulaRoot> GetTipType;
    Box<ImpactRoot> SetPurposeImpact;
    Box<ImpactRoot> AllCompletedImpact;
    Box<ImpactRoot> OnPurposeInProgressImpact;
    Box<ImpactRoot> SetDeltaPurposeShownImpact;
    Box<ImpactRoot> CompletePurposeImpact;
    Box<ImpactRoot> RefreshSeasonImpact;
    FIELDS(DeltaPurposesSettings, PurposesCollection, RefreshCurrentPurposeDataList, IsMechanicAvailable,
           GetCurrentPurpose, GetTipType, SetPurposeImpact, AllCompletedImpact, OnPurposeInProgressImpact,
           SetDeltaPurposeShownImpact, CompletePurposeImpact, RefreshSeasonImpact);
};

struct DeltaPurposesStatic {
    Entities<EntityType::DeltaPurpose, DeltaPurpose> PurposesCollection;
    Box<DeltaPurposesSettings> Settings;
    FIELDS(DeltaPurposesStatic, PurposesCollection, Settings);
};

} // namespace Design
} // namespace Quarvel
