// The opening of a box. Each tap leads a step further: the box opens, its rewards come out one by one, a
// summary lists them, and the screen closes.
#pragma once

#include "client/gui/window_model.h"
#include "presentation/lobby/rewards/reward_item_view.h"

namespace Quarvel {

struct RewardSequenceData {
    RewardItemView::Data OriginalReward;
    RewardItemView::Data ReplacementReward; ///< what a duplicate became; else empty
    bool IsSpecial = false;

    bool IsDuplicate() const { return !ReplacementReward.IsEmpty(); }
    bool operator==(const RewardSequenceData&) const = default;
};

/// These are also states of the screen's template.
enum class RewardSequenceState {
    PrepareToOpen,
    Opening,
    RewardOriginal = 3,
    RewardDuplicate,
    Result,
    Closed
};
ENUM_NAMES(RewardSequenceState, PrepareToOpen, Opening, RewardOriginal, RewardDuplicate, Result, Closed);

class RewardSequenceScreenModel final : public BaseWindowModel {
public:
    /// At least one reward. It comes when the screen is shown, which is bound without any before.
    void SetData(int rewardGeneratorId, std::vector<RewardSequenceData> rewards);
    void HandleTap();
    /// To the summary, or to the last reward where none follows. From there on it is a tap.
    void SkipToEnd();
    /// That of the reward which is shown. Throws for a duplicate, and for what can't be worn.
    void EquipCosmeticsItem();

    bool HasResultsToShow() const { return !RewardsToShow.empty() || !CurrenciesToShow.empty(); }
    bool ShowRewardsCount() const { return HasResultsToShow() || _forceShowRewardsCount; }
    /// Until the next SetData.
    void ForceShowRewardsCount() { _forceShowRewardsCount = true; }
    /// They lead the summary, if there is one for the rest.
    std::vector<RewardItemView::Data> NewHeroes() const;
    /// What hasn't come out yet.
    std::vector<RewardSequenceData> UnseenRewards() const;
    int RemainingRewardsCount() const { return static_cast<int>(_allRewards.size()) - ShownRewardsCount; }
    /// For what a box does to the screen: it outlives the box, and ends with the screen.
    void Start(Engine::Task<> task) { Tasks.Start(std::move(task)); }

    Engine::Property<RewardSequenceState> State;
    Engine::Property<RewardSequenceData> RewardData, NextRewardData;
    Engine::Property<int> RewardId; ///< the box; 0 until there is one
    Engine::Property<bool> ContainsSpecialReward;
    std::vector<RewardItemView::Data> RewardsToShow, CurrenciesToShow; ///< the summary
    int ShownRewardsCount = 0;

private:
    void OnInject() override { SetData(0, {}); }
    void TryAddRewardToShowList(const RewardSequenceData& reward);
    void AddCompensation(const RewardItemView::Data& replacement);
    void TryShowNewHeroDialog();
    /// An empty one beyond the last.
    RewardSequenceData RewardAt(std::size_t index) const;

    std::vector<RewardSequenceData> _allRewards;
    bool _forceShowRewardsCount = false;
};

} // namespace Quarvel
