// What a player can do on a road. A screen makes one whenever it is bound, so nothing that is started here
// refers to it afterwards.
#pragma once

#include "engine/tasks/task.h"
#include "presentation/models/roads_model.h"

namespace Quarvel {

/// The windows and shows that roads lead to. They belong to the lobby, which stands on the models.
class IRoadWindows {
public:
    /// These run the command when the show is ready for it. With none there is nothing to show.
    using ClaimBox = std::function<std::optional<std::vector<RewardContainer>>()>;
    using ClaimOne = std::function<std::optional<RewardCommandResult>()>;

    virtual ~IRoadWindows() = default;
    virtual void ShowRoadInfo(const Engine::Observable<const RoadEntityModel*>& road) = 0;
    virtual void ShowSkipLevel(const Design::Price& price, std::function<void()> purchase) = 0;
    virtual Engine::Signal<> ShowRewardSequence(int rewardGeneratorId, ClaimBox claim) = 0;
    virtual void ShowRewardDialog(ClaimOne claim) = 0;
};

class RoadViewModel {
public:
    RoadViewModel(RoadViewType type, const RoadsModel& roads, const Meta::ClientMetaFacade& facade,
                  IRoadWindows& windows)
        : RoadModel(roads.Get(type)), _facade(facade), _windows(windows) {}

    void ShowInfoDialog() const { _windows.ShowRoadInfo(RoadModel); }
    void ShowSkipLevelDialog(int rewardRoadId) const;
    /// Claims it if it is ready.
    void OpenItem(bool isPremium, const RoadRewardModel& reward) const;
    /// The signal waits for the show of a box, and for no other.
    Engine::Signal<> ClaimReward(bool isPremium, const RoadRewardModel& reward) const;
    /// Others only fly to their counter.
    bool OpensWindow(const Design::RewardDescription& reward) const;

    /// Null until a road of the type is available.
    const Engine::Observable<const RoadEntityModel*>& RoadModel;

protected:
    const Meta::ClientMetaFacade& _facade;
    IRoadWindows& _windows;
};

/// The road of today's victories, whose rewards are claimed by themselves after a match.
class DailyDropRoadViewModel : public RoadViewModel {
public:
    struct WonMatchesData {
        int WonCount = 0;
        std::optional<bool> IsLastWon; // none once the last match has been dealt with
        bool operator==(const WonMatchesData&) const = default;
    };

    DailyDropRoadViewModel(const RoadsModel& roads, const Meta::ClientMetaFacade& facade,
                           IRoadWindows& windows, const std::optional<MatchResult>& lastMatch);

    Engine::Signal<> TryShowReward(WonMatchesData matchesData);

    const Engine::Computed<WonMatchesData> MatchesData;

private:
    Engine::Property<std::optional<bool>> _isLastWon;
};

} // namespace Quarvel
