// The view of the opening of a box. The box is a model with an animator, which stands on a stage of its own.
#include "client/gui/window_view.h"
#include "client/view_components/content/content_component.h"
#include "client/view_components/content/loaded_objects.h"
#include "client/view_components/lists/container_component.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/locale_component.h"
#include "client/view_components/tutorial/control_id.h"
#include "engine/motion/animator.h"
#include "engine/time/frame_loop.h"
#include "presentation/lobby/rewards/loot_boxes.h"
#include "presentation/lobby/rewards/reward_sequence_model.h"
#include "presentation/models/cosmetics_model.h"

namespace Quarvel {

using namespace Engine;

/// The summary.
class RewardResultPanel final : public BaseElement {
public:
    void Show(const RewardSequenceScreenModel& model) {
        auto fill = [](const RewardItemView::Data& reward, ItemView& view) {
            view.GetItemComponent<RewardItemView>().SetReward(reward);
        };
        std::vector<RewardItemView::Data> items = model.NewHeroes();
        std::ranges::copy(model.RewardsToShow, std::back_inserter(items));
        std::vector<RewardItemView::Data> currencies = model.CurrenciesToShow;
        const std::size_t cards = items.size() + currencies.size();
        // Up to 8 cards, rewards and currencies keep their two lists. From 9 on all go into the
        // first: six items and three currencies give one list of nine, and the second is set to an
        // empty one, so that it keeps no cards from before.
        const bool needsRows = cards > 8; // which are those of one list
        if (needsRows) std::ranges::move(std::exchange(currencies, {}), std::back_inserter(items));
        _rewardItems->SetData(items, fill);
        _currencyItems->SetData(currencies, fill);
        // Goes by the total of both lists: up to 5 cards, then 6, then 7 or 8, and rows beyond
        // that.
        _state->SetValue(needsRows    ? "RowsOfCards"
                         : cards <= 5 ? "FewCards"
                         : cards <= 6 ? "SomeCards"
                                      : "ManyCards");
    }

private:
    Ref<ContainerComponent> _rewardItems, _currencyItems;
    Ref<StateComponent> _state;
    FIELDS(RewardResultPanel, _rewardItems, _currencyItems, _state);
};
REGISTER_CONTENT(RewardResultPanel);

// Turns taps and the end of the box's animation into steps of the model, and answers the model's
// properties with states and triggers. While the box opens, a tap only hurries the animation, and
// OnBoxAnimationCompleted takes the step to the first reward.
class RewardSequenceScreen final : public BaseWindow<RewardSequenceScreenModel> {
public:
    void OnScreenTap() {
        // Taps during the delay are dropped, not kept for later.
        if (_isTapDelayed) return;
        Tasks.Start(DelayTaps()); // first: the tap may close the screen, which ends its tasks
        // Without an animator no end of an animation would be reported, so the tap itself has to
        // bring the first reward.
        if (IsOpening() && _boxAnimator)
            Trigger("OpenForce"); // at its end the first reward comes by itself
        else
            Tasks.Start(GoOn());
        _openNext->Click();
    }

    /// Skips the show, but not the summary: closed, nobody would see what he has won.
    bool OnBack() override {
        if (_isTapDelayed) return true;
        // Stays set until the screen is initialised again, so that the end of the box's animation
        // and later taps go to SkipToEnd.
        _skips = true;
        // Read before the tap, which can move the state on to Opening. For a closed box the tap
        // leads to the Open trigger, and OpenForce comes after it to hurry the animation.
        const bool isClosed = Model().State.Peek() == RewardSequenceState::PrepareToOpen;
        OnScreenTap();
        if (isClosed) Trigger("OpenForce");
        return true;
    }

    void OnBoxAnimationCompleted() {
        // An end that is reported in another state would otherwise count as a tap and lead one
        // step too far.
        if (!IsOpening()) return;
        Tasks.Start(DelayTaps()); // who meant to hurry the box would miss it
        _skips ? Model().SkipToEnd() : Model().HandleTap();
    }

    void EquipCosmeticsItem() {
        // Throws for what can't be equipped, so the state below is set only after the command has
        // been given.
        Model().EquipCosmeticsItem();
        _state->SetValue("Equipped");
    }

private:
    void OnIniting() override {
        _isTapDelayed = _skips = false;
        _state->SetValue("EnableInput");
        Disposables +=
            _loadedBox->Get<Animator>()->Subscribe([this](const Ref<Animator>& box) { OnBox(box); });
        Disposables += Model().RewardId.Subscribe([this](int id) {
            // The id is 0 after the model's own first SetData, when there is no box to load yet.
            if (id != 0) _boxContentComponent->SetValue(id);
        });
        Disposables +=
            Model().RewardData.Subscribe([this](const RewardSequenceData& data) { OnReward(data); });
        Disposables += Model().State.Subscribe([this](RewardSequenceState state) { OnState(state); });
        Disposables += Model().NextRewardData.Subscribe([this](const RewardSequenceData& next) {
            _state->SetValue(next.IsSpecial ? "NextRare" : "NextCommon");
        });
        Disposables += Model().ContainsSpecialReward.Subscribe(
            [this](bool isRare) { _state->SetValue(isRare ? "ContainsRare" : "NoRare"); });
    }

