/*
 * Leads the player from the line-up of teams through his rewards, step by step, until the window
 * can be closed. The model's Init splits the rewards by target into one model per block; the
 * window's OnIniting draws those blocks before anything moves. ShowRewards then plays rating,
 * tokens, doublers and quests in a fixed order, passing one skip signal to all of them. What a key
 * does depends on shared state: whether the rewards were begun, whether a signal is held, and
 * whether the end is reached.
 */
#include "presentation/match_end/result/match_result_screen.h"

#include "client/gui/gui_service.h"
#include "client/gui/tutorial_service.h"
#include "client/view_components/states/state_component.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/interface.h"
#include "foundation/analytics/analytic_event.h"
#include "foundation/contracts/hard_code_ids.h"
#include "presentation/match_end/result/counter_blocks.h"
#include "presentation/match_end/result/match_result_dialog.h"
#include "presentation/match_end/result/quests_block.h"
#include "presentation/models/lobby_models.h"

namespace Quarvel {

using namespace Engine;

namespace {

void SendResultClick(const char* name) {
    AnalyticEvent event(AnalyticEventType::Click);
    AnalyticHandler::Send(event.AddParam(AnalyticDynamicParamObject::Name, name));
}

/// By the counter or currency that they go to.
std::map<int, MatchRewards> RewardsByTarget(const MatchResult& result, const Design::StaticData& design) {
    std::map<int, MatchRewards> rewards;
    for (const MatchResult::Reward& reward : result.Rewards) {
        const Design::MatchRewardTarget& target =
            *design.MatchResultStatic.RewardTypes.at(reward.TypeId).Target;
        bool isCounter = target.Type == MatchRewardTargetType::CounterMatchRewardTarget;
        rewards[isCounter ? target.CounterId : target.CurrencyId].push_back(reward);
    }
    return rewards;
}

} // namespace

class MatchResultScreen final : public BaseWindow<MatchResultScreenModel> {
public:
    void ShowMatchStats() { Model().ShowMatchStats(); }

    void Continue() {
        // The flag is set before the motion starts, so a second press during the camera's move
        // does nothing, and neither does one when the teams were skipped.
        if (!std::exchange(_isShowingRewards, true)) Tasks.Start(LeaveLineUp());
    }

    void SkipReward() {
        // There is no signal before the rewards begin or after they end, and a completed one needs
        // no second skip.
        if (!_skip || _skip->Done()) return;
        _state->PlayState("Skip");
        // Completed through a copy, which shares its state with those that the blocks hold and
        // stays valid here even if _skip is reset meanwhile.
        SkipSignal(*_skip).Complete();
    }

    void Close() override {
        SendResultClick("ContinueToLobby");
        BaseView::Close();
    }

    /// Presses the key that leads on.
    bool OnBack() override {
        // The end is asked first, because the signal is still held for a moment after the state
        // has become Completed. Otherwise a running show is skipped, and only then does the
        // line-up count: opened at 10, a press at 11.5 does nothing and one at 12.1 continues.
        if (_state->IsIn("Completed"))
            Close();
        else if (_skip)
            SkipReward();
        else if (MainLoop().Clock.Time - _openedAt > TimeToSee)
            Continue();
        return true;
    }

private:
    /// In seconds, with those of the curtain: what is pressed sooner was meant for the fight.
    static constexpr double TimeToSee = 2;

    void OnIniting() override {
        _openedAt = MainLoop().Clock.Time;
        _state->PlayState(Model().Outcome);
        _state->SetValue("Teams");
        _ratingView->Init(Model().Rating);
        _seasonTokensView->Init(Model().SeasonTokens);
        _doublersView->Init(Model().SeasonTokens);
        _questsProgressChangesView->Init(Model().QuestsProgress);
        _otherRewardsView->Init(Model().OtherRewards);
        _state->PlayState("None");
        TrySet(_finishStepState, "FinishStepBlock_None");
        _skip.reset();
        // For a first-timer the flag is true from the start: Continue is then ignored, and
        // OnShowing begins the rewards in its place.
        _isShowingRewards = Model().SkipTeamsShowing;
    }

    /// Lists are filled only when they are active, so the first-timer's rewards begin here.
    Task<> OnShowing() override {
        // Started rather than awaited, so the showing itself ends without waiting for all the
        // rewards.
        if (_isShowingRewards) Tasks.Start(ShowRewards());
        co_return;
    }

    Task<> LeaveLineUp() {
        _state->SetValue("Leaving"); // the camera takes a second
        co_await Model().Continue();
        co_await ShowRewards();
    }

    Task<> ShowRewards() {
        SkipSignal skip;
        // From here on a press can skip. The member and the local are handles to the same signal,
        // so the blocks below notice it.
        _skip = skip;
        co_await _state->SetValueAsync("Rewards"); // the headline makes room for them
        // Runs beside the steps below and isn't waited for; it takes the same signal, so a skip
        // reaches it too.
        Tasks.Start(_otherRewardsView->Show(skip));

        if (!Model().Rating.Rewards.empty()) {
            co_await Begin("Rating");
            co_await _ratingView->Show(skip);
        }
        // Each step is finished even if its block had nothing to show and was never begun, so the
        // finish states come in the same order after every match.
        co_await Finish("Rating");

        if (!Model().SeasonTokens.Rewards.empty()) {
            co_await Begin("Tokens");
            co_await _seasonTokensView->Show(skip);
        }
        co_await Finish("Tokens");

        if (Model().SeasonTokens.UsedDoublers() != 0) {
            co_await Begin("Doublers");
            // Both counters move at the same time, the tokens up and the doublers down, but only
            // the doublers' motion is awaited.
            Tasks.Start(_seasonTokensView->ShowDoublers(skip));
            co_await _doublersView->Show(skip);
        }
        co_await Finish("Doublers");

        if (!Model().QuestsProgress.QuestProgressChanges.empty()) {
            _questsProgressChangesView->Fill();
            co_await Begin("Quests");
            co_await _questsProgressChangesView->Show(skip);
        }
        co_await Finish("Quests");

        // Whoever clicks on means to skip, and hasn't seen it all yet.
        if (skip.Done()) Ui::MainInterface().Pointers.Row.IgnoreSecondPressBelow();
        // Set before the signal is dropped, so a press on Back during the last finish state closes
        // the window instead of skipping.
        _state->SetValue("Completed");
        co_await Finish("Completed");
        _skip.reset();
    }

