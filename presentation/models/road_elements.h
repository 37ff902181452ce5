// What a road is shown as: a row of levels, each with two rewards, and a few milestones that only mark a
// place.
#pragma once

#include "presentation/models/shared_models_helper.h"

namespace Quarvel {

struct MilestoneProgress;

/// Where the player stands on a road, which all its elements follow.
struct RoadStanding {
    RoadStanding(const SharedModelsHelper& helper, const Design::Road& road);

    const Design::Road& Road;
    const Engine::Computed<std::int64_t> CounterValue;
    const Engine::Computed<std::optional<int>> LastClaimedRewardPoints, LastClaimedPremiumRewardPoints;
    const Meta::Watched<bool> PremiumUnlocked;
};

/// A milestone, unless it is a RoadLevelModel. The bar between two elements is split in the middle.
class RoadElementModel {
public:
    RoadElementModel(const RoadStanding& standing, int label, int requiredPoints, int milestoneId = 0);
    virtual ~RoadElementModel() = default;

    const int Label, RequiredPoints, MilestoneId;
    // The road sets these three once it has put its elements in order.
    std::optional<int> PrevRequiredPoints, NextRequiredPoints;
    IndexEntity AdditionalVisualEntity;

    /// From 0 to 1; none where there is no neighbour.
    const Engine::Computed<std::optional<float>> LeftProgressBarValue, RightProgressBarValue;
    const Engine::Computed<bool> ShowCurrentProgressMark;

private:
    MilestoneProgress ProgressOf(const RoadStanding& standing) const;
};

/// Rewards are claimed in order: one that is reached is NotReadyToClaim until the one before it is claimed,
/// and while its track is locked.
enum class RoadRewardState { Unavailable, NotReadyToClaim, ReadyToClaim, Claimed };
ENUM_NAMES(RoadRewardState, Unavailable, NotReadyToClaim, ReadyToClaim, Claimed);

class RoadRewardModel {
public:
    RoadRewardModel(const RoadStanding& standing, int levelIndex, bool isPremium);

    const int RoadId;
    /// Of no kind where the level gives nothing.
    const Design::RewardDescription Reward;
    const Engine::Computed<bool> IsLocked;
    const Engine::Computed<RoadRewardState> CurrentState;
    const Engine::Computed<int> RemainingPoints;
};

class RoadLevelModel final : public RoadElementModel {
public:
    RoadLevelModel(AlertService& alerts, const RoadStanding& standing, int index, int label);

    const Design::RoadLevel& RoadLevel;
    const RoadRewardModel Reward, PremiumReward;
    /// At the level that is being worked toward, unless that is the first.
    const Engine::Computed<bool> ShowSkipLevelButton;

private:
    Engine::DisposableList _alerts;
};

} // namespace Quarvel