    void OnBox(const Ref<Animator>& animator) {
        // Stored even when empty, so that Trigger and OnScreenTap don't go on using a box that has
        // been unloaded.
        _boxAnimator = animator;
        if (!animator) return;
        Trigger("Appear");
        if (auto* box = animator->Object().Find<ILootBoxComponent>()) box->SetData(Model(), *_state);
    }

    void OnReward(const RewardSequenceData& data) {
        _state->PlayState("RefreshVfx");
        for (const Ref<LocaleComponent>& label : _remainRewardsCounts)
            label->SetValue(Model().RemainingRewardsCount());
        // The labels above need their count even now, but the model already holds the first
        // reward, and it must not be seen before the box opens.
        if (Model().State.Peek() == RewardSequenceState::PrepareToOpen) return;

        _state->PlayState(data.OriginalReward.State);
        _originalReward->SetReward(data.OriginalReward);
        // An empty replacement is passed on as well: it clears what the last duplicate left on the
        // stages and plays Empty.
        _replacementReward->SetReward(data.ReplacementReward);
        const auto* cosmetics = data.OriginalReward.As<CosmeticsRewardResult>();
        if (const auto* item = cosmetics ? Use<CosmeticsModel>().Get(cosmetics->CosmeticsItemId) : nullptr)
            _stateRarity->SetValue(item->Rarity.Id);
        _state->PlayState(data.IsSpecial ? "Rare" : "Common");
    }

    void OnState(RewardSequenceState state) {
        using enum RewardSequenceState;
        _state->PlayState(state);
        switch (state) {
        case PrepareToOpen:
            _state->SetValue(Model().ShowRewardsCount() ? "HasResultsToShow" : "NoResultsToShow");
            return _state->SetValue("HideRemain");
        case Opening:
            return Trigger("Open");
        case RewardOriginal:
        case RewardDuplicate:
            Trigger("Pop");
            // This reward is already counted as shown: the second of three leaves 1 and
            // ShowRemain, the third leaves 0 and HideRemain.
            return _state->SetValue(Model().RemainingRewardsCount() == 0 ? "HideRemain" : "ShowRemain");
        case Result:
            // With nothing to list, this state is passed through without a tap, and HandleTap goes
            // on to close the screen.
            if (!Model().HasResultsToShow()) return Model().HandleTap();
            _state->SetValue("HideRemain");
            Trigger("Pop");
            _rewardResultPanel->Show(Model());
            _state->PlayState("ShowSummary");
            return _state->PlayState("ShowTapToContinue");
        case Closed:
            return;
        }
    }

    bool IsOpening() const { return Model().State.Peek() == RewardSequenceState::Opening; }

    void Trigger(const std::string& name) const {
        if (_boxAnimator) _boxAnimator->SetTrigger(name);
    }

    /// The last reward makes way for the next.
    Task<> GoOn() {
        using enum RewardSequenceState;
        const RewardSequenceState state = Model().State.Peek();
        if (state == RewardOriginal || state == RewardDuplicate) co_await _state->SetValueAsync("MakeWay");
        // A closed box gets a plain HandleTap even when the show is skipped, since SkipToEnd
        // counts on a state past PrepareToOpen. The state is the one from before the wait.
        if (_skips && state != PrepareToOpen)
            Model().SkipToEnd();
        else
            Model().HandleTap();
    }

    Task<> DelayTaps() {
        _isTapDelayed = true;
        co_await MainLoop().After(_tapDelay);
        _isTapDelayed = false;
    }

    std::vector<Ref<LocaleComponent>> _remainRewardsCounts;
    Ref<ContentComponent> _boxContentComponent;
    Ref<LoadedObjectComponent> _loadedBox;
    Ref<StateComponent> _state, _stateRarity;
    Ref<RewardItemView> _originalReward, _replacementReward;
    Ref<RewardResultPanel> _rewardResultPanel;
    float _tapDelay = 0.25f;
    Ref<ControlId> _openNext;
    FIELDS_OF(RewardSequenceScreen, BaseView, _remainRewardsCounts, _boxContentComponent, _loadedBox, _state,
              _originalReward, _replacementReward, _stateRarity, _rewardResultPanel, _tapDelay, _openNext);
    ACTIONS_OF(RewardSequenceScreen, BaseView, OnScreenTap, OnBoxAnimationCompleted, EquipCosmeticsItem);

    // Empty until the model of the box has loaded, so it is checked before each use.
    Ref<Animator> _boxAnimator;
    bool _isTapDelayed = false, _skips = false;
};
REGISTER_CONTENT(RewardSequenceScreen);
REGISTER_WINDOW(RewardSequenceScreenModel, "Gui/Screens/RewardSequenceScreen");

} // namespace Quarvel
