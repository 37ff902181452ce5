/*
 * Makes a row for each quest that the match has moved on and plays the rows' bars page by page.
 * Init keeps the model and picks the block's look, Fill makes the rows and puts them into _rows in
 * playing order, and Show plays the first page and then follows the paginator. They have to be
 * called in this order, since Fill reads the model that Init kept and Show walks the rows that
 * Fill made.
 */
#include "presentation/match_end/result/quests_block.h"

#include "client/gui/tutorial_service.h"
#include "client/view_components/bars/progress_bar_component.h"
#include "client/view_components/content/content_component.h"
#include "client/view_components/context_element.h"
#include "client/view_components/lists/container_component.h"
#include "client/view_components/lists/scroll_paginator.h"
#include "engine/ui/layout.h"

namespace Quarvel {

using namespace Engine;

class QuestItemViewMatchResult final : public BaseContextElement {
public:
    void SetValue(const QuestProgressChange& change) {
        const QuestModel& quest = *change.Quest;
        // Taken from To before it is cut for the bar, so 12 of 10 counts as completed too.
        _isCompleted = quest.MaxProgress <= double(change.To);
        _state->PlayState("Progress");
        _state->SetValue(quest.IsSquad() ? StateId("Squad") : StateId(quest.QuestStatic.Type));
        TrySet(_content, quest.TaskStatic.Id); // first: it brings the text that the goal goes into
        _locale->SetValue(quest.MaxProgress);
        // The bar ends at its maximum: a quest of 10 that went from 4 to 12 runs from 4 to 10.
        _progressBar->SetMax(float(quest.MaxProgress))
            .SetCurrent(float(change.From))
            .SetNext(float(std::min(double(change.To), quest.MaxProgress)));
        SetData(quest.Data.get());
    }

    /// Once for each binding.
    Task<> ShowQuestProgress(SkipSignal skip) {
        // Set before the first wait, so turning back to a page whose rows still play doesn't start
        // them again.
        if (std::exchange(_isAnimated, true)) co_return;
        co_await Skippable::AnimateToNext(_progressBar, skip);
        if (_isCompleted) _state->SetValue("Completed");
    }

    void Dispose() override {
        BaseContextElement::Dispose();
        // Without this a row that is bound again would keep its bar still.
        _isAnimated = false;
    }

private:
    Ref<LocaleComponent> _locale;
    Ref<ContentComponent> _content;
    Ref<StateComponent> _state;
    Ref<ProgressBarComponent> _progressBar;
    FIELDS_OF(QuestItemViewMatchResult, BaseContextElement, _locale, _content, _state, _progressBar);

    bool _isCompleted = false;
    bool _isAnimated = false;
};
REGISTER_CONTENT(QuestItemViewMatchResult);
REGISTER_CONTENT(QuestsProgressChangesView);

bool QuestsProgressChangesView::IsFreePlay() const {
    return Use<TutorialService>().FreePlay().Peek();
}

void QuestsProgressChangesView::Init(const QuestsProgressViewModel& model) {
    _model = &model;
    // Outside free play the count is 0 whatever the model holds, to agree with Fill, which then
    // makes no rows.
    const size_t rows = IsFreePlay() ? model.QuestProgressChanges.size() : 0;
    _state->PlayState(rows > 0 ? "HasRewards" : "NoRewards");
    _state->SetValue(model.IsPractice ? "Practice" : "Match");
    _state->SetValue(rows > 2 ? "ThreeRows" : rows == 2 ? "TwoRows" : "OneRow"); // one says that none moved
}

void QuestsProgressChangesView::Fill() {
    if (!IsFreePlay()) return;
    // A single page is filled from below, and so with the least important first.
    int count = static_cast<int>(_model->QuestProgressChanges.size());
    bool allFit = count <= _paginator->ItemsOnPageCount();
    _container->SetData(
        _model->GetSortedChanges(allFit), [this](const QuestProgressChange& change, ItemView& item) {
            _rows.emplace_back(&item.GetItemComponent<QuestItemViewMatchResult>())->SetValue(change);
        });
    // The container was given the least important first, but the most important plays first.
    // Quests A, B, C by importance come in as C, B, A, and _rows ends as A, B, C.
    if (allFit) std::ranges::reverse(_rows);
    _grid->StartCorner = allFit ? Ui::Corner::LowerRight : Ui::Corner::UpperRight;
    _container->Container().RebuildLayout();
    _paginator->SetData(count, 0);
}

Task<> QuestsProgressChangesView::Show(SkipSignal skip) {
    if (!IsFreePlay()) co_return;
    // Only now: the paginator was still on the page where the last match had left it.
    Disposables += _paginator->CurrentPage().SubscribeToChanges(
        [this](int page) { Tasks.Start(AnimatePage(page, {})); });
    // Pages turned to later get an empty signal, so the skip given here is for the first page.
    co_await AnimatePage(0, skip);
}

Task<> QuestsProgressChangesView::AnimatePage(int page, SkipSignal skip) {
    size_t size = _paginator->ItemsOnPageCount();
    // The last page may be partly filled: of 7 rows at 3 a page, page 2 plays just row 6.
    for (size_t i = page * size; i < std::min((page + 1) * size, _rows.size()); i++) {
        if (_useCustomShowChangeDelay) {
            // Started without waiting for its end, so this task is over one delay after the last
            // row has begun, even if its bar still moves.
            Tasks.Start(_rows[i]->ShowQuestProgress(skip));
            co_await Skippable::Wait(_showChangeDelay, skip);
        } else {
            co_await _rows[i]->ShowQuestProgress(skip);
        }
    }
}

void QuestsProgressChangesView::Dispose() {
    BaseElement::Dispose();
    // Fill appends, so rows left here would play before those of the next match.
    _rows.clear();
}

} // namespace Quarvel
