// The lobby's near goal: a level of a road, the way there and its reward. It holds the points of the last
// match back until the lobby's state has it count them in, and lets Delta introduce each new goal.
#include "client/gui/transition_service.h"
#include "client/gui/tutorial_service.h"
#include "client/view_components/bars/progress_bar_component.h"
#include "client/view_components/content/content_component.h"
#include "client/view_components/tutorial/message_cloud_view.h"
#include "engine/time/frame_loop.h"
#include "network/match/match_service.h"
#include "presentation/lobby/common/reward_description_view.h"
#include "presentation/lobby/navigation/free_moment.h"
#include "presentation/lobby/navigation/lobby_scenarios.h"
#include "presentation/models/roads_model.h"

namespace Quarvel {

using namespace Engine;

namespace {

constexpr double ReadingTime = 2; ///< for the rest of a tip, once all of it is there

} // namespace

// Shows the current goal through followers set up in OnEnabled, which run again when the values
// they read change. _lastMatchResult is the switch between held back and counted in: while it is
// set, ShownProgress and ShownStatus leave out the match's points, and clearing it releases them.
// The tip runs as a task of its own, which DueTip starts and ends.
class DeltaPurposesWidget final : public BaseWidget, public IAsyncSignalHandler {
public:
    void OnWidgetTapped() {
        const DeltaPurposeModel* purpose = Purpose();
        ILobbySceneModel* lobby = FindLobby(Services());
        if (!purpose || !lobby) return;
        lobby->ShowRoom(Use<RoadsModel>().GetRoom(purpose->Road.Id),
                        {.ShowForce = true, .RoadItemIndex = purpose->Static.RoadLevel});
    }
    void OnTipShowingCompleted() {
        // Emptied before it is completed, so that a second tap finds nothing to complete, and
        // NoteRead doesn't take the tip for one that still waits.
        if (auto wait = std::exchange(_waitForTipInput, {})) wait->Complete();
    }
    ACTIONS(DeltaPurposesWidget, OnWidgetTapped, OnTipShowingCompleted);

    // Counts the held back points in. With 30 points now, 5 of them from the match, label and bar
    // run from 25 to 30. If the match gave more than the displayed value, the start would be below
    // zero, so the motion is left out and the points are just released.
    Task<> CustomSignal() override {
        const DeltaPurposeModel* purpose = Purpose();
        int points = purpose ? HeldBackPoints(*purpose) : 0;
        if (points == 0) co_return;
        int to = purpose->DisplayCurrent.Peek(), right = purpose->DisplayRightBound.Peek();
        if (to >= points) {
            _counting =
                Tween::Number(to - points, to, {.Seconds = _animationDuration}, [this, right](float value) {
                    _progressLabel->SetValues(static_cast<int>(value), right);
                });
            _progress->SetMax(right).SetCurrent(to - points).SetNext(to);
            Task<> both = WhenAll(_counting.Ended(), _progress->AnimateToNext());
            co_await both;
        }
        // Comes last: with the match gone HeldBackPoints is 0, and the followers show the full
        // value and the true status. Done earlier, it would show the end before the motion.
        _lastMatchResult.Set(nullptr);
    }

    void Dispose() override {
        BaseWidget::Dispose();
        _counting.Kill();
        EndTip();
    }

private:
    const DeltaPurposeModel* Purpose() const { return Use<DeltaPurposesModel>().CurrentPurpose.Get(); }
    bool IsFreePlay() const { return Use<TutorialService>().FreePlay().Get(); }

    void OnIniting() override { _lastMatchResult.Set(Use<MatchService>().LastMatchResult()); }
    void OnDisabled() override {
        // Must come before Dispose, whose EndTip resets the wait that NoteRead looks at.
        NoteRead();
        Dispose();
    }

