/*
 * Draws the stretch around one milestone from `_progress`, which either follows three observables
 * or is worked out anew from each counter value. Both SetValue overloads drop the earlier
 * subscriptions first and lead to Show. Show joins the two fills into one share of the whole
 * stretch, from 0 to 1, which places the mark, scales the extra roots and can bend the fills
 * around the sign.
 */
#include "client/view_components/bars/combine_progress_bar_component.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(CombineProgressBarComponent);

namespace {

void ShowBar(ProgressBarComponent& bar, std::optional<float> value, bool showsNone, float noneWidth,
             float noneValue) {
    // Width 0 gives the bar back the width it began with, so one resized for a missing value
    // recovers when a value arrives.
    bar.SetWidth(!value && showsNone ? noneWidth : 0);
    bar.Object().SetActive(value || showsNone);
    // The maximum goes first: without one the bar is drawn full whatever its value.
    if (value || showsNone) bar.SetMax(1).SetCurrent(value.value_or(noneValue));
}

} // namespace

void CombineProgressBarComponent::SetValue(const Observable<std::int64_t>& counter,
                                           const Observable<std::optional<float>>& left,
                                           const Observable<std::optional<float>>& right,
                                           const Observable<bool>& showCurrentProgressMark) {
    Disposables.Dispose();
    auto follow = [this](const auto& source, auto& kept) {
        // Only stores the value, without drawing. The counter is subscribed to last, so that its
        // Show finds all three in place. `kept` is a field of `_progress`, so the reference
        // outlives this call.
        kept = source.Peek();
        Disposables += source.SubscribeToChanges([this, &kept](const auto& value) {
            kept = value;
            Show();
        });
    };
    follow(left, _progress.Left);
    follow(right, _progress.Right);
    follow(showCurrentProgressMark, _progress.ShowsMark);
    Disposables += counter.Subscribe([this](std::int64_t value) { ShowCounter(value); });
}

void CombineProgressBarComponent::SetValue(const Observable<std::int64_t>& counter, int requiredPoints,
                                           std::optional<int> prevRequiredPoints,
                                           std::optional<int> nextRequiredPoints) {
    Disposables.Dispose();
    Disposables += counter.Subscribe([=, this](std::int64_t value) {
        _progress =
            MilestoneProgress::At(float(value), requiredPoints, prevRequiredPoints, nextRequiredPoints);
        ShowCounter(value);
    });
}

void CombineProgressBarComponent::ShowCounter(std::int64_t counter) {
    if (_currentProgressMark) TrySet(_currentProgressLabel, counter);
    Show();
}

void CombineProgressBarComponent::Show() {
    auto [left, right, showsMark] = _progress;
    // A missing left bar counts as full and a missing right one as empty. Left 1 and right 0.5
    // give 0.75; no left and right 0 give 0.5, the milestone itself.
    float share = (left.value_or(1) + right.value_or(0)) / 2;
    if (showsMark && _signShare > 0) {
        // With a `_signShare` of 0.2, a share of 0.25 becomes 0.2, 0.5 stays 0.5 and 0.75 becomes
        // 0.8. The fills are then taken back from the moved share, so that they end where the mark
        // is.
        share = share * (1 - _signShare) + (share < 0.5f ? 0 : share > 0.5f ? _signShare : _signShare / 2);
        if (left) left = std::min(1.0f, share * 2);
        if (right) right = std::max(0.0f, share * 2 - 1);
    }
    ShowBar(*_leftProgressBar, left, _showLeftBarIfNullValue, _leftBarNullValueWidth, _leftBarNullValue);
    ShowBar(*_rightProgressBar, right, _showRightBarIfNullValue, _rightBarNullValueWidth, _rightBarNullValue);

    if (_currentProgressMark) {
        _currentProgressMark->SetActive(showsMark);
        TrySet(_currentProgressMarkState, showsMark ? "Show" : "Hide");
        Ui::Rect& root = _rootRectTransform ? *_rootRectTransform : Ui::Rect::Of(Object());
        Ui::Rect& mark = Ui::Rect::Of(*_currentProgressMark);
        mark.SetAnchoredPosition({share * root.Size().x, mark.AnchoredPosition().y});
    }
    if (_extraProgressBarLeftRoot && _extraProgressBarRightRoot) {
        _extraProgressBarLeftRoot->LocalScale = {share, 1, 1};
        _extraProgressBarRightRoot->LocalScale = {1 - share, 1, 1};
    }
}

void CombineProgressBarComponent::Dispose() {
    BaseElement::Dispose();
    TrySet(_currentProgressMarkState, "Hide");
}

} // namespace Quarvel
