/*
 * Plays the rewards of a match as rows that appear in turn and numbers that count up or down. Each
 * block is first given its model by Init, which draws the starting state and keeps a pointer, and
 * is then animated by Show from that same model. One skip signal is handed down through the calls,
 * so completing it shortens whatever is still to come. The rows can run a companion motion each,
 * by which the season tokens grow along with them.
 */
#include "presentation/match_end/result/counter_blocks.h"

#include "client/view_components/bars/progress_bar_component.h"
#include "client/view_components/content/content_component.h"
#include "client/view_components/lists/container_component.h"
#include "foundation/contracts/hard_code_ids.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(RewardElementView);
REGISTER_CONTENT(RewardElementContainerView);
REGISTER_CONTENT(RatingView);
REGISTER_CONTENT(SeasonTokensView);
REGISTER_CONTENT(DoubleSeasonTokenView);

// ---- the rows

void RewardElementView::Init(const MatchResult::Reward& reward) {
    Reward = reward;
    _type->SetValue(reward.TypeId);
    _value->SetValue(reward.Value);
    _state->PlayState("Hidden");
}

// The state's motion starts first and is awaited last, so the number counts up while the row
// appears. The row is done when the longer of the two is.
Task<> RewardElementView::Show(bool force, SkipSignal skip) {
    Task<> showing = _state->SetValueAsync(force ? "ForceShow" : "Show");
    if (!force && _countTime > 0) co_await Skippable::Count(_value, 0, Reward.Value, _countTime, skip);
    co_await showing;
}

void RewardElementContainerView::Init(const MatchRewards& rewards) {
    // The old pointers go before the list is filled again, as the callback adds one for each
    // reward, in the order in which Show walks them.
    _elementViews.clear();
    _container->SetData(rewards, [this](const MatchResult::Reward& reward, ItemView& item) {
        _elementViews.emplace_back(&item.GetItemComponent<RewardElementView>())->Init(reward);
    });
}

Task<> RewardElementContainerView::Show(SkipSignal skip, Companion companion) {
    for (const Ref<RewardElementView>& element : _elementViews) {
        // The signal is asked anew for each row: after a skip in the second of five, the last
        // three are forced.
        Task<> showing = element->Show(_showElementsImmediately || skip.Done(), skip);
        if (companion) co_await companion(element->Reward);
        co_await showing;
    }
}

// ---- rating

void RatingView::Init(const RatingViewModel& model) {
    _model = &model;
    _container->Init(model.Rewards);
    // Needs at least one segment, even when there are no rewards, since the bar is drawn from the
    // first.
    Draw(model.RatingChanges.front(), Direction::Current);
    _state->PlayState(model.Rewards.empty() ? "NoRewards" : "HasRewards");
}

void RatingView::Draw(const RatingViewModel::RatingChange& segment, Direction direction) {
    (direction == Direction::Current ? _oldLeagueContent : _newLeagueContent)
        ->SetValue(segment.CurrentLeague->Id);
    _state->SetValue(fmt::format("{0}League", EnumText(direction)));
    const Design::League* goal = segment.NextLeague;
    // In the topmost league there is no goal: the bar gets no maximum, and the goal's content is
    // left as it was.
    if (goal) TrySet(_goalContent, goal->Id);
    _progressBar->SetMin(float(segment.CurrentLeague->RequiredRating))
        .SetMax(goal ? std::optional(float(goal->RequiredRating)) : std::nullopt)
        .SetCurrent(float(segment.From))
        .SetNext(float(segment.To));
}

Task<> RatingView::Show(SkipSignal skip) {
    Task<> rows = _container->Show(skip);
    co_await rows;
    Direction direction = Direction::Current;
    for (const RatingViewModel::RatingChange& segment : _model->RatingChanges) {
        Draw(segment, direction);
        // The direction is meant for the next segment: with 90 to 100 and then 100 to 120, the
        // first is drawn as Current and the second as Next, in the new league's content.
        direction = segment.From < segment.To ? Direction::Next : Direction::Previous;
        co_await Skippable::AnimateToNext(_progressBar, skip);
    }
}

// ---- season tokens

void SeasonTokensView::Init(const SeasonTokensViewModel& model) {
    _model = &model;
    _container->Init(model.Rewards);
    _doubled->Init({.TypeId = HardCodeIds::DoublersCurrencyId, .Value = model.UsedDoublers()});
    _doubled->Object().SetActive(model.UsedDoublers() != 0);
    _earnedRelics->SetValue(0);
    // Doublers count as a reason of their own, so a single reward with doublers used is already a
    // sum.
    bool isSum = model.Rewards.size() > 1 || model.UsedDoublers() != 0;
    _state->PlayState(isSum ? "SeveralReasons" : "OneReason");
    _state->PlayState(model.Rewards.empty() ? "NoRewards" : "HasRewards");
}

Task<> SeasonTokensView::Show(SkipSignal skip) {
    // The running total lives in the lambda: rewards of 10 and 5 count from 0 to 10, then from 10
    // to 15. The lambda is no coroutine itself and passes its values on by copy, so nothing refers
    // to its captures later.
    return _container->Show(skip, [this, skip, total = 0](const MatchResult::Reward& reward) mutable {
        total += reward.Value;
        return UpdateCounter(total - reward.Value, total, skip);
    });
}

Task<> SeasonTokensView::ShowDoublers(SkipSignal skip) {
    Task<> showing = _doubled->Show(skip.Done(), skip);
    // With 15 earned and 10 doublers used, this counts from 15 to 25 while the doublers' row
    // appears.
    co_await UpdateCounter(_model->Earned(), _model->Earned() + _model->UsedDoublers(), skip);
    co_await showing;
}

Task<> SeasonTokensView::UpdateCounter(int from, int to, SkipSignal skip) {
    co_await Skippable::Wait(_animationDelay, skip);
    // After a skip the sound isn't begun, but one that was already playing is still stopped below.
    if (!skip.Done()) _audio->Play();
    co_await Skippable::Count(_earnedRelics, from, to, _animationDuration, skip);
    _audio->Stop();
}

// ---- doublers

void DoubleSeasonTokenView::Init(const SeasonTokensViewModel& model) {
    _model = &model;
    _remainingDoublers->SetValue(model.InitialDoublers());
    _state->PlayState(model.UsedDoublers() != 0 ? "HasDoublers" : "NoDoublers");
}

Task<> DoubleSeasonTokenView::Show(SkipSignal skip) {
    co_await Skippable::Wait(_animationDelay, skip);
    co_await Skippable::Count(_remainingDoublers, _model->InitialDoublers(), _model->RemainingDoublers,
                              _animationDuration, skip);
}

} // namespace Quarvel