    void OnEnabled() override {
        Dispose();
        // Outside free play the goal counts as absent here, so the widget shows its state without
        // goals.
        Disposables += Following([this] { return IsFreePlay() ? Purpose() : nullptr; },
                                 [this](const DeltaPurposeModel* purpose) { ShowPurpose(purpose); });
        Disposables += Following([this] { return Reward(); },
                                 [this](const Design::RewardDescription* reward) {
                                     if (reward) _rewardView->Init(*reward);
                                 });
        Disposables +=
            Following([this] { return ShownProgress(); },
                      [this](std::pair<int, int> progress) {
                          _progressLabel->SetValues(progress.first, progress.second);
                          // The next value is cleared, since CustomSignal sets one for its motion.
                          _progress->SetMax(progress.second).SetNext(std::nullopt).SetCurrent(progress.first);
                      });
        Disposables += Following([this] { return ShownStatus(); },
                                 [this](DeltaPurposeStatus status) { _state->SetValue(status); });

        ILobbySceneModel* lobby = FindLobby(Services());
        // What follows needs the lobby's model. Without it the goal is still shown, but there are
        // no tips.
        if (!lobby) return;
        Tasks.Start(ForgetMatchAfter(lobby->WaitMatchResult()));
        Disposables += Following([this] { return DueTip(); },
                                 [this](Tip tip) {
                                     // Only when no tip is due any more. NoteShown marks whichever
                                     // goal is current, so after a direct change from one goal to
                                     // another it would mark the new one unread. It also has to
                                     // run before EndTip drops the wait.
                                     if (!tip.first) NoteRead();
                                     EndTip();
                                     if (tip.first) _tip.Start(TryShowTip(*tip.first, tip.second));
                                 });
    }

    // ---- the goal

    void ShowPurpose(const DeltaPurposeModel* purpose) {
        _state->SetValue(purpose ? "HasCurrentPurpose" : "NoAvailablePurposes");
        if (!purpose) return;
        // The ids and view type of a goal are set only once there is one; without a goal the
        // earlier content stays beneath the new state.
        TrySet(_purposeContent, purpose->Static.Id);
        _state->SetValue(purpose->Road.ViewType);
        _progressBarContent->SetValue(purpose->Road.CounterId);
    }

    const Design::RewardDescription* Reward() const {
        const DeltaPurposeModel* purpose = Purpose();
        const RoadEntityModel* road = purpose ? Use<RoadsModel>().Get(purpose->Road.ViewType).Get() : nullptr;
        if (!road) return nullptr;
        // RoadLevel counts from 1, so level 1 is read from index 0. A level of 0, or one past the
        // end, makes at() throw.
        const Design::RoadLevel& level = purpose->Road.Levels.at(purpose->Static.RoadLevel - 1);
        // The premium reward needs both a premium goal and an unlocked premium road; otherwise the
        // ordinary reward of the same level is shown.
        const auto& reward =
            purpose->Static.IsPremium && road->PremiumUnlocked->Get() ? level.PremiumReward : level.Reward;
        return reward ? &*reward : nullptr;
    }

    /// So many of so many.
    std::pair<int, int> ShownProgress() const {
        const DeltaPurposeModel* purpose = Purpose();
        if (!purpose) return {};
        int current = purpose->DisplayCurrent.Get(), heldBack = IsFreePlay() ? HeldBackPoints(*purpose) : 0;
        // With 30 points and 5 held back it shows 25. With 3 and 5 it would be -2, so it stops at
        // 0.
        return {std::max(0, current - heldBack), purpose->DisplayRightBound.Get()};
    }

    /// Nothing is reached before its last points are counted in.
    DeltaPurposeStatus ShownStatus() const {
        const DeltaPurposeStatus status = Use<DeltaPurposesModel>().CurrentPurposeStatus().Get();
        const DeltaPurposeModel* purpose = Purpose();
        const bool isCountedIn = !purpose || !IsFreePlay() || HeldBackPoints(*purpose) == 0;
        return isCountedIn ? status : DeltaPurposeStatus::Progress;
    }

    // The match's points for the counter of this goal's road, as ClampMatchReward limits them; 0
    // once the match is forgotten. The match is read with Get, so that the followers notice when
    // it is cleared.
    int HeldBackPoints(const DeltaPurposeModel& purpose) const {
        const auto& match = _lastMatchResult.Get();
        if (!match) return 0;
        return purpose.ClampMatchReward(
            match->GetRewardsSum(purpose.Road.CounterId, Use<Meta::ClientMetaFacade>().Static(), true));
    }

    /// The lobby counts nothing in after the tutorial, or after a match that was left.
    Task<> ForgetMatchAfter(Signal<> resultShown) {
        co_await resultShown;
        _lastMatchResult.Set(nullptr);
    }

    // ---- tips

    using Tip = std::pair<const DeltaPurposeModel*, DeltaTipType>;

