// A road on a screen. Its template says which parts it has: a list of its levels, a bar toward the next one,
// the reward that is next to claim, the look of the premium pass.
#pragma once

#include "client/view_components/context_element.h"
#include "presentation/models/road_view_model.h"

namespace Quarvel {

class ContainerComponent;
class ContentComponent;
class CounterComponent;
class LocaleComponent;
class ProgressBarComponent;
class RewardDescriptionView;
class TimeComponent;

/// One reward of a level. Its states are those of RoadRewardState, "Locked" or "Unlocked", and "Special" or
/// "NotSpecial"; and "Taken" at the moment of its claim.
class RoadRewardView final : public BaseElement {
public:
    void Init(const RoadRewardModel& reward, const RoadViewModel& road, bool isPremium = false);
    /// Claims it if it is ready.
    void Open();
    ACTIONS(RoadRewardView, Open);

private:
    Engine::Ref<RewardDescriptionView> _description;
    Engine::Ref<StateComponent> _state;

    std::function<void()> _open;
    FIELDS(RoadRewardView, _description, _state);
};

class RoadView final : public BaseContextElement {
public:
    /// Without an index the list starts at the reward that is next to claim.
    void Init(const RoadViewModel& model, std::optional<int> roadItemIndex);

    void ShowInfoDialog();
    void ShowBuyPremiumPassDialog();
    ACTIONS(RoadView, ShowInfoDialog, ShowBuyPremiumPassDialog);

    void Dispose() override;

private:
    void ShowRoad(const RoadEntityModel& road, std::optional<int> roadItemIndex);

    Engine::Ref<ContainerComponent> _scrollContainer;
    Engine::Ref<CounterComponent> _counterComponent;
    Engine::Ref<ProgressBarComponent> _progressBarComponent;
    Engine::Ref<StateComponent> _premiumState;
    Engine::Ref<RoadRewardView> _nextReward; ///< where there is no list to claim from
    Engine::Ref<ContentComponent> _nextBox;
    Engine::Ref<StateComponent> _hasNextBox;
    Engine::Ref<LocaleComponent> _pointsToBox;

    std::optional<RoadViewModel> _model;
    Engine::DisposableList _roadDisposables;
    FIELDS_OF(RoadView, BaseContextElement, _scrollContainer, _counterComponent, _progressBarComponent,
              _premiumState, _nextReward, _nextBox, _hasNextBox, _pointsToBox);
};

/// Keeps a timer running toward the end of whichever road is the current one.
[[nodiscard]] Engine::Subscription CountDownToEnd(const RoadViewModel& model, TimeComponent& timer);

} // namespace Quarvel