    /// After a skip the blocks are simply there.
    Task<> Begin(const char* step) {
        // Relies on _skip being set, which holds within ShowRewards, its only caller.
        if (!_skip->Done()) co_await _state->SetValueAsync(step);
    }

    Task<> Finish(const char* step) {
        return TrySetAsync(_finishStepState, fmt::format("FinishStepBlock_{0}", step));
    }

    Ref<StateComponent> _state, _finishStepState;
    Ref<RatingView> _ratingView;
    Ref<SeasonTokensView> _seasonTokensView;
    Ref<DoubleSeasonTokenView> _doublersView;
    Ref<QuestsProgressChangesView> _questsProgressChangesView;
    Ref<RewardElementContainerView> _otherRewardsView;
    FIELDS_OF(MatchResultScreen, BaseView, _state, _finishStepState, _ratingView, _seasonTokensView,
              _doublersView, _questsProgressChangesView, _otherRewardsView);
    ACTIONS_OF(MatchResultScreen, BaseView, ShowMatchStats, Continue, SkipReward);

    std::optional<SkipSignal> _skip; ///< while the rewards play
    bool _isShowingRewards = false;
    double _openedAt = 0;
};
REGISTER_CONTENT(MatchResultScreen);
REGISTER_WINDOW(MatchResultScreenModel, "Gui/Screens/MatchResultScreen");

void MatchResultScreenModel::Init(std::shared_ptr<const ResultContainer> result,
                                  std::function<Task<>()> leaveLineUp) {
    _result = std::move(result);
    _leaveLineUp = std::move(leaveLineUp);
    // An unknown winner is tested first, as Won alone could only tell victory from defeat.
    Outcome = _result->Result.WinnerTeam == Team::Unknown ? "Draw"
              : _result->Result.Won(_result->PlayerId)    ? "Victory"
                                                          : "Defeat";
    SkipTeamsShowing = !Use<TutorialService>().IsFtueCompleted().Peek();

    const LobbyModels& models = Use<LobbyModels>();
    const SharedModelsHelper& helper = models.Helper;
    // Without a match result an empty one stands in, so the blocks get no rewards and their steps
    // are passed over.
    const MatchResult earned = _result->MatchResult ? *_result->MatchResult : MatchResult();
    int ratingId = helper.Static.MatchmakingStatic.RatingSettings->RatingCounterId;
    int tokensId = helper.Controllers.GetCounterId(CounterLabelType::SeasonTokens);
    std::map<int, MatchRewards> rewards = RewardsByTarget(earned, helper.Static);
    // Takes the rewards out of the map, so whatever is left after rating and tokens belongs to the
    // others. A target without rewards gives an empty list.
    auto take = [&](int targetId) {
        auto found = rewards.extract(targetId);
        return found ? std::move(found.mapped()) : MatchRewards();
    };
    Rating = {helper.Static.LeaguesStatic, static_cast<int>(helper.CounterValue(ratingId)), take(ratingId)};
    SeasonTokens = {take(tokensId), helper.CurrencyAmount(HardCodeIds::DoublersCurrencyId)};
    OtherRewards.clear();
    // Each remaining target becomes a single row named after its first reward: values of 10 and 5
    // with 5 doublers used give 20. A list in the map is made only when a reward is added, so
    // front() has something to return.
    for (const auto& [targetId, ofOneKind] : rewards)
        OtherRewards.push_back(
            {ofOneKind.front().TypeId, SumOf(ofOneKind, &MatchResult::Reward::Value) +
                                           SumOf(ofOneKind, &MatchResult::Reward::UsedDoublers)});
    QuestsProgress = {helper, models.Quests, earned.CountersChanges};
    // Without the match's meta data it doesn't count as practice.
    QuestsProgress.IsPractice =
        _result->Meta && _result->Meta->MatchmakingType() == MatchmakingType::Training;
}

Task<> MatchResultScreenModel::Continue() {
    SendResultClick("ContinueToMatchRewards");
    return _leaveLineUp();
}

void MatchResultScreenModel::ShowMatchStats() {
    // After Dispose there is no result, and the request is ignored.
    if (_result)
        Use<GuiService>().Get<MatchResultDialogModel>().Show(
            [&](MatchResultDialogModel& stats) { stats.Init(*_result); });
}

void MatchResultScreenModel::Dispose() {
    BaseWindowModel::Dispose();
    // Lets go of the result and of whatever the callback has captured. Init must set both again
    // before the next showing, as Continue calls the callback unchecked.
    _result.reset();
    _leaveLineUp = {};
}

} // namespace Quarvel
