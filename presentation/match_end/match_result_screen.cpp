/*
 * Shows the outcome of a match over its end scene and then, on Continue, what the player has
 * earned. The model's Init reads the scene's result and reduces the rewards to two numbers, which
 * the window writes to its labels as it opens. Continue first moves the scene on through the model
 * and switches to the rewards only when that motion has ended.
 */
#include "presentation/match_end/match_result_screen.h"

#include "client/gui/tutorial_service.h"
#include "client/gui/window_view.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/locale_component.h"
#include "foundation/analytics/analytic_event.h"
#include "meta/logic/client_meta_facade.h"
#include "presentation/match_end/end_match_system.h"

namespace Quarvel {

namespace {

void SendResultClick(const char* name) {
    AnalyticEvent event(AnalyticEventType::Click);
    AnalyticHandler::Send(event.AddParam(AnalyticDynamicParamObject::Name, name));
}

} // namespace

class MatchResultScreen final : public BaseWindow<MatchResultScreenModel> {
public:
    void Continue() {
        // Only the first press starts the motion: the flag is true from then on, and from the
        // start where the teams are skipped.
        if (!std::exchange(_isShowingRewards, true)) Tasks.Start(ShowRewards());
    }
    void Close() override {
        SendResultClick("ContinueToLobby");
        BaseView::Close();
    }

private:
    void OnIniting() override {
        _isShowingRewards = Model().SkipTeamsShowing;
        _state->SetValue(Model().Won ? "Victory" : "Defeat");
        _state->SetValue(_isShowingRewards ? "Rewards" : "Teams");
        // The sign is always written: 12 becomes +12, -8 stays -8 and 0 becomes +0.
        _rating->SetValue(fmt::format("{:+}", Model().Rating));
        _seasonTokens->SetValue(fmt::format("{:+}", Model().SeasonTokens));
    }
    Engine::Task<> ShowRewards() {
        co_await Model().Continue();
        _state->SetValue("Rewards");
    }

    Engine::Ref<StateComponent> _state;
    Engine::Ref<LocaleComponent> _rating, _seasonTokens;
    bool _isShowingRewards = false;
    FIELDS_OF(MatchResultScreen, BaseView, _state, _rating, _seasonTokens);
    ACTIONS_OF(MatchResultScreen, BaseView, Continue);
};
REGISTER_CONTENT(MatchResultScreen);
REGISTER_WINDOW(MatchResultScreenModel, "Gui/MatchEnd/ResultScreen");

void MatchResultScreenModel::Init(EndMatchSystem& system) {
    _system = &system;
    const ResultContainer& container = system.Result();
    Won = container.Result.Won(container.PlayerId);
    SkipTeamsShowing = !Use<TutorialService>().IsFtueCompleted().Peek();
    Rating = SeasonTokens = 0;
    // Without a match result both numbers stay 0, and the outcome still shows.
    if (!container.MatchResult) return;

    const Design::StaticData& design = Use<Meta::ClientMetaFacade>().Static();
    for (const MatchResult::Reward& reward : container.MatchResult->Rewards) {
        const Design::MatchRewardTarget& target =
            *design.MatchResultStatic.RewardTypes.at(reward.TypeId).Target;
        if (target.Type != MatchRewardTargetType::CounterMatchRewardTarget) continue;
        // Assigned, not added: the sum is taken per counter, so two rewards for the rating counter
        // set the same total twice instead of doubling it.
        bool isRating = target.CounterId == design.MatchmakingStatic.RatingSettings->RatingCounterId;
        (isRating ? Rating : SeasonTokens) =
            container.MatchResult->GetRewardsSum(target.CounterId, design, true);
    }
}

Engine::Task<> MatchResultScreenModel::Continue() {
    SendResultClick("ContinueToMatchRewards");
    // The teams are in view whenever this runs, since the window ignores Continue when they were
    // skipped.
    return _system->SetNextPosition(false);
}

} // namespace Quarvel
