/*
 * Draws a road as a scrolled list of levels and milestones, along with its progress, premium
 * state, next reward and next box. RoadView follows the road in its view model, and each new road
 * passes through ShowRoad, which fills a RoadElementView per element; that in turn sets up a
 * RoadRewardView for each reward. The views are reused, so each Init first drops what the last one
 * subscribed to. They keep references into the road's model, which has to outlive these
 * subscriptions.
 */
#include "presentation/lobby/roads/road_view.h"

#include "client/gui/gui_service.h"
#include "client/view_components/bars/combine_progress_bar_component.h"
#include "client/view_components/content/content_component.h"
#include "client/view_components/lists/container_component.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/small_texts.h"
#include "presentation/lobby/common/price_component.h"
#include "presentation/lobby/common/reward_description_view.h"
#include "presentation/lobby/shop/buy_battle_pass_plus_dialog.h"

namespace Quarvel {

using namespace Engine;

// ---- a reward

REGISTER_CONTENT(RoadRewardView);

void RoadRewardView::Init(const RoadRewardModel& reward, const RoadViewModel& road, bool isPremium) {
    // A reused view would otherwise still follow the reward it showed before.
    Disposables.Dispose();
    _description->Init(reward.Reward);
    _state->SetValue(reward.Reward.IsSpecial ? "Special" : "NotSpecial");
    // Played, since a reused view may be in that state already, with its motion ended.
    Disposables += reward.CurrentState.Subscribe([this](RoadRewardState state) { _state->PlayState(state); });
    // Only changes count here: "Taken" is played when the reward is claimed in front of the
    // player, not when the view opens on one claimed earlier. It is subscribed after the state
    // itself.
    Disposables += reward.CurrentState.SubscribeToChanges([this](RoadRewardState state) {
        if (state == RoadRewardState::Claimed) _state->PlayState("Taken");
    });
    Disposables += reward.IsLocked.Subscribe(
        [this](bool isLocked) { _state->SetValue(isLocked ? "Locked" : "Unlocked"); });
    // The road's view model is copied, but the reward is held by reference and must live as long
    // as the view can be tapped.
    _open = [road, isPremium, &reward] { road.OpenItem(isPremium, reward); };
}

void RoadRewardView::Open() {
    // Runs a copy, because opening may lead to a new Init of this view, which would replace the
    // function while it is still running.
    if (auto open = _open) open();
}

// ---- a level or a milestone

class RoadElementView final : public BaseElement, public IContext {
public:
    void Init(const RoadElementModel& element, const RoadEntityModel& road, const RoadViewModel& viewModel) {
        Dispose();
        _contextId.Set(element.Label);
        if (const auto* level = dynamic_cast<const RoadLevelModel*>(&element)) {
            ShowLevel(*level, road, viewModel);
        } else {
            _stateComponent->SetValue("Milestone");
            // Set outright, as the view may last have shown a level with its skip button, and a
            // milestone has no subscription that would hide it.
            _stateComponent->SetValue("NoSkip");
            TrySet(_milestoneView, element.MilestoneId);
        }
        _stateComponent->SetValue(element.PrevRequiredPoints ? "Further" : "First");
        TrySet(_label, element.Label);
        _combineProgressBar->SetValue(road.CounterValue, element.LeftProgressBarValue,
                                      element.RightProgressBarValue, element.ShowCurrentProgressMark);
        int additionalId = element.AdditionalVisualEntity.Id;
        // An id of 0 stands for no additional entity. The state is set in both cases, so a reused
        // view doesn't keep the last one's.
        if (additionalId != 0) TrySet(_additionalVisualEntityView, additionalId);
        _stateComponent->SetValue(additionalId != 0 ? "ShowAdditional" : "HideAdditional");
    }

    const Observable<int>& ContextId() const override { return _contextId; }

    void SkipLevel() {
        // A copy again: Dispose may clear the member while the action runs.
        if (auto skip = _skipLevelAction) skip();
    }
    void ShowBuyPremiumPassDialog() { Quarvel::ShowBuyPremiumPassDialog(Use<GuiService>()); }
    ACTIONS(RoadElementView, SkipLevel, ShowBuyPremiumPassDialog);

    void Dispose() override {
        BaseElement::Dispose();
        // Otherwise a view reused for a milestone could still skip a level of the road it showed
        // before.
        _skipLevelAction = {};
    }

private:
    void ShowLevel(const RoadLevelModel& level, const RoadEntityModel& road, const RoadViewModel& viewModel) {
        _stateComponent->SetValue("Level");
        _reward->Init(level.Reward, viewModel);
        if (_premiumReward) _premiumReward->Init(level.PremiumReward, viewModel, true);
        // Where the view has a price, the road must have an UnlockLevelPrice, since it is
        // dereferenced here.
        if (_skipLevelPrice) _skipLevelPrice->SetData(*road.Road.UnlockLevelPrice, [this] { SkipLevel(); });
        // Played, since a milestone may have used the view in its own colours.
        Disposables += level.Reward.CurrentState.Subscribe(
            [this](RoadRewardState state) { _stateComponent->PlayState(state); });
        Disposables += level.ShowSkipLevelButton.Subscribe(
            [this](bool canSkip) { _stateComponent->SetValue(canSkip ? "Skip" : "NoSkip"); });
        // Takes copies of the view model and the road's id, so the action doesn't depend on the
        // references passed to this call.
        _skipLevelAction = [viewModel, roadId = level.Reward.RoadId] {
            viewModel.ShowSkipLevelDialog(roadId);
        };
    }