    // An empty first half means that no tip is due. A found match takes a standing tip away, as
    // does the end of free play. The type is part of the pair, so a new type for the same goal
    // starts a new tip.
    Tip DueTip() const {
        const DeltaPurposeModel* purpose = Purpose();
        if (!purpose || !Use<DeltaPurposesModel>().IsMechanicAvailable->Get() || !IsFreePlay()) return {};
        if (Use<MatchService>().State().Get() == MatchmakingState::Found) return {};
        return {purpose, purpose->DeltaTipType.Get()};
    }

    /// It is ended as soon as its tip isn't the one that is due.
    Task<> TryShowTip(const DeltaPurposeModel& purpose, DeltaTipType type) {
        // Both signals are fetched before the first wait, so the lobby isn't asked for the match
        // result only after the camera has finished.
        Signal<> camera = FindLobby(Services())->WaitAnimationCamera(),
                 result = FindLobby(Services())->WaitMatchResult();
        co_await camera;
        co_await result;
        _state->SetValue(type);
        Signal<bool> answer =
            Use<TransitionService>().ExecuteAsync(DeltaPurposePreShowScenario(Services(), type));
        bool hasTip = co_await answer;
        // Ends without NoteShown, so a goal without a tip isn't marked as shown here.
        if (!hasTip) co_return;
        co_await WaitForFreeMoment(Services(), Interruption::Window);

        _state->SetValue("ShowCompleteMessageButton");
        MessageCloudView& cloud = type == DeltaTipType::FirstTip ? *_firstTipCloud : *_tipCloud;
        Task<> typing = cloud.Show(purpose.Road.Id, true, true, true);
        // Must follow Show, as it cuts short the typing that Show has begun. The exchange also
        // remembers this goal for the next time.
        if (std::exchange(_lastTip, &purpose) == &purpose) cloud.SkipText(); // he has seen it typed
        co_await typing;
        // Set before the wait exists, so whenever NoteRead finds a wait, the time belongs to the
        // same tip.
        _tipStandsSince = MainLoop().Clock.Time;
        Signal<> input = _waitForTipInput.emplace();
        co_await input;
        _state->SetValue("HideCompleteMessageButton");
        NoteShown();
    }

    /// Who goes elsewhere without a click has read it all the same, if there was time.
    void NoteRead() {
        // If the text is complete at 10 s, leaving at 11.5 s notes nothing, while leaving at 12.5
        // s counts as read. During typing there is no wait yet, so leaving then doesn't count
        // either.
        if (_waitForTipInput && MainLoop().Clock.Time - _tipStandsSince > ReadingTime) NoteShown();
    }

    void NoteShown() {
        const DeltaPurposeModel* purpose = Purpose();
        ILobbySceneModel* lobby = FindLobby(Services());
        if (purpose && lobby) lobby->SetPurposeShown(purpose->Static.Id);
    }

    // Used for a tip that is replaced and for the whole widget's end, so it must also work when no
    // tip is running. The button is hidden here because a task that is ended early doesn't reach
    // its own line for that.
    void EndTip() {
        _tip.Clear();
        _waitForTipInput.reset();
        TrySet(_state, "HideCompleteMessageButton");
    }

    Ref<ContentComponent> _progressBarContent;
    Ref<ContentComponent> _purposeContent; ///< optional: its name
    Ref<RewardDescriptionView> _rewardView;
    Ref<ProgressBarComponent> _progress;
    Ref<LocaleComponent> _progressLabel;
    Ref<MessageCloudView> _firstTipCloud, _tipCloud;
    Ref<StateComponent> _state;
    float _animationDuration = 1;

    Property<std::shared_ptr<const MatchResult>> _lastMatchResult; ///< until its points are counted in
    Tween _counting;
    std::optional<Signal<>> _waitForTipInput;
    double _tipStandsSince = 0; ///< whole, in game time
    // Only compared by address, never read through.
    const DeltaPurposeModel* _lastTip = nullptr;
    // Apart from Tasks, so that ending a tip leaves ForgetMatchAfter running.
    TaskScope _tip;
    FIELDS(DeltaPurposesWidget, _purposeContent, _rewardView, _progress, _progressLabel,
           _progressBarContent, _firstTipCloud, _tipCloud, _state, _animationDuration);
};
REGISTER_CONTENT(DeltaPurposesWidget);

} // namespace Quarvel