    Ref<CombineProgressBarComponent> _combineProgressBar;
    Ref<StateComponent> _stateComponent;
    Ref<RoadRewardView> _reward;
    // These may be left out.
    Ref<LocaleComponent> _label;
    Ref<RoadRewardView> _premiumReward;
    Ref<ContentComponent> _additionalVisualEntityView, _milestoneView;
    Ref<PriceComponent> _skipLevelPrice;

    std::function<void()> _skipLevelAction;
    Property<int> _contextId;
    FIELDS(RoadElementView, _combineProgressBar, _stateComponent, _label, _reward, _premiumReward,
           _additionalVisualEntityView, _milestoneView, _skipLevelPrice);
};
REGISTER_CONTENT(RoadElementView);

// ---- the road

REGISTER_CONTENT(RoadView);

void RoadView::Init(const RoadViewModel& model, std::optional<int> roadItemIndex) {
    Dispose();
    // Copied, because the list's callback and the next reward use it long after the caller's
    // argument may be gone.
    _model.emplace(model);
    // The asked index is kept in the handler, so it also applies to a road that comes later.
    Disposables += model.RoadModel.Subscribe([this, roadItemIndex](const RoadEntityModel* road) {
        // Done before the null check: these subscriptions refer to the old road and must end even
        // when no new one follows.
        _roadDisposables.Dispose();
        if (road) ShowRoad(*road, roadItemIndex);
    });
}

namespace {

/// The first that can still be won.
const RoadRewardModel* NextBox(const RoadEntityModel& road) {
    // Takes the first in road order. If the first box is claimed, the second has 0 points left and
    // the third 5, it is the third. The values are read with Get, so that Following looks again
    // when one of them changes.
    for (const auto& element : road.RoadElements()) {
        const auto* level = dynamic_cast<const RoadLevelModel*>(element.get());
        if (level && level->Reward.Reward.Type == RewardDescriptionType::RewardGeneratorLink &&
            level->Reward.RemainingPoints.Get() > 0 &&
            level->Reward.CurrentState.Get() != RoadRewardState::Claimed)
            return &level->Reward;
    }
    return nullptr;
}

} // namespace

void RoadView::ShowRoad(const RoadEntityModel& road, std::optional<int> roadItemIndex) {
    SetId(road.Road.Id);
    // This part and those below are optional, so the same view serves screens that show only some
    // of them.
    if (_scrollContainer) {
        std::vector<const RoadElementModel*> elements;
        for (const auto& element : road.RoadElements())
            elements.push_back(element.get());
        // Starts at the asked item, or else at the road's StartIndex, which is read once, so a
        // later change of it doesn't move the list.
        _scrollContainer->SetData(
            elements,
            [this, &road](const RoadElementModel* element, ItemView& view) {
                view.GetItemComponent<RoadElementView>().Init(*element, road, *_model);
            },
            roadItemIndex.value_or(road.StartIndex.Peek()));
    }
    if (_progressBarComponent) {
        _roadDisposables += road.Progress.Subscribe([this](const RoadProgress& progress) {
            _progressBarComponent->SetMax(progress.RequiredPoints())
                .SetCurrent(progress.CurrentLevelPoints());
            // A view with a progress bar needs the counter too, as only the bar is checked for.
            _counterComponent->SetValue(progress.NextLevelIndex);
        });
    }
    if (_premiumState) {
        _roadDisposables += road.PremiumUnlocked->Subscribe([this](bool isUnlocked) {
            _premiumState->SetValue(isUnlocked ? "ActivePremium" : "InactivePremium");
        });
    }
    if (_nextReward) {
        _roadDisposables += road.NextToClaimReward().Subscribe([this](const RoadRewardModel* reward) {
            // With nothing to claim the whole object is hidden rather than left with the last
            // reward.
            _nextReward->Object().SetActive(reward != nullptr);
            if (reward) _nextReward->Init(*reward, *_model);
        });
    }
    if (_nextBox) {
        auto show = [this](const RoadRewardModel* box) {
            _hasNextBox->SetValue(box != nullptr);
            // Without a box only the state changes, and it has to be set before this return.
            if (box == nullptr) return;
            _nextBox->SetValue(box->Reward.RewardGenerator);
            _pointsToBox->SetValue(box->RemainingPoints.Peek());
        };
        _roadDisposables += Following([&road] { return NextBox(road); }, show);
    }
}

void RoadView::ShowInfoDialog() {
    if (_model && _model->RoadModel.Peek()) _model->ShowInfoDialog();
}

void RoadView::ShowBuyPremiumPassDialog() {
    Quarvel::ShowBuyPremiumPassDialog(Use<GuiService>());
}

// Init calls this too, so a second Init starts without subscriptions to the former model or its
// road.
void RoadView::Dispose() {
    BaseContextElement::Dispose();
    _roadDisposables.Dispose();
}

// The caller has to keep the subscription and drop it before the timer goes, as the timer is held
// by reference. Without a road the timer gets 0, and a new road or a new end time sets it again.
Subscription CountDownToEnd(const RoadViewModel& model, TimeComponent& timer) {
    return Following(
        [&road = model.RoadModel] { return road.Get() ? WholeValue(road.Get()->EndTime->Get()) : 0; },
        [&timer](int end) { timer.SetTimestamp(end, false); });
}

} // namespace Quarvel
